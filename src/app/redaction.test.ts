import { expect, test } from 'vitest'
import { redact } from './redaction.ts'

test.each([
  'SET,NETWORK.MOUNTPOINTUSERPASS,demo|secret',
  '@GNSS,SET,NETWORK.MOUNTPOINTUSERPASS,demo|secret,OK*11',
  '@GNSS,GET,NETWORK.MOUNTPOINTUSERPASS,OK,demo|secret*12',
  '@GNSS,GET,DEVICE.TCPLINK.PASSWORD,OK,a,b*secret*12',
  'GET,NETWORK.APNPASS,OK,secret',
])('a dotted key and its answers keep their password: %s', (line) => {
  const text = redact(`DeviceManager: tx "${line}"`)
  expect(text).not.toContain('secret')
  expect(text).toContain('PASS')
})

import { expect, test } from 'vitest'
import { redact } from './redaction.ts'

test.each([
  // The dotted-key dialect, its commands and its answers.
  'SET,NETWORK.MOUNTPOINTUSERPASS,demo|secret',
  '@GNSS,SET,NETWORK.MOUNTPOINTUSERPASS,demo|secret,OK*11',
  '@GNSS,GET,NETWORK.MOUNTPOINTUSERPASS,OK,demo|secret*12',
  '@GNSS,GET,DEVICE.TCPLINK.PASSWORD,OK,a,b*secret*12',
  'GET,NETWORK.APNPASS,OK,secret',
  'SET,DEVICE.WIFI.PASS,a secret with blanks, and more of the secret',
  'SET,TRANSPORTATION.NTRIP.WORKPARA,NTRIP|caster.example|2101|user|secret|MOUNT',
  'SET,NETWORK.WIFI.CLIENT.WORKPARA,ON|0.0.0.0|255.255.255.0|0.0.0.0|site|secret|ON',
  // The flat dialect.
  'SET,NETWORK,NTRIP,caster.example,2101,MOUNT,user,secret,CMNET,card,secret',
  '#GET,NETWORK,NTRIP,caster.example,2101,MOUNT,user,secret*1A',
  '#SET,NTRIPSERVER,ENABLE,caster.example,2101,MOUNT,user,secret,internet,apn,secret',
  'GET,MOUNTPOINTLIST,caster.example,2101,user,secret',
  'SET,WLAN0,AP,receiver,secret',
  '#GET,WLAN0,AP,receiver,secret,192.168.1.1*2B',
  // Key and value.
  'caster:caster.example:2101|MOUNT|user|secret',
  'devntrip:caster.example:2101|MOUNT|user|secret',
  'ftplog:ftp.example|21|user|secret|/',
  '{"casterPass":"secret","port":2101}',
  '{"password": "secret"}',
  '{"password": "a secret, and \\"more\\" of the secret","port":2101}',
  '"[{\\"casterPass\\":\\"a secret, and more of the secret\\"}]"',
  "password='a secret'",
  'target_wifi_password=secret',
  'ntrip_pass: secret',
  'GET http://user:secret@caster.example:2101/MOUNT',
  'Authorization: Basic c2VjcmV0',
])('%s', (line) => {
  const text = redact(`DeviceManager: tx "${line}" ok=true`)
  expect(text).not.toMatch(/secret|c2VjcmV0/)
  expect(text.startsWith('DeviceManager: tx "')).toBe(true)
})

test.each([
  'SET,DEVICE.SYS_MODE,ROVER',
  'SET,NETWORK.MODE,NTRIP',
  'casters:off',
  'compass: 12.5, bypass=1',
  'NtripClient: connected to http://caster.example:2101/MOUNT',
])('nothing is hidden in %s', (line) => {
  expect(redact(line)).toBe(line)
})

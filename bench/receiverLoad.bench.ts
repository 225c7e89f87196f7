/*
 * Measures how much processor time the home screen needs while a busy receiver is connected. A
 * local TCP server plays the receiver, a pseudo terminal turns it into a serial port, and the app
 * connects to that port through its own screens. After a pause to settle, the browser's count of
 * task time is read twice, and the difference is set against the time passed.
 */
import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { afterAll, expect, test } from 'vitest'
import { standardEpoch } from '../scripts/fake/epoch.ts'
import { linkSerialPort, openPseudoTerminal } from '../scripts/fake/fakeReceiver.ts'
import { wrapNmeaSentence } from '../src/receiver/protocols/checksums.ts'
import { closeBrowser, startTestApp } from '../test/browser.ts'

const RATE_HZ = 20
const SATELLITES = { GP: 18, GL: 12, GA: 14, GB: 16 }
const MEASURED_MS = 15_000

afterAll(closeBrowser)

/** All satellites in view, four in a sentence; their signals change a little from epoch to epoch. */
function satelliteSentences(epoch: number): string[] {
  return Object.entries(SATELLITES).flatMap(([talker, count]) => {
    // The 18 satellites of GP need five sentences, the last with two. Its first entry at epoch 0
    // is 17,37,255,43.
    const total = Math.ceil(count / 4)
    return Array.from({ length: total }, (_, message) => {
      const satellites = Array.from({ length: Math.min(4, count - message * 4) }, (_, i) => {
        const prn = message * 4 + i + 1
        return `${prn},${20 + prn},${prn * 15},${38 + ((prn + epoch) % 6)}`
      })
      return `${wrapNmeaSentence(`${talker}GSV,${total},${message + 1},${count},${satellites.join(',')}`)}\r\n`
    })
  })
}

test('a receiver at 20 Hz with 60 satellites leaves the device idle', async () => {
  const server = createServer((link) => {
    let epoch = 0
    const timer = setInterval(() => {
      // The standard epoch's own satellite sentences are left out, as the larger set takes their
      // place.
      const sentences = standardEpoch().filter((sentence) => !sentence.includes('GSV'))
      link.write([...sentences, ...satelliteSentences(epoch++)].join(''))
    }, 1000 / RATE_HZ)
    // Node throws an error event that has no listener, so a broken link would otherwise end the
    // run.
    link.on('error', () => {})
    // Without this the timer would go on writing to a closed link.
    link.on('close', () => clearInterval(timer))
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  const cable = await openPseudoTerminal((server.address() as AddressInfo).port)

  const app = await startTestApp({
    settings: {
      autoconnect_on_launch: { kind: 'flag', value: false },
      autoconnect_default_on_migrated: { kind: 'flag', value: true },
      comm_manufacturer: { kind: 'text', value: 'General' },
    },
  })
  linkSerialPort(app.dataFolder, 'Busy', cable.path)
  const { page } = app
  const top = page.locator('[data-layer]:not([inert])')
  await page.getByRole('tab', { name: 'Device' }).click()
  await top.getByRole('button', { name: 'Communication' }).click()
  await top.getByRole('button', { name: /^Busy .*Tap to pair/ }).click()
  await page.getByText(/^35\.699\d+° N/).waitFor()
  await page.waitForTimeout(3000)

  const devtools = await app.context.newCDPSession(page)
  // Thread ticks count the time spent on the processor, not the time that passes while a task
  // waits.
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busySeconds = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    // A missing metric becomes NaN, which fails the comparison at the end instead of passing as 0.
    return metrics.find((metric) => metric.name === 'TaskDuration')?.value ?? Number.NaN
  }
  const before = await busySeconds()
  await page.waitForTimeout(MEASURED_MS)
  // TaskDuration is a running total, hence the difference. 0.6 s of work in 15 s gives 0.04, or 4
  // %.
  const share = ((await busySeconds()) - before) / (MEASURED_MS / 1000)
  console.log(
    `home screen at ${RATE_HZ} Hz with 60 satellites: ${(share * 100).toFixed(1)} % of one core (limit 5)`,
  )
  await app.close()
  cable.close()
  server.close()
  expect(share).toBeLessThan(0.05)
})

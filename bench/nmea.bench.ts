import GPS from 'gps'
import { parseNmeaSentence } from 'nmea-simple'
import { expect, test } from 'vitest'
import { buildDemoNmeaLines } from '../src/receiver/link/demo/sentences.ts'
import { simulateEpoch } from '../src/receiver/link/demo/simulation.ts'
import { deviceStateNumber } from '../src/receiver/link/liveData.ts'
import { subscribePositionStreamToNmea } from '../src/receiver/link/positionStream.ts'
import { transportReceiver } from '../src/receiver/link/receiver.ts'
import { useSilentEngine } from '../test/receiverSession.ts'

/** Ten minutes of a rover with RTK Fixed, once a second; without RMC, whose last field `gps` refuses. */
const lines = Array.from({ length: 600 }, (_, second) =>
  buildDemoNmeaLines(simulateEpoch(60_000 + second * 1000, Date.UTC(2026, 4, 2) + second * 1000)),
)
  .flat()
  .filter((line) => !line.includes('RMC'))

/** Sentences per second in each contestant's best round; they take turns, so a busy machine slows all. */
function rates<K extends string>(contestants: Record<K, () => void>): Record<K, number> {
  const best = {} as Record<K, number>
  for (let round = 0; round < 40; round++) {
    for (const name of Object.keys(contestants) as K[]) {
      const start = performance.now()
      contestants[name]()
      const rate = Math.round((lines.length / (performance.now() - start)) * 1000)
      best[name] = Math.max(best[name] ?? 0, rate)
    }
  }
  return best
}

test('received bytes reach the live values faster than npm parsers read the same lines', () => {
  useSilentEngine()
  subscribePositionStreamToNmea()
  // As a serial link delivers them: in pieces that end anywhere.
  const log = new TextEncoder().encode(`${lines.join('\r\n')}\r\n`)
  const pieces = Array.from({ length: Math.ceil(log.length / 512) }, (_, i) =>
    log.subarray(i * 512, (i + 1) * 512),
  )
  const best = rates({
    orvane: () => pieces.forEach(transportReceiver.bytes),
    gps: () => lines.forEach((line) => void GPS.Parse(line)),
    'nmea-simple': () => lines.forEach((line) => void parseNmeaSentence(line)),
  })
  console.log(`NMEA, sentences per second (${lines.length} lines):`, best)
  expect(deviceStateNumber('lat')).toBeCloseTo(35.7, 1)
  expect(best.orvane).toBeGreaterThanOrEqual(Math.max(best.gps, best['nmea-simple']))
})

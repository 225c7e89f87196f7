/*
 * Checks the generated sentences at chosen seconds of a simulated session, without timers. Epochs
 * come straight from `simulateEpoch`: second 0 has no fix, 5 a plain one, 9 uses corrections and
 * 20 is fixed. The expectations come partly from literal text, partly from an independent parser
 * and partly from geometry worked backwards from the output.
 */
import GPS from 'gps'
import { expect, test } from 'vitest'
import { checkedFields } from '../../protocols/fields.ts'
import { answerDemoCommand } from './demoCommands.ts'
import { resetSimulatedReceiverState } from './receiverState.ts'
import { buildDemoNmeaLines, buildDemoProprietaryLines, buildInsLine } from './sentences.ts'
import { simulateEpoch, updateSimulatedRegisters } from './simulation.ts'

/**
 * Months count from 0, so this is 5 September 2026, 07:03:09.045 UTC, seen below as 070309.04 and
 * 050926.
 */
const startMs = Date.UTC(2026, 8, 5, 7, 3, 9, 45)
/**
 * Elapsed time and time of day advance together, as in a running session.
 */
const epochAt = (second: number) => simulateEpoch(second * 1000, startMs + second * 1000)
const bodies = (second: number) =>
  buildDemoNmeaLines(epochAt(second)).map((line) => checkedFields(line)!.join(','))

test('without a fix the sentences hold no position', () => {
  // Even without a fix there are four GSA sentences, each with twelve empty satellite fields but
  // filled precision values.
  const lines = bodies(0)
  expect(lines[0]).toBe('GPGGA,070309.04,,,,,0,00,,,M,,M,,')
  expect(lines.slice(1, 5)).toEqual(
    [1, 2, 3, 4].map((systemId) => `GNGSA,A,1,,,,,,,,,,,,,99.90,54.95,81.92,${systemId}`),
  )
  // Counted from the end, because the number of GSV sentences before it depends on the satellites.
  expect(lines.at(-2)).toBe('GPRMC,070309.04,V,,,,,0.000,90.00,050926,,,N,V')
  expect(lines.at(-1)).toBe('GPZDA,070309.04,05,09,2026,00,00')
})

test('another parser reads the simulated position and precision', () => {
  const epoch = epochAt(20)
  const gps = new GPS()
  const lines = buildDemoNmeaLines(epoch)
  // RMC is left out here and checked by its text below. The line is passed as the message, so a
  // failure shows which sentence was refused.
  for (const line of lines) if (!line.startsWith('$GPRMC')) expect(gps.update(line), line).toBe(true)
  // The height is rounded as in the sentence, to three decimals.
  expect(gps.state).toMatchObject({ alt: Number(epoch.heightM.toFixed(3)), pdop: epoch.pdop })
  expect(gps.state.lat).toBeCloseTo(epoch.latDeg, 8)
  expect(gps.state.lon).toBeCloseTo(epoch.lonDeg, 8)
  expect(bodies(20)[0]).toMatch(/,M,1\.0,9999$/)
  expect(bodies(20).at(-2)).toMatch(/,0\.875,132\.97,050926,,,D,A$/)
})

test('signal strengths name their satellite by the numbers of this receiver family', () => {
  const line = buildDemoProprietaryLines(resetSimulatedReceiverState(), epochAt(0)).at(-1)!
  const [name, count, ...fields] = checkedFields(line)!
  // 24 satellites with four fields each: number and three strengths.
  expect([name, count, fields.length]).toEqual(['GESNR', '24', 96])
  // Skips seven of the eight GPS satellites. Galileo 3 appears as 163 and BeiDou 14 as 214, while
  // GLONASS 66 keeps its number.
  const numbers = fields.filter((_, i) => i % 4 === 0).map(Number)
  // GPS up to 32, GLONASS from 65, Galileo from 161, BeiDou from 201: none may pass for another's.
  expect(numbers.slice(7)).toEqual([
    29, 66, 67, 74, 75, 81, 163, 167, 173, 181, 190, 214, 216, 222, 227, 236, 243,
  ])
})

test('the reference station follows the base registers and is left out while they hold no number', () => {
  const receiver = resetSimulatedReceiverState()
  const names = (second: number) =>
    buildDemoProprietaryLines(receiver, epochAt(second)).map((line) => line.split(',')[0])
  expect(names(5)).toEqual(['@GESNR'])
  expect(buildDemoProprietaryLines(receiver, epochAt(9))[0]).toContain(
    '@GEREF,35.7152000000,51.3191000000,1176.5000,9999*',
  )
  // This key has no rule, so the text is stored as it is and the sentence is dropped from then on.
  answerDemoCommand(receiver, 'SET,GPS.BASE.LAT,north', 0)
  expect(names(9)).toEqual(['@GESNR'])
})

test('tilt comes with a sensor rate and an antenna height, and is aligned after six seconds', () => {
  const receiver = resetSimulatedReceiverState()
  const insFields = (second: number) => {
    const epoch = epochAt(second)
    // Sets `tiltReadySinceMs` once the solution is fixed and the height is above 0; without it
    // there would be no tilt line.
    updateSimulatedRegisters(receiver, epoch, 100)
    return buildInsLine(receiver, epoch)?.split('*')[0].split(',')
  }
  answerDemoCommand(receiver, 'SET,DEVICE.ANT_HEIGHT,2000', 0)
  // The rate is still 0, so nothing is sent, but the alignment time already runs from second 20.
  // Hence 25 is too early and 26 is enough.
  expect(insFields(20)).toBeUndefined()
  answerDemoCommand(receiver, 'SET,SENSOR.FREQUENCY,5', 0)
  const waiting = insFields(25)!
  expect([waiting[2], waiting[8], waiting[20]]).toEqual(['0.000000000', '0.000000', '1025'])
  const aligned = insFields(26)!
  expect(aligned).toHaveLength(22)
  expect(aligned[20]).toBe('2')

  // The tip lies below the phase centre by the pole and the antenna's offsets, as far as pitch and roll say.
  const poleM = 2 + 0.0416 + 0.0377
  const epoch = epochAt(26)
  // Turns degrees back into metres. A degree of longitude is shorter by the cosine of the
  // latitude.
  const northM = (Number(aligned[2]) - epoch.latDeg) * 111_320
  const eastM = (Number(aligned[3]) - epoch.lonDeg) * 111_320 * Math.cos((epoch.latDeg * Math.PI) / 180)
  // The epoch's height is above sea level, the tip's above the ellipsoid; -9.5 m brings both to
  // the ellipsoid.
  const downM = epoch.heightM - 9.5 - Number(aligned[4])
  expect(Math.hypot(northM, eastM, downM)).toBeCloseTo(poleM, 3)
  // Pitch and roll are the tilt times cosine and sine of the azimuth, so their root sum of squares
  // gives the tilt back.
  const tiltDeg = Math.hypot(Number(aligned[8]), Number(aligned[9]))
  expect((Math.acos(downM / poleM) * 180) / Math.PI).toBeCloseTo(tiltDeg, 2)
})

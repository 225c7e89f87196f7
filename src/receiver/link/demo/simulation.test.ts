/*
 * Pins the simulated rover to exact values, which works because an epoch follows from the times
 * passed in alone. The first three tests call pure functions. The last two drive one receiver
 * state through `runningReceiver`, where commands and epochs share a clock: a command changes the
 * state, and the status registers show its effect once `watch` has simulated another second.
 */
import { expect, test } from 'vitest'
import { answerDemoCommand } from './demoCommands.ts'
import { resetSimulatedReceiverState } from './receiverState.ts'
import { simulatedBatteryLevel, simulateEpoch, updateSimulatedRegisters } from './simulation.ts'

test('the solution ripens from nothing to fixed, at known positions', () => {
  expect(simulateEpoch(0, 0)).toMatchObject({
    solution: 'none',
    latDeg: 35.6997,
    lonDeg: 51.3381,
    heightM: 1180,
    courseDeg: 90,
    speedMps: 0,
    pdop: 99.9,
    hdop: 54.95,
    vdop: 81.92,
    hrmsM: 0,
  })
  // 3, 8 and 14 s are the first seconds of their solutions, so a limit moved by a second shows up
  // here.
  const positions = [3, 8, 10, 14, 20].map((t) => {
    const { solution, latDeg, lonDeg } = simulateEpoch(t * 1000, 0)
    return [solution, latDeg.toFixed(9), lonDeg.toFixed(9)]
  })
  expect(positions.map(([solution]) => solution)).toEqual(['single', 'float', 'float', 'fixed', 'fixed'])
  expect(positions[2].slice(1)).toEqual(['35.699692177', '51.338147643'])
  expect(positions[4].slice(1)).toEqual(['35.699671060', '51.338190466'])
})

test('a satellite low above the horizon is tracked only while it stands above 9 degrees', () => {
  const seen = new Set<string>()
  // One swing of the elevation takes 2π · 90, about 565 s, so 600 s cover it whole: this satellite
  // moves between 2 and 14 degrees.
  for (let t = 0; t < 600; t++) {
    const satellite = simulateEpoch(t * 1000, 0).satellites.find(({ prn }) => prn === 20)!
    seen.add(satellite.elevationDeg > 9 ? `up ${satellite.snr}` : `down ${satellite.snr}`)
  }
  expect([...seen].sort()).toEqual(['down 0', 'up 20'])
})

test('the battery loses one per cent in three minutes and keeps the last twelve', () => {
  // 264 minutes are 88 full steps of three, which gives 100 - 88 = 12; just before that, 87 steps
  // give 13.
  const minutes = [0, 2.99, 3, 263.99, 264, 1000]
  expect(minutes.map((minute) => simulatedBatteryLevel(minute * 60_000))).toEqual([100, 100, 99, 13, 12, 12])
})

/** A receiver of which one second after the other passes, with a fixed solution from the first on. */
function runningReceiver() {
  const receiver = resetSimulatedReceiverState()
  // Later than the 14 s after which the solution is fixed. A command carries the time of the
  // second that `watch` simulates next.
  let second = 20
  return {
    send: (line: string) => answerDemoCommand(receiver, line, second * 1000).lines[0],
    /** The register after each of the next seconds. */
    watch(key: string, seconds: number) {
      return Array.from({ length: seconds }, () => {
        updateSimulatedRegisters(receiver, simulateEpoch(second * 1000, second * 1000), 100)
        second++
        return receiver.registers.get(key)
      })
    },
  }
}

test('raw recording needs three seconds to begin; markers are accepted then', () => {
  const receiver = runningReceiver()
  expect(receiver.watch('DEVICE.RECORD.STATUS', 1)).toEqual(['0501'])
  receiver.send('SET,DEVICE.RTK.RECORD_RAW,yes')
  // The wait counts from the first epoch that sees the wish, second 21: 0, 1 and 2 s later it
  // still begins, 3 s later it records.
  expect(receiver.watch('DEVICE.RECORD.STATUS', 4)).toEqual(['0503', '0503', '0503', '0502'])
  expect(receiver.send('SET,DEVICE.RECORD.MARKER_START')).toContain(',OK*')
  receiver.send('SET,DEVICE.RTK.RECORD_RAW,NO')
  expect(receiver.watch('DEVICE.RECORD.STATUS', 1)).toEqual(['0501'])
})

test('a started base sends 370 bytes a second until the mode changes', () => {
  const receiver = runningReceiver()
  receiver.send('SET,DEVICE.SYS_MODE,BASE')
  expect(receiver.watch('DEVICE.RTK.STATUS', 1)).toEqual(['0601'])
  receiver.send('SET,DEVICE.STARTBASE')
  expect(receiver.watch('DEVICE.RTK.TXDATA', 3)).toEqual(['0', '370', '740'])
  expect(receiver.watch('DEVICE.RTK.STATUS', 1)).toEqual(['0602'])
  receiver.send('SET,DEVICE.SYS_MODE,ROVER')
  expect(receiver.watch('DEVICE.RTK.STATUS', 1)).toEqual(['0605'])
  // The status epoch before the change had already brought the counter to 3 · 370 = 1110, where it
  // stays.
  expect(receiver.watch('DEVICE.RTK.TXDATA', 2)).toEqual(['1110', '1110'])
})

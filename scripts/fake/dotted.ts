import { answerDemoCommand, frameDemoAnswer } from '../../src/receiver/link/demo/demoCommands.ts'
import { resetSimulatedReceiverState } from '../../src/receiver/link/demo/receiverState.ts'
import { buildDemoNmeaLines, buildDemoProprietaryLines } from '../../src/receiver/link/demo/sentences.ts'
import {
  simulatedBatteryLevel,
  simulateEpoch,
  updateSimulatedRegisters,
} from '../../src/receiver/link/demo/simulation.ts'
import { type FakeReceiver, onLines } from './fakeReceiver.ts'

/** The app's own demo receiver on a wire: STONEX and FOIF speak its dialect. It has had its fix for a minute. */
export function createReceiver(): FakeReceiver {
  const startMs = Date.now() - 60_000
  const receiver = resetSimulatedReceiverState()
  const withEnds = (lines: string[]) => lines.map((line) => `${line}\r\n`)
  /** Unlike the demo in the app, which sends at once, a base waits for its delay. */
  function isWaitingToStart(): boolean {
    const delayMs = Number(receiver.registers.get('GPS.BASE.DELAY_START')) * 1000
    return receiver.baseStartMs !== undefined && Date.now() < receiver.baseStartMs + delayMs
  }
  return {
    name: 'STONEX',
    onCommand: onLines((line) => withEnds(answerDemoCommand(receiver, line, Date.now()).lines)),
    refuse: (line) => withEnds([frameDemoAnswer(`GNSS,${line},ERROR,5`)]),
    everySecond() {
      const epoch = simulateEpoch(Date.now() - startMs, Date.now())
      updateSimulatedRegisters(receiver, epoch, simulatedBatteryLevel(epoch.elapsedMs))
      if (isWaitingToStart()) {
        receiver.registers.set('DEVICE.RTK.STATUS', '0601')
        receiver.registers.set('DEVICE.RTK.TXDATA', '0')
      }
      return withEnds([...buildDemoNmeaLines(epoch), ...buildDemoProprietaryLines(receiver, epoch)])
    },
  }
}

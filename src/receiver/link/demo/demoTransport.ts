/*
 * Plays a receiver over time: two timers turn the clock into epochs and deliver their sentences,
 * and written commands are answered at once. Both paths share one simulated state, so a SET shows
 * in the sentences that follow. `open` replaces that state and starts the timers; `close` stops
 * them, after which writes are refused. How far the solution has come depends only on the time
 * since `#sessionStartMs`, which a restart of positioning moves to the present.
 */
import { engineDebugLog } from '../../../app/log.ts'
import { ValueHolder } from '../../../app/valueHolder.ts'
import { latin1 } from '../../protocols/lineFramer.ts'
import type { ReceiverTransport, TransportReceiver, TransportState, TransportTarget } from '../transport.ts'
import { answerDemoCommand, type DemoEsurveyEffect } from './demoCommands.ts'
import { resetSimulatedReceiverState, startPoint } from './receiverState.ts'
import { buildDemoNmeaLines, buildDemoProprietaryLines, buildInsLine } from './sentences.ts'
import { simulatedBatteryLevel, simulateEpoch, updateSimulatedRegisters } from './simulation.ts'

/** A simulated receiver of the dotted-key dialect behind the interface of a real link. It needs no hardware. */
export class DemoTransport implements ReceiverTransport {
  readonly state = new ValueHolder<TransportState>('disconnected')
  #receiver: TransportReceiver | undefined
  #simulated = resetSimulatedReceiverState()
  /** When positioning began; the solution ripens from here. */
  #sessionStartMs = 0
  #epochCount = 0
  /**
   * Also holds the timeout of a requested shutdown, so that `close` cancels it and it can't end a
   * session opened afterwards.
   */
  #timers: ReturnType<typeof setInterval>[] = []

  async open(_target: TransportTarget, receiver: TransportReceiver): Promise<void> {
    // A second `open` changes nothing: the first receiver and its settings stay.
    if (this.state.value === 'connected') return
    this.#receiver = receiver
    this.#simulated = resetSimulatedReceiverState()
    this.#sessionStartMs = Date.now()
    this.#epochCount = 0
    this.#timers = [
      setInterval(() => this.#runSimulationTick(), 1000),
      setInterval(() => this.#runInsTick(), 200),
    ]
    this.state.value = 'connected'
    engineDebugLog(`DemoTransport: simulation started at ${startPoint.latDeg}, ${startPoint.lonDeg}`)
    // Without this the first epoch would come a second late.
    this.#runSimulationTick()
  }

  async write(bytes: Uint8Array): Promise<boolean> {
    if (this.state.value !== 'connected') return false
    // Characters outside ASCII are replaced before parsing, so echoes and stored values hold the
    // replacement character.
    const text = latin1(bytes).replace(/[^\x00-\x7f]/g, '\uFFFD')
    // Nothing is kept between writes, so a command must arrive whole in one of them. The empty
    // piece behind a final line end gets no answer.
    for (const line of text.split(/[\r\n]+/)) {
      const { lines, effect } = answerDemoCommand(this.#simulated, line, Date.now())
      this.#deliver(lines)
      // Comes after the answers are delivered. Lines behind a reset in the same write are still
      // answered, as the session ends later.
      if (effect) this.#applyEffect(effect)
    }
    return true
  }

  async close(): Promise<void> {
    if (this.state.value === 'disconnected') return
    for (const timer of this.#timers) clearInterval(timer)
    this.state.value = 'disconnected'
    engineDebugLog(`DemoTransport: stopped (${this.#epochCount} epochs this session)`)
  }

  messageCount(): number {
    // Keeps its value after `close`, until the next `open`.
    return this.#epochCount
  }

  #applyEffect(effect: DemoEsurveyEffect): void {
    if (effect === 'restartPositioning') {
      engineDebugLog('DemoTransport: restarting the simulated position engine')
      // Only the solution starts again; registers, settings and the epoch count stay.
      this.#sessionStartMs = Date.now()
      this.#simulated.tiltReadySinceMs = undefined
    } else {
      engineDebugLog(`DemoTransport: DemoEsurveyEffect.${effect} — ending the session`)
      // Later, like a real receiver: the write that asked for it has succeeded by then.
      this.#timers.push(setTimeout(() => this.close()))
    }
  }

  #runSimulationTick(): void {
    const epoch = this.#currentEpoch()
    // Must come before the sentences are built: they read the registers and `tiltReadySinceMs`
    // from this state.
    updateSimulatedRegisters(this.#simulated, epoch, simulatedBatteryLevel(epoch.elapsedMs))
    this.#deliver(buildDemoNmeaLines(epoch))
    this.#deliver(buildDemoProprietaryLines(this.#simulated, epoch))
    this.#epochCount++
  }

  /**
   * Uses the state as the last epoch left it. Five of these a second and the one in each epoch
   * make six tilt lines.
   */
  #runInsTick(): void {
    const line = buildInsLine(this.#simulated, this.#currentEpoch())
    if (line) this.#deliver([line])
  }

  #currentEpoch() {
    // Read once, so that elapsed time and time of day belong to the same instant.
    const nowMs = Date.now()
    return simulateEpoch(nowMs - this.#sessionStartMs, nowMs)
  }

  #deliver(lines: string[]): void {
    for (const line of lines) this.#receiver?.line(line)
  }
}

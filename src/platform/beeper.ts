import { runningAudio } from './feedback.ts'

const BEEP_S = 0.06
/**
 * How far ahead beeps are set. The timers of a hidden page may come a second late, which must not sound like another
 * distance; a page that hangs falls silent after this time.
 */
const AHEAD_S = 1.6
const REFILL_MS = 400
/** Within a few of these the volume rises and falls: a tone that is cut off clicks. */
const EDGE_S = 0.003

let volume: GainNode | undefined
let periodMs: number | undefined
/** The first beep that is not set yet, on the clock of the audio. */
let nextBeepS = 0
let refillTimer: ReturnType<typeof setInterval> | undefined

/** Beeps with this period from now on: 0 for one long tone, undefined for silence. Fails where there is no sound. */
export function setBeepPeriod(period: number | undefined): void {
  if (period === periodMs) return
  const audio = runningAudio()
  volume ??= startTone(audio)
  const { currentTime } = audio
  const lastBeepS = lastBeepBefore(currentTime)
  periodMs = period
  clearInterval(refillTimer)
  // A beep that has begun sounds to its end, unless there shall be silence.
  const quietS = period === undefined ? currentTime : Math.max(currentTime, lastBeepS + BEEP_S)
  volume.gain.cancelScheduledValues(quietS)
  volume.gain.setTargetAtTime(0, quietS, EDGE_S)
  if (period === undefined) return
  nextBeepS = Math.max(quietS + 0.01, lastBeepS + period / 1000)
  refill()
  refillTimer = setInterval(refill, REFILL_MS)
}

function lastBeepBefore(timeS: number): number {
  if (!periodMs) return Number.NEGATIVE_INFINITY
  const periodS = periodMs / 1000
  return nextBeepS - Math.ceil((nextBeepS - timeS) / periodS) * periodS
}

function startTone(audio: AudioContext): GainNode {
  const tone = audio.createOscillator()
  const gain = audio.createGain()
  tone.type = 'triangle'
  tone.frequency.value = 1760
  gain.gain.value = 0
  tone.connect(gain).connect(audio.destination)
  tone.start()
  return gain
}

function refill(): void {
  if (!volume || periodMs === undefined) return
  const { gain } = volume
  const context = runningAudio()
  const endS = context.currentTime + AHEAD_S
  if (periodMs === 0) {
    gain.cancelScheduledValues(context.currentTime)
    gain.setTargetAtTime(0.8, context.currentTime, EDGE_S)
    gain.setTargetAtTime(0, endS, EDGE_S)
    return
  }
  // After a sleep of the device, the beeps that were missed are not made up for.
  nextBeepS = Math.max(nextBeepS, context.currentTime)
  for (; nextBeepS < endS; nextBeepS += periodMs / 1000) {
    gain.setTargetAtTime(0.8, nextBeepS, EDGE_S)
    gain.setTargetAtTime(0, nextBeepS + BEEP_S, EDGE_S)
  }
}

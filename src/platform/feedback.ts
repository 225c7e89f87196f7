/** A tone of one pitch; all of a signal follow each other. */
interface Tone {
  hertz: number
  seconds: number
}

interface Signal {
  tones: readonly Tone[]
  /** Milliseconds on, off, on. */
  vibration: number[]
}

/** Well apart, so that they are told from each other without a look at the screen. */
const signals = {
  success: {
    tones: [
      { hertz: 988, seconds: 0.09 },
      { hertz: 1480, seconds: 0.2 },
    ],
    vibration: [70],
  },
  warning: {
    tones: [
      { hertz: 523, seconds: 0.16 },
      { hertz: 392, seconds: 0.16 },
      { hertz: 523, seconds: 0.16 },
      { hertz: 392, seconds: 0.24 },
    ],
    vibration: [150, 90, 150],
  },
  /** The place to be staked out is reached. */
  arrival: {
    tones: [
      { hertz: 784, seconds: 0.1 },
      { hertz: 1047, seconds: 0.1 },
      { hertz: 1568, seconds: 0.1 },
      { hertz: 2093, seconds: 0.35 },
    ],
    vibration: [60, 60, 60, 60, 300],
  },
} satisfies Record<string, Signal>

export type SignalName = keyof typeof signals

let audio: AudioContext | undefined

/** The page's one way to sound, awake; browsers allow it once the user has touched the page. Fails without sound. */
export function runningAudio(): AudioContext {
  audio ??= new AudioContext()
  // It sleeps after a while in the background, and until the first touch.
  if (audio.state !== 'running') void audio.resume()
  return audio
}

/** Plays a short sound. Fails where there is no sound. */
export function playSignal(name: SignalName): void {
  const audio = runningAudio()
  let start = audio.currentTime + 0.01
  for (const { hertz, seconds } of signals[name].tones) {
    const tone = audio.createOscillator()
    const volume = audio.createGain()
    tone.type = 'triangle'
    tone.frequency.value = hertz
    // Soft edges: a tone that is cut off clicks.
    volume.gain.setValueAtTime(0, start)
    volume.gain.linearRampToValueAtTime(0.9, start + 0.01)
    volume.gain.setValueAtTime(0.9, start + seconds - 0.03)
    volume.gain.linearRampToValueAtTime(0, start + seconds)
    tone.connect(volume).connect(audio.destination)
    tone.start(start)
    tone.stop(start + seconds)
    start += seconds
  }
}

/** Shakes the device, where it can. */
export function vibrateSignal(name: SignalName): void {
  navigator.vibrate?.(signals[name].vibration)
}

/** The shortest shake that can be felt: something was counted. */
export function vibrateTick(): void {
  navigator.vibrate?.(15)
}

let wanted = false
let lock: WakeLockSentinel | undefined

/** Keeps the screen on, or lets it go dark again. Browsers drop the lock when the page is hidden: it is taken anew. */
export function keepScreenOn(on: boolean): void {
  if (on === wanted || typeof document === 'undefined') return
  wanted = on
  if (on) {
    document.addEventListener('visibilitychange', takeLock)
    void takeLock()
  } else {
    document.removeEventListener('visibilitychange', takeLock)
    void lock?.release()
    lock = undefined
  }
}

async function takeLock(): Promise<void> {
  if (document.visibilityState !== 'visible' || !('wakeLock' in navigator)) return
  // A device that saves power may refuse; the app works without.
  const taken = await navigator.wakeLock.request('screen').catch(() => undefined)
  if (wanted) lock = taken
  else void taken?.release()
}

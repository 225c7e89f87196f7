import { useCallback, useSyncExternalStore } from 'react'
import type { ValueHolder } from '../../app/valueHolder.ts'
import { deviceStateNumber, deviceStateText, liveValue, watchLiveValue } from './liveData.ts'

/** Nobody reads faster, and a receiver may send 20 epochs a second. */
const REDRAW_MS = 100

const waiting = new Set<() => void>()
let lastRedrawMs = 0

/** All redraws that live values cause happen together: at once after a pause, else ten times a second. */
function redrawSoon(redraw: () => void): void {
  if (waiting.size === 0) {
    const waitMs = Math.max(0, lastRedrawMs + REDRAW_MS - performance.now())
    setTimeout(() => requestAnimationFrame(redrawAll), waitMs)
  }
  waiting.add(redraw)
}

function redrawAll(): void {
  lastRedrawMs = performance.now()
  const redraws = [...waiting]
  waiting.clear()
  for (const redraw of redraws) redraw()
}

/** What `read` answers, redrawn together with the live values when `watch` calls back. */
export function useFramed<T>(watch: (listener: () => void) => () => void, read: () => T): T {
  const subscribe = useCallback(
    (redraw: () => void) => {
      const stop = watch(() => redrawSoon(redraw))
      return () => {
        stop()
        waiting.delete(redraw)
      }
    },
    [watch],
  )
  return useSyncExternalStore(subscribe, read, read)
}

function useLive<T>(key: string, read: (key: string) => T): T {
  const watch = useCallback((listener: () => void) => watchLiveValue(key, listener), [key])
  return useFramed(watch, () => read(key))
}

/** The live value of a key ('' when there is none), over reconnects too: `useLiveValue('ANY_hrms_m')`. */
export function useLiveValue(key: string): unknown {
  return useLive(key, liveValue)
}

export function useLiveNumber(key: string): number | undefined {
  return useLive(key, deviceStateNumber)
}

export function useLiveText(key: string): string {
  return useLive(key, deviceStateText)
}

/** A holder that changes with every epoch (`livePosition`, `lastEpoch`), redrawn at most once a frame. */
export function useLiveHolder<T>(holder: ValueHolder<T>): T {
  const watch = useCallback((listener: () => void) => holder.addListener(listener), [holder])
  return useFramed(watch, () => holder.value)
}

import { useCallback, useSyncExternalStore } from 'react'
import type { ValueHolder } from '../../app/valueHolder.ts'
import { deviceStateNumber, deviceStateText, liveValue, watchLiveValue } from './liveData.ts'

const waiting = new Set<() => void>()

/** All redraws that live values cause happen together, at most once a frame. */
function redrawNextFrame(redraw: () => void): void {
  if (waiting.size === 0) {
    requestAnimationFrame(() => {
      const redraws = [...waiting]
      waiting.clear()
      for (const next of redraws) next()
    })
  }
  waiting.add(redraw)
}

function useFramed<T>(watch: (listener: () => void) => () => void, read: () => T): T {
  const subscribe = useCallback(
    (redraw: () => void) => {
      const stop = watch(() => redrawNextFrame(redraw))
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

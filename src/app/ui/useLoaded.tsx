import { useCallback, useEffect, useRef, useState } from 'react'
import { callEngine } from '../../platform/engine.ts'
import { failureReason } from '../failureReason.ts'

interface Loaded<T> {
  value?: T
  loading: boolean
  error?: string
}

/**
 * What `load` gives when the screen opens and after each `reload`; the last value stays while a new one comes.
 * Where there is none yet, `load` may show the part that it already has.
 */
export function useLoaded<T>(
  load: (signal: AbortSignal, showPart: (part: T) => void) => Promise<T>,
): Loaded<T> & { reload: () => void } {
  const [state, setState] = useState<Loaded<T>>({ loading: true })
  const latest = useRef(load)
  latest.current = load
  const running = useRef<AbortController>(undefined)

  const reload = useCallback(() => {
    running.current?.abort()
    const controller = new AbortController()
    running.current = controller
    const finish = (next: Loaded<T>) => {
      if (!controller.signal.aborted) setState(next)
    }
    setState(({ value }) => ({ value, loading: true }))
    const showPart = (part: T) => {
      if (!controller.signal.aborted) setState(({ value = part }) => ({ value, loading: true }))
    }
    latest.current(controller.signal, showPart).then(
      (value) => finish({ value, loading: false }),
      (error) => finish({ error: failureReason(error), loading: false }),
    )
  }, [])

  useEffect(() => {
    reload()
    return () => running.current?.abort()
  }, [reload])

  return { ...state, reload }
}

/** Where people find a folder of the app on the device, as a part of a sentence: it is read from the left. */
export function useFolderPlace(folder: string): string {
  const { value } = useLoaded(() => callEngine('files', 'locate', { path: folder }))
  return `\u2066${value ?? folder}\u2069`
}

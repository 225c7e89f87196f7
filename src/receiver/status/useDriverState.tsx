import { useEffect, useState } from 'react'

const READ_MS = 250

/**
 * What drivers keep beside the live values. They don't say when it changes: it is read four times a second, and
 * the component is drawn again when it differs. `read` must stay the same function.
 */
export function useDriverState<T>(read: () => T): T {
  const [state, setState] = useState(read)
  useEffect(() => {
    const timer = setInterval(() => {
      const next = read()
      setState((before) => (JSON.stringify(before) === JSON.stringify(next) ? before : next))
    }, READ_MS)
    return () => clearInterval(timer)
  }, [read])
  return state
}

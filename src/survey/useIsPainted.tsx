import { useEffect, useState } from 'react'

/** True after the first picture of what is ready: a map takes the device a moment, its buttons need not wait. */
export function useIsPainted(isReady: boolean): boolean {
  const [isPainted, setPainted] = useState(false)
  useEffect(() => {
    if (!isReady) return
    const frame = requestAnimationFrame(() => setTimeout(() => setPainted(true)))
    return () => cancelAnimationFrame(frame)
  }, [isReady])
  return isPainted
}

import Box from '@mui/material/Box'
import { type ReactNode, useLayoutEffect, useRef } from 'react'

/** Tells its size after the first layout and after each change of width or height. */
export function SizeReportingBox({
  onSize,
  fill,
  children,
}: {
  onSize: (size: { width: number; height: number }) => void
  /** As high as its parent, whatever lies in it. */
  fill?: boolean
  children?: ReactNode
}) {
  const box = useRef<HTMLDivElement>(null)
  const report = useRef(onSize)
  report.current = onSize
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => {
      const { width, height } = entry.contentRect
      report.current({ width, height })
    })
    observer.observe(box.current as HTMLDivElement)
    return () => observer.disconnect()
  }, [])
  return (
    <Box ref={box} sx={fill ? { height: '100%', overflow: 'hidden' } : undefined}>
      {children}
    </Box>
  )
}

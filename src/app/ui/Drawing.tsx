import type { ReactNode } from 'react'
import type { Text } from '../texts.ts'
import { useText } from './hooks.tsx'

/**
 * The frame of a small drawing: pixels from the left in both languages, never wider than its place. It is a
 * picture with a name, or without one an ornament that screen readers pass over.
 */
export function Drawing({
  label,
  width,
  height = width,
  centred,
  children,
}: {
  label?: Text
  width: number
  height?: number
  /** The origin lies in the middle, else in the top left corner. */
  centred?: boolean
  children: ReactNode
}) {
  const t = useText()
  return (
    <svg
      role="img"
      aria-label={label && t(label)}
      aria-hidden={label === undefined}
      viewBox={centred ? `${-width / 2} ${-height / 2} ${width} ${height}` : `0 0 ${width} ${height}`}
      width={width}
      height={height}
      direction="ltr"
      style={{ display: 'block', maxWidth: '100%', overflow: 'visible' }}
    >
      {children}
    </svg>
  )
}

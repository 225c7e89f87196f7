/*
 * Mounts only the rows near the viewport of a scrolling box. The virtualizer watches the scroller,
 * a spacer box takes the total height of the list, and each mounted row is shifted to its start
 * offset and measured, which corrects the offsets after it.
 */
import Box from '@mui/material/Box'
import { useVirtualizer } from '@tanstack/react-virtual'
import { type ReactNode, useRef } from 'react'
import type { Text } from '../texts.ts'
import { useText } from './hooks.tsx'

/** A list of any length that draws the visible rows only. It fills the height that it is given. */
export function VirtualList<T>({
  items,
  rowHeight,
  renderRow,
  label,
  keyOf,
}: {
  items: readonly T[]
  /** The usual height; rows are measured when they are drawn. */
  rowHeight: number
  renderRow: (item: T, index: number) => ReactNode
  label: Text
  /**
   * Without it a row is known by its index, so its state and measured height stay with the
   * position when items are inserted or reordered.
   */
  keyOf?: (item: T, index: number) => string | number
}) {
  const t = useText()
  const scroller = useRef<HTMLDivElement>(null)
  const rows = useVirtualizer({
    count: items.length,
    getScrollElement: () => scroller.current,
    // Counts for rows not measured yet: 1000 rows of 50 px start as a spacer of 50000 px, which
    // then changes as real heights come in.
    estimateSize: () => rowHeight,
    overscan: 8,
    getItemKey: keyOf ? (index) => keyOf(items[index], index) : undefined,
  })
  return (
    <Box
      ref={scroller}
      role="list"
      aria-label={t(label)}
      tabIndex={0}
      sx={{ flex: 1, minHeight: 0, overflow: 'auto', contain: 'strict' }}
    >
      <Box sx={{ position: 'relative' }} style={{ height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map((row) => (
          <Box
            key={row.key}
            ref={rows.measureElement}
            data-index={row.index}
            role="listitem"
            aria-setsize={items.length}
            aria-posinset={row.index + 1}
            sx={{ position: 'absolute', insetInline: 0, top: 0 }}
            style={{ transform: `translateY(${row.start}px)` }}
          >
            {renderRow(items[row.index], row.index)}
          </Box>
        ))}
      </Box>
    </Box>
  )
}

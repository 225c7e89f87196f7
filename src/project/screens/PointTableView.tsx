/*
 * Draws a list of points as a grid with a fixed header row and two fixed columns, the row number
 * and the name. Two virtualizers share one scrolling element: one picks the rows in sight, the
 * other the columns, and the header and the rows use the same picked columns so that they line up.
 * The pinned parts are sticky, while the other cells are placed by the pixel offsets of the
 * virtualizers. The component keeps no selection or order of its own; taps go to the caller
 * through onSelect and onOrder, and the result comes back as props.
 */
import ArrowDownward from '@mui/icons-material/ArrowDownward'
import ArrowUpward from '@mui/icons-material/ArrowUpward'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { useVirtualizer, type VirtualItem } from '@tanstack/react-virtual'
import { type CSSProperties, memo, useRef } from 'react'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'
import type { PointExportGridContext } from '../pointGrid.ts'
import { type PointListColumn, pointListColumns } from '../pointList.ts'
import type { PointOrder } from '../pointOrder.ts'
import type { ProjectPointRow } from '../pointRows.ts'

/**
 * Also the scroll margin of the row virtualizer, so the drawn height and the computed offsets must
 * come from this one number.
 */
const HEADER_PX = 48
/**
 * Rows are not measured, so this has to be their real height. Two lines of cell text need 2 × 13 ×
 * 1.3 = 33.8 px and fit; the cells are cut off at two lines for that reason.
 */
const ROW_PX = 48
const NUMBER_PX = 48

/** Stays beside the row's number, so that every value can be told to its point. */
const nameColumn = pointListColumns.find(({ name }) => name === 'Name') as PointListColumn
/**
 * Left out by identity, so the name is not drawn a second time among the scrolling columns.
 * Indexes of the column virtualizer refer to this list, not to pointListColumns.
 */
const otherColumns = pointListColumns.filter((column) => column !== nameColumn)
/**
 * Where the scrolling columns begin: a name column of 120 px would give 48 + 120 = 168.
 */
const PINNED_PX = NUMBER_PX + nameColumn.widthPx

/**
 * Points as a table that scrolls both ways. Only visible rows and columns are drawn, and a cell is computed when
 * it is drawn, so the length of the list does not matter. It lies left to right in both languages.
 */
export function PointTableView({
  points,
  grid,
  selected,
  order,
  onSelect,
  onOrder,
}: {
  /**
   * Already filtered and in display order. The number in front of a row is its place in this list,
   * not the point's id; the ids serve as React keys and must be unique.
   */
  points: readonly ProjectPointRow[]
  grid: PointExportGridContext
  /**
   * Compared by identity, so it has to be one of the objects in points for its row to be marked.
   */
  selected: ProjectPointRow | undefined
  order: PointOrder | undefined
  onSelect: (point: ProjectPointRow) => void
  onOrder: (column: PointListColumn) => void
}) {
  const t = useText()
  const scroller = useRef<HTMLDivElement>(null)
  // The header lies above the rows in the same scroller, so offsets start at its height. Row index
  // 3 starts at 48 + 3 × 48 = 192; the rows' box itself begins below the header, which is why 48
  // is taken off again for topPx, leaving 144.
  const rows = useVirtualizer({
    count: points.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_PX,
    scrollMargin: HEADER_PX,
    overscan: 12,
  })
  // Here the offsets are used as they are: the pinned columns lie inside the row, so start already
  // counts from the row's left edge.
  const columns = useVirtualizer({
    horizontal: true,
    count: otherColumns.length,
    getScrollElement: () => scroller.current,
    estimateSize: (index) => otherColumns[index].widthPx,
    scrollMargin: PINNED_PX,
    overscan: 2,
  })
  const shownColumns = columns.getVirtualItems()
  // The total size leaves out the scroll margin, so the pinned width is added. Header and rows
  // need this full width, because a sticky cell can't leave its parent and would otherwise scroll
  // away with the end of a shorter row.
  const widthPx = PINNED_PX + columns.getTotalSize()

  return (
    <Box
      ref={scroller}
      role="table"
      aria-label={t(tr('Points', 'نقاط'))}
      aria-rowcount={points.length + 1}
      aria-colcount={pointListColumns.length + 1}
      tabIndex={0}
      dir="ltr"
      sx={{
        flex: 1,
        minHeight: 0,
        overflow: 'auto',
        contain: 'strict',
        bgcolor: 'background.paper',
        // Told once here: styles on each of some hundred cells hold up a slow phone when it scrolls.
        '& [role=cell], & [role=columnheader]': cell,
        '& [role=cell] > bdi': atMostLines(2),
      }}
    >
      <Box
        role="row"
        aria-rowindex={1}
        style={{ position: 'sticky', top: 0, zIndex: 2, display: 'flex', width: widthPx, height: HEADER_PX }}
        sx={{ bgcolor: colors.surfaceHighest, borderBottom: 1, borderColor: 'divider' }}
      >
        <Box style={numberCell} sx={{ bgcolor: colors.surfaceHighest }} />
        <ColumnHeader
          column={nameColumn}
          index={0}
          style={{ ...nameCell, background: colors.surfaceHighest }}
          order={order}
          onOrder={onOrder}
        />
        {shownColumns.map(({ index, start, size }) => (
          <ColumnHeader
            key={index}
            column={otherColumns[index]}
            index={index + 1}
            style={{ left: start, width: size }}
            order={order}
            onOrder={onOrder}
          />
        ))}
      </Box>
      <Box style={{ position: 'relative', width: widthPx, height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start }) => (
          <PointTableRow
            key={points[index].id}
            point={points[index]}
            index={index}
            topPx={start - HEADER_PX}
            widthPx={widthPx}
            columns={shownColumns}
            grid={grid}
            isSelected={points[index] === selected}
            onSelect={onSelect}
          />
        ))}
      </Box>
    </Box>
  )
}

/**
 * Draws a column's name as a button that asks for sorting. The index counts from the name column,
 * so adding 2 gives column 2 for the name and 3 for the first scrolling column, the same numbers
 * that the body cells carry.
 */
function ColumnHeader({
  column,
  index,
  style,
  order,
  onOrder,
}: {
  column: PointListColumn
  /** Behind the row's number. */
  index: number
  style: CSSProperties
  order: PointOrder | undefined
  onOrder: (column: PointListColumn) => void
}) {
  // False unless the list is sorted by this very column object; then no arrow is drawn and
  // aria-sort says none.
  const direction = order?.column === column && (order.descending ? 'descending' : 'ascending')
  const Arrow = direction === 'descending' ? ArrowDownward : ArrowUpward
  return (
    <Box role="columnheader" aria-colindex={index + 2} aria-sort={direction || 'none'} style={style}>
      <ButtonBase
        onClick={() => onOrder(column)}
        sx={{ width: '100%', height: '100%', fontSize: 12, fontWeight: 700, px: 0.5 }}
      >
        {column.name}
        {direction && <Arrow aria-hidden sx={{ fontSize: 16, ml: 0.25 }} />}
      </ButtonBase>
    </Box>
  )
}

/** Drawn once while the list scrolls, with plain cells: a slow phone has some hundred of them in sight. */
const PointTableRow = memo(function PointTableRow({
  point,
  index,
  topPx,
  widthPx,
  columns,
  grid,
  isSelected,
  onSelect,
}: {
  point: ProjectPointRow
  index: number
  topPx: number
  widthPx: number
  /**
   * The memo compares props by reference, so this array and onSelect must keep their identity
   * between scroll steps for a row to be skipped.
   */
  columns: readonly VirtualItem[]
  grid: PointExportGridContext
  isSelected: boolean
  onSelect: (point: ProjectPointRow) => void
}) {
  const t = useText()
  // Selection wins over the stripes, which fall on odd indexes, that is on the rows numbered 2, 4
  // and so on. The pinned cells get the same colour, as the other cells slide beneath them and
  // would show through.
  const background = isSelected
    ? colors.primaryContainer
    : index % 2 === 1
      ? colors.background
      : colors.surface
  // The button around the number has no handler of its own: its click, also from the keyboard,
  // rises to the row. A second handler there would call onSelect twice.
  return (
    <Box
      role="row"
      aria-rowindex={index + 2}
      onClick={() => onSelect(point)}
      style={{
        position: 'absolute',
        top: 0,
        left: 0,
        width: widthPx,
        height: ROW_PX,
        display: 'flex',
        transform: `translateY(${topPx}px)`,
        background,
      }}
    >
      <Box role="rowheader" style={{ ...numberCell, background }}>
        <button
          type="button"
          aria-label={`${t(tr('Select point', 'انتخاب نقطه'))} ${point.name}`}
          aria-pressed={isSelected}
          style={numberButton}
        >
          {index + 1}
        </button>
      </Box>
      <div role="cell" aria-colindex={2} style={{ ...nameCell, background }}>
        <bdi>{nameColumn.text(point, grid)}</bdi>
      </div>
      {columns.map(({ index: place, start: left, size }) => (
        <div key={place} role="cell" aria-colindex={place + 3} style={{ left, width: size }}>
          <bdi>{otherColumns[place].text(point, grid)}</bdi>
        </div>
      ))}
    </Box>
  )
})

// Plain styles: the theme would mirror them in Persian.
const numberCell = {
  position: 'sticky',
  left: 0,
  zIndex: 1,
  width: NUMBER_PX,
  height: '100%',
  boxSizing: 'border-box',
  borderRight: `1px solid ${colors.outlineSoft}`,
} as const

/**
 * Sticks right behind the number. Being an inline style, its sticky position wins over the
 * absolute one that the shared cell rule sets.
 */
const nameCell = { ...numberCell, left: NUMBER_PX, width: nameColumn.widthPx } as const

const numberButton = {
  width: '100%',
  height: '100%',
  padding: 0,
  border: 0,
  background: 'none',
  font: 'inherit',
  fontSize: 12,
  color: colors.muted,
  cursor: 'pointer',
} as const

/**
 * Applied through the selector on the scroller to whatever has the role cell or columnheader. The
 * scrolling cells are lifted out of the row's flex layout by it, so they need just left and width
 * from their own style.
 */
const cell = {
  position: 'absolute',
  top: 0,
  height: '100%',
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'center',
  textAlign: 'center',
  padding: '0 4px',
  boxSizing: 'border-box',
  fontSize: 13,
  lineHeight: 1.3,
} as const

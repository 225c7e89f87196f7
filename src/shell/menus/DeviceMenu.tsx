/*
 * Renders the device menu so that its tiles fit the measured page. The surrounding box reports its
 * size into state, the entries follow from the driver, the connection and the work mode, and the
 * widest title word is measured on a canvas. These feed the grid layout, whose pixel sizes go on
 * to the tiles. Until a width above 0 is reported, the layout is computed but nothing is drawn.
 */
import Box from '@mui/material/Box'
import { useTheme } from '@mui/material/styles'
import { useState } from 'react'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { SizeReportingBox } from '../../app/ui/SizeReportingBox.tsx'
import { activeDriver, receiverConnected } from '../../receiver/link/receiver.ts'
import { useLiveText } from '../../receiver/link/useLiveValue.tsx'
import { normaliseWorkMode } from '../../receiver/link/workMode.ts'
import { layoutDeviceMenuGrid } from './deviceGrid.ts'
import { deviceMenu } from './deviceMenu.ts'
import { HomeMenuTile, titleSize } from './HomeMenuTile.tsx'

/** All that concerns the receiver; what it offers follows the connected receiver. */
export function DeviceMenu() {
  const t = useText()
  const { typography, breakpoints } = useTheme()
  const connected = useValue(receiverConnected)
  const driver = useValue(activeDriver)
  const reportedMode = useLiveText('device_work_mode')
  const [page, setPage] = useState({ width: 0, height: 0 })

  // While disconnected, the last reported mode is withheld, so that no tile is marked as the
  // current one or dimmed.
  const entries = deviceMenu(driver, connected, connected ? normaliseWorkMode(reportedMode) : '')
  // Titles are measured in the language shown and word by word, since they may wrap between words:
  // "Device Information" counts as two.
  const words = entries.flatMap(({ title }) => t(title).split(/\s+/))
  // The same limit as the maxWidth below: a page of 800 px is laid out as 600, while the font step
  // still follows the full width.
  const width = Math.min(600, page.width)
  const baseSize = page.width < breakpoints.values.sm ? titleSize.xs : titleSize.sm
  const grid = layoutDeviceMenuGrid(
    { ...page, width },
    entries.length,
    widestWord(words, `600 ${baseSize}px ${typography.fontFamily}`),
    baseSize,
  )
  return (
    <SizeReportingBox fill onSize={setPage}>
      <Box sx={{ height: '100%', overflow: 'auto' }}>
        {page.width > 0 && (
          <Box
            style={{
              rowGap: grid.rowGap,
              gridAutoRows: grid.cellHeight,
              paddingBlock: grid.inset,
            }}
            sx={{
              display: 'grid',
              gridTemplateColumns: 'repeat(3, minmax(0, 1fr))',
              columnGap: '12px',
              px: '16px',
              maxWidth: 600,
              mx: 'auto',
            }}
          >
            {entries.map((entry) => (
              <HomeMenuTile
                key={entry.image}
                entry={entry}
                sizes={{
                  image: grid.imageSize,
                  title: grid.fontSize,
                  titleHeight: grid.titleHeight,
                  compact: grid.compact,
                }}
              />
            ))}
          </Box>
        )}
      </Box>
    </SizeReportingBox>
  )
}

let canvas: CanvasRenderingContext2D | null | undefined

function widestWord(words: string[], font: string): number {
  canvas ??= document.createElement('canvas').getContext('2d')
  // A width of 0 keeps the base font size in cells wider than 19 px.
  if (!canvas) return 0
  canvas.font = font
  return Math.max(...words.map((word) => canvas?.measureText(word).width ?? 0))
}

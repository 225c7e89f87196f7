/*
 * Shows the layer library as pages of tiles, from which the surveyor picks the layer to collect
 * on. It holds no choice of its own: the active layer comes in from the caller, and a tap reports
 * the id of the tapped layer back. The page is the only state, and it is fitted to the present
 * length of the library at each rendering. Closing the picker is left to the caller.
 */
import ChevronLeft from '@mui/icons-material/ChevronLeft'
import ChevronRight from '@mui/icons-material/ChevronRight'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import { useState } from 'react'
import { clamp } from '../app/numbers.ts'
import { tr } from '../app/texts.ts'
import { useNotified, useText } from '../app/ui/hooks.tsx'
import { IconAction } from '../app/ui/Screen.tsx'
import { atMostLines, colors } from '../app/ui/theme.tsx'
import { gisLayerLibrary } from './layerLibrary.ts'
import { GisTypeIcon } from './layerLook.tsx'
import { type GisLayer, gisLayerDisplayName } from './layers.ts'

/**
 * Fills two rows of the grid below, which has three columns; another size should stay a multiple
 * of three to leave no gaps on a full page.
 */
const PAGE_SIZE = 6
/**
 * Mirrors the chevrons by the reading direction, so that "next" points the way the text runs.
 */
const flipped = { transform: 'scaleX(var(--reading-direction))', display: 'flex' }

/** Offers the layers to collect on, six at a time. */
export function GisLayerPicker({
  activeId,
  onChoose,
  onLibrary,
}: {
  /**
   * Undefined where no layer is chosen; then no tile is marked and the picker opens on the first
   * page.
   */
  activeId: string | undefined
  onChoose: (layerId: string) => void
  onLibrary: () => void
}) {
  const t = useText()
  const layers = useNotified(gisLayerLibrary, () => gisLayerLibrary.records)
  // Opens on the page of the active layer: index 8 gives 8 / 6, rounded down to page 1, the second
  // one. An unknown id gives -1, which is raised to 0. This runs for the first rendering only, so
  // a later change of the active layer does not turn the page.
  const [wanted, setPage] = useState(() =>
    Math.floor(
      Math.max(
        0,
        layers.findIndex(({ id }) => id === activeId),
      ) / PAGE_SIZE,
    ),
  )
  // At least one page, so an empty library reads 1/1 with both arrows disabled. 13 layers make 3
  // pages.
  const pages = Math.max(1, Math.ceil(layers.length / PAGE_SIZE))
  // The library may shrink while the picker is open: if page 2 was wanted and 12 layers are left,
  // page 1 is shown. The arrows count from this fitted page and not from the wanted one, so they
  // always move by one visible page.
  const page = clamp(wanted, 0, pages - 1)
  return (
    <Box
      sx={{
        display: 'grid',
        gap: 1,
        p: 1,
        mb: 1,
        borderRadius: '16px',
        bgcolor: 'background.paper',
        boxShadow: '0 0 0 1px rgba(9, 22, 33, 0.2), 0 3px 10px rgba(9, 22, 33, 0.35)',
      }}
    >
      {layers.length === 0 ? (
        <Box sx={{ p: 2, textAlign: 'center' }}>{t(tr('No layers yet', 'هنوز لایه‌ای وجود ندارد'))}</Box>
      ) : (
        <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(3, minmax(0, 1fr))', gap: 1 }}>
          {layers.slice(page * PAGE_SIZE, (page + 1) * PAGE_SIZE).map((layer) => (
            <GisLayerTile
              key={layer.id}
              layer={layer}
              active={layer.id === activeId}
              onClick={() => onChoose(layer.id)}
            />
          ))}
        </Box>
      )}
      <Box sx={{ display: 'flex', alignItems: 'center' }}>
        <Box sx={flipped}>
          <IconAction
            icon={ChevronLeft}
            label={tr('Previous page', 'صفحه قبل')}
            disabled={page === 0}
            onClick={() => setPage(page - 1)}
          />
        </Box>
        <bdi>{`${page + 1}/${pages}`}</bdi>
        <Box sx={flipped}>
          <IconAction
            icon={ChevronRight}
            label={tr('Next page', 'صفحه بعد')}
            disabled={page === pages - 1}
            onClick={() => setPage(page + 1)}
          />
        </Box>
        <Button onClick={onLibrary} sx={{ marginInlineStart: 'auto', minHeight: 48 }}>
          {t(tr('Feature Library', 'کتابخانه عوارض'))}
        </Button>
      </Box>
    </Box>
  )
}

/**
 * One layer as a toggle button. The choice shows in border, fill and weight, and aria-pressed
 * tells it to screen readers. Long names break anywhere and are cut to four lines, to keep the
 * tile's shape.
 */
function GisLayerTile({ layer, active, onClick }: { layer: GisLayer; active: boolean; onClick: () => void }) {
  const t = useText()
  return (
    <ButtonBase
      aria-pressed={active}
      onClick={onClick}
      sx={{
        aspectRatio: '1.15',
        flexDirection: 'column',
        gap: 0.5,
        p: 0.75,
        borderRadius: '12px',
        border: 2,
        borderColor: active ? 'primary.main' : colors.outlineSoft,
        bgcolor: active ? colors.primaryContainer : 'transparent',
      }}
    >
      <GisTypeIcon {...layer} />
      <Box
        component="span"
        sx={{ ...atMostLines(4), fontSize: 13, lineHeight: 1.25, overflowWrap: 'anywhere' }}
        style={{ fontWeight: active ? 700 : 500 }}
      >
        {t(gisLayerDisplayName(layer))}
      </Box>
    </ButtonBase>
  )
}

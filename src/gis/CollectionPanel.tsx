/*
 * Draws the toolbar used while a feature is being collected: a header that names the layer and
 * opens or closes the picker, an undo button and a button that leads on to the attributes. The
 * panel keeps no state; the counts and the picker state come in as props, and taps go out through
 * the three callbacks. Its own part is to decide from the vertex count and the disabled flag which
 * buttons can be pressed.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import Checklist from '@mui/icons-material/Checklist'
import ExpandLess from '@mui/icons-material/ExpandLess'
import ExpandMore from '@mui/icons-material/ExpandMore'
import LayersOutlined from '@mui/icons-material/LayersOutlined'
import Undo from '@mui/icons-material/Undo'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { colors } from '../app/ui/theme.tsx'
import { GisTypeIcon } from './layerLook.tsx'
import { type GisLayer, gisLayerDisplayName, minimumVertices } from './layers.ts'
import { vertexCountText } from './sketch.ts'

/** The bar that tells which layer is collected on and how far its feature is. */
export function CollectionPanel({
  layer,
  vertexCount,
  featureCount,
  isPickerOpen,
  disabled,
  onHeader,
  onUndo,
  onFinish,
}: {
  /**
   * Undefined until a layer is chosen; the header then asks for one, and finishing is not
   * possible.
   */
  layer: GisLayer | undefined
  /**
   * Vertices of the feature that is still being collected.
   */
  vertexCount: number
  /** Features of the layer that are stored. */
  featureCount: number
  isPickerOpen: boolean
  /** A vertex is being measured. */
  disabled: boolean
  onHeader: () => void
  onUndo: () => void
  onFinish: () => void
}) {
  const t = useText()
  // The minimum depends on the layer's type and is itself enough: where it is 3, two vertices
  // leave the attributes button off and the third turns it on.
  const isReady = layer !== undefined && vertexCount >= minimumVertices[layer.type]
  // The arrow points down while the picker is open and up while it is closed.
  const Fold = isPickerOpen ? ExpandMore : ExpandLess
  return (
    <Box
      sx={{
        height: 60,
        display: 'flex',
        alignItems: 'center',
        gap: 1,
        p: 0.75,
        borderRadius: '16px',
        bgcolor: 'background.paper',
        boxShadow: '0 0 0 1px rgba(9, 22, 33, 0.2), 0 3px 10px rgba(9, 22, 33, 0.35)',
      }}
    >
      <ButtonBase
        aria-expanded={isPickerOpen}
        disabled={disabled}
        onClick={onHeader}
        sx={{ flex: 1, minWidth: 0, height: 48, gap: 1, px: 1, borderRadius: '12px' }}
      >
        {layer ? <GisTypeIcon {...layer} /> : <LayersOutlined aria-hidden sx={{ color: colors.muted }} />}
        <Box
          component="span"
          sx={{
            flex: 1,
            minWidth: 0,
            fontWeight: 600,
            textAlign: 'start',
            overflow: 'hidden',
            textOverflow: 'ellipsis',
            whiteSpace: 'nowrap',
          }}
        >
          {t(headerText(layer, featureCount, vertexCount))}
        </Box>
        <Fold aria-hidden />
      </ButtonBase>
      <GisToolbarButton
        icon={Undo}
        label={tr('Undo last point', 'حذف آخرین نقطه')}
        onClick={vertexCount > 0 && !disabled ? onUndo : undefined}
      />
      <GisToolbarButton
        icon={Checklist}
        label={tr('Attributes', 'مشخصه‌ها')}
        highlighted={isReady && !disabled}
        onClick={isReady && !disabled ? onFinish : undefined}
      />
    </Box>
  )
}

function headerText(layer: GisLayer | undefined, featureCount: number, vertexCount: number): Text {
  if (!layer) return tr('Choose a feature layer', 'یک لایه عارضه انتخاب کنید')
  // The point count is left out before the first vertex. With 12 stored features, a layer "Trees"
  // reads "[12] Trees" at first, and the count follows after a dot once there are vertices.
  const points = vertexCount > 0 ? joinTexts('  ·  ', vertexCountText(vertexCount)) : ''
  return joinTexts(`[${featureCount}] `, gisLayerDisplayName(layer), points)
}

function GisToolbarButton({
  icon: Icon,
  label,
  highlighted,
  onClick,
}: {
  icon: SvgIconComponent
  label: Text
  highlighted?: boolean
  /**
   * Leaving this out is what disables the button, so there is no separate flag that could disagree
   * with it.
   */
  onClick?: () => void
}) {
  const t = useText()
  // The button shows only an icon, so the label serves both as its name for screen readers and as
  // its tooltip.
  return (
    <ButtonBase
      aria-label={t(label)}
      title={t(label)}
      disabled={!onClick}
      onClick={onClick}
      sx={{
        flex: 'none',
        width: 48,
        height: 48,
        borderRadius: '12px',
        bgcolor: highlighted ? 'primary.main' : colors.surfaceHighest,
        color: highlighted ? '#fff' : colors.ink,
        '&.Mui-disabled': { color: colors.outline },
      }}
    >
      <Icon />
    </ButtonBase>
  )
}

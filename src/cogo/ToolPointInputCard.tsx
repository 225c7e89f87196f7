/*
 * Draws the card of one input point and reports each change to its owner, without keeping
 * coordinates itself. Typing and filling go up by different ways: typed text is passed on as it
 * is, while a measured, saved or picked point is passed as a position that the owner converts to
 * the grid. The name badge appears only while the point carries the name of its source.
 */
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import { showMessage } from '../app/messages.ts'
import { tr } from '../app/texts.ts'
import { Badge } from '../app/ui/cards.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { NumberField } from '../app/ui/NumberField.tsx'
import { colors } from '../app/ui/theme.tsx'
import { PointSourceButtons } from '../map/PointSourceButtons.tsx'
import type { SourcePoint } from '../map/sourcePoint.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import { openMeasurePointSheet } from '../survey/averaged_sheet/MeasurePointSheet.tsx'
import { measuredHeightIn, siteHeightReference } from '../survey/heights.ts'
import { ToolInputCard } from './ToolPieces.tsx'
import { type ToolPoint, toolHeightOf } from './toolPoint.ts'

/** An input point: typed, or filled from a measurement, a saved point or the map. */
export function ToolPointInputCard({
  letter,
  point,
  marked,
  onType,
  onSource,
}: {
  letter: string
  point: ToolPoint
  /** It is to blame that there is no result. */
  marked: boolean
  /**
   * Receives both coordinates, even when only one was edited.
   */
  onType: (coordinates: { north: string; east: string }) => void
  /**
   * The position is still geographic here; the owner turns it into northing and easting.
   */
  onSource: (source: SourcePoint) => void
}) {
  const t = useText()
  const label = tr(`Point ${letter}`, `نقطه ${letter}`)
  // The edited key comes last and overrides its old value. Typing 500 as east beside a north of
  // 100 reports exactly north 100 and east 500. The name is left out on purpose of the shape, so
  // an edited point no longer passes for the one it was filled from.
  const coordinate = (key: 'north' | 'east', name: ReturnType<typeof tr>) => (
    <NumberField
      label={name}
      value={point[key]}
      signed
      onChange={(text) => onType({ north: point.north, east: point.east, [key]: text })}
      coordinate
      error={marked && point[key].trim() === '' ? tr('Required', 'الزامی') : undefined}
    />
  )

  // Supplies the measuring button with a point, or with undefined when the sheet was closed
  // without one, in which case the message is the only effect.
  async function measure(): Promise<SourcePoint | undefined> {
    const measured = await openMeasurePointSheet({ title: label, name: point.name })
    if (!measured) {
      showMessage(tr('No point measured', 'هیچ نقطه‌ای اندازه‌گیری نشد'))
      return undefined
    }
    const { latDeg, lonDeg, name } = measured
    // An unnamed measurement is used just the same, only without a message.
    if (name) {
      showMessage(tr(`Point ${letter} set from "${name}"`, `نقطه ${letter} از «${name}» تنظیم شد`))
    }
    // The height is converted to the site's height reference at this moment, so what is passed on
    // no longer depends on how the measurement expressed it.
    return { latDeg, lonDeg, name, heightM: measuredHeightIn(siteHeightReference(), measured) }
  }

  return (
    <ToolInputCard marked={marked}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
        <Box
          aria-hidden
          sx={{
            width: 32,
            height: 32,
            flex: 'none',
            display: 'grid',
            placeItems: 'center',
            borderRadius: '50%',
            bgcolor: colors.primary,
            color: '#fff',
            fontWeight: 700,
          }}
        >
          {letter}
        </Box>
        <Typography component="h3" sx={{ fontWeight: 600, flex: 1 }}>
          {t(label)}
        </Typography>
        {point.name && <Badge tone="primary" icon={PlaceOutlined} text={point.name} />}
      </Box>
      {/* Side by side where a whole northing fits. */}
      <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(auto-fit, minmax(172px, 1fr))', gap: 1 }}>
        {coordinate('north', tr('Northing (N)', 'شمالی (N)'))}
        {coordinate('east', tr('Easting (E)', 'شرقی (E)'))}
      </Box>
      <PointSourceButtons
        measure={measure}
        heightOf={toolHeightOf}
        mapTitle={tr(`Pick Point ${letter}`, `انتخاب نقطه ${letter}`)}
        mapStart={() => livePosition.value}
        onPoint={onSource}
      />
    </ToolInputCard>
  )
}

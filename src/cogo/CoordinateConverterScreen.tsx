/*
 * Converts typed coordinates in two steps: the source texts are read into a geographic position,
 * and that position is turned into the target kind. Geographic coordinates are thus the common
 * middle, and no pair of kinds needs a conversion of its own. The source can also be filled from a
 * saved point or the map, which switches it to the geographic kind. Any change of the source
 * removes the outcome, while a change of the target computes it anew.
 */
import LibraryBooksOutlined from '@mui/icons-material/LibraryBooksOutlined'
import MapOutlined from '@mui/icons-material/MapOutlined'
import SwapHoriz from '@mui/icons-material/SwapHoriz'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { showMessage } from '../app/messages.ts'
import type { ScreenProps } from '../app/navigation.ts'
import { fixedText } from '../app/numbers.ts'
import { type Text, type TextPair, tr } from '../app/texts.ts'
import { ActionBar, MainActionButton } from '../app/ui/actions.tsx'
import { Notice, SectionCard } from '../app/ui/cards.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { NumberField } from '../app/ui/NumberField.tsx'
import { ValueRow } from '../app/ui/rows.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import { utmZoneLabel } from '../geodesy/utm.ts'
import { pickSavedPoint } from '../map/PointSourceButtons.tsx'
import { openMapPointPicker } from '../map/pointPickers.tsx'
import { type SourcePoint, sourcePointOf } from '../map/sourcePoint.ts'
import { surelyEllipsoidalHeight } from '../survey/heights.ts'
import {
  type ConvertedCoordinates,
  type CoordinateKind,
  coordinateKinds,
  geographicToTarget,
  sourceToGeographic,
} from './coordinateKinds.ts'
import { ToolInputCard, ToolSectionHeader } from './ToolPieces.tsx'

/** Converts one position between geographic, earth-centred and UTM coordinates. */
export default function CoordinateConverterScreen(_: ScreenProps) {
  const t = useText()
  // Three texts in the order of the kind's fields. They stay text while being typed and are read
  // only by `transform`.
  const [source, setSource] = useState<{ kind: CoordinateKind; texts: string[] }>({
    kind: 'blh',
    texts: ['', '', ''],
  })
  const [target, setTarget] = useState<CoordinateKind>('nez')
  // Either converted values or the text of a problem. The keys `values` and `en` tell them apart,
  // so the two constants below are never both set.
  const [outcome, setOutcome] = useState<ConvertedCoordinates | TextPair>()
  const converted = outcome && 'values' in outcome ? outcome : undefined
  const problem = outcome && 'en' in outcome ? outcome : undefined

  // A change of kind alone keeps the three texts, which then stand under the labels of the new
  // kind. The old outcome goes in any case, as it no longer belongs to the source.
  function changeSource(next: Partial<typeof source>): void {
    setSource({ ...source, ...next })
    setOutcome(undefined)
  }

  // The target is a parameter because a newly chosen one is not yet in the state of this render;
  // the button simply uses the current one. A problem in reading the source becomes the outcome
  // itself, and the second step is skipped.
  function transform(kind = target): void {
    const position = sourceToGeographic(source.kind, source.texts)
    setOutcome('en' in position ? position : geographicToTarget(kind, position))
  }

  /** The height of a point that was not measured is left to be entered: it may be one above the geoid. */
  function fill({ latDeg, lonDeg, heightM }: SourcePoint): void {
    // Eight decimals of a degree are about 1 mm on the ground: 0.00000001 × 111 km ≈ 1.1 mm. Fewer
    // would visibly move a point that passes through these texts. The kind is set together with
    // the texts, since they would mean something else under another kind.
    changeSource({ kind: 'blh', texts: [fixedText(latDeg, 8), fixedText(lonDeg, 8), fixedText(heightM, 3)] })
  }

  async function fillFromLibrary(): Promise<void> {
    const point = await pickSavedPoint(surelyEllipsoidalHeight)
    // Leaving the list without a choice keeps the source and any outcome as they were.
    if (!point) return
    fill(point)
    // The user's own name is the same in both languages; only the substitute for a missing name is
    // translated.
    const name = point.name ? { en: point.name, fa: point.name } : tr('selected point', 'نقطه انتخاب‌شده')
    showMessage(tr(`Source set to ${name.en} (BLH)`, `مبدأ روی ${name.fa} تنظیم شد (BLH)`))
  }

  async function fillFromMap(): Promise<void> {
    const place = await openMapPointPicker(tr('Pick Source Point', 'انتخاب نقطه مبدأ'))
    if (!place) return
    // The place becomes a source point first, with the same height rule as a saved point, so both
    // ways end in `fill` with the same shape.
    fill(sourcePointOf(place, surelyEllipsoidalHeight))
    const name = place.name ? { en: place.name, fa: place.name } : tr('Map', 'نقشه')
    showMessage(tr(`Source set from ${name.en} (BLH)`, `مبدأ از ${name.fa} تنظیم شد (BLH)`))
  }

  return (
    <Screen
      title={tr('Coordinate Converter', 'مبدل مختصات')}
      footer={
        <ActionBar>
          <MainActionButton label={tr('Transform', 'تبدیل')} icon={SwapHoriz} onClick={() => transform()} />
        </ActionBar>
      }
    >
      <ToolSectionHeader text={tr('Source Coordinate', 'مختصات مبدأ')} />
      <Box sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 1, px: 0.5 }}>
        <Typography sx={{ flex: 1 }}>{t(tr('Fill source from:', 'پر کردن مبدأ از:'))}</Typography>
        <Button
          variant="outlined"
          startIcon={<LibraryBooksOutlined />}
          onClick={() => void fillFromLibrary()}
        >
          {t(tr('Library', 'کتابخانه'))}
        </Button>
        <Button variant="outlined" startIcon={<MapOutlined />} onClick={() => void fillFromMap()}>
          {t(tr('Map', 'نقشه'))}
        </Button>
      </Box>
      <ToolInputCard marked={problem !== undefined}>
        <KindSelector
          label={tr('Source type', 'نوع مبدأ')}
          value={source.kind}
          onChange={(kind) => changeSource({ kind })}
        />
        {coordinateKinds[source.kind].fields.map((field, index) => (
          <NumberField
            key={index}
            label={field}
            value={source.texts[index]}
            unit={source.kind === 'blh' && index < 2 ? '°' : 'm'}
            signed
            coordinate={source.kind !== 'blh' || index === 2}
            onChange={(text) => changeSource({ texts: source.texts.with(index, text) })}
          />
        ))}
      </ToolInputCard>
      <ToolSectionHeader text={tr('Target Coordinate', 'مختصات مقصد')} />
      <ToolInputCard>
        <KindSelector
          label={tr('Target type', 'نوع مقصد')}
          value={target}
          onChange={(kind) => {
            setTarget(kind)
            // Only when something was already computed or refused; before the first tap on
            // Transform, choosing a target computes nothing. The kind is handed over because
            // `target` still holds the previous one here.
            if (outcome) transform(kind)
          }}
        />
      </ToolInputCard>
      <SectionCard>
        {coordinateKinds[target].fields.map((field, index) => (
          <ValueRow
            key={index}
            title={field}
            subtitle={index < 2 && converted?.zone ? utmZoneLabel(converted.zone) : undefined}
            value={`\u2066${converted?.values[index] ?? '—'}\u2069`}
          />
        ))}
      </SectionCard>
      {problem && <Notice kind="error" text={problem} />}
    </Screen>
  )
}

/**
 * Offers the kinds in the order of the table's keys, so a kind added there appears here as well.
 * The group reports null when the selected button is tapped again; that is ignored, so one kind
 * stays selected.
 */
function KindSelector({
  label,
  value,
  onChange,
}: {
  label: Text
  value: CoordinateKind
  onChange: (kind: CoordinateKind) => void
}) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5 }}>
      <span>{t(tr('Type', 'نوع'))}</span>
      <ToggleButtonGroup
        exclusive
        fullWidth
        color="primary"
        value={value}
        aria-label={t(label)}
        onChange={(_event, kind: CoordinateKind | null) => kind && onChange(kind)}
      >
        {(Object.keys(coordinateKinds) as CoordinateKind[]).map((kind) => (
          <ToggleButton key={kind} value={kind} sx={{ minHeight: 48 }}>
            {coordinateKinds[kind].label}
          </ToggleButton>
        ))}
      </ToggleButtonGroup>
    </Box>
  )
}

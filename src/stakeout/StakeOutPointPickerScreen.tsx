/*
 * Lists the survey points with their grid coordinates and opens the point stakeout for the one
 * that is tapped. A single grid converter, made from the first point, serves every row, so the
 * eastings and northings in the list can be compared with each other. A tap passes on the point
 * together with the list that PointSearchList supplies.
 */
import MyLocation from '@mui/icons-material/MyLocation'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Refresh from '@mui/icons-material/Refresh'
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import { useMemo } from 'react'
import { openScreen } from '../app/navigation.ts'
import { fixedText, numberFromText } from '../app/numbers.ts'
import { tr } from '../app/texts.ts'
import { Badge } from '../app/ui/cards.tsx'
import { EmptyState } from '../app/ui/EmptyState.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { DirectionalChevron, SettingsIconBadge } from '../app/ui/rows.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import {
  activeGridConverter,
  type GridConverter,
  gridConverterToGrid,
  heightToElevation,
} from '../geodesy/gridConverter.ts'
import { utmZoneShortLabel } from '../geodesy/utm.ts'
import { PointSearchList } from '../map/PointSearchList.tsx'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { useSurveyPoints } from './useSurveyPoints.tsx'

/** Chooses the point to stake out first; the others that are listed follow it. */
export default function StakeOutPointPickerScreen() {
  const t = useText()
  const { points, loading, reload } = useSurveyPoints()
  // The first point must exist before a converter can be made, so an empty list gives false. The
  // screen uses that as its sign to show the empty state instead of the list. The converter is
  // made again only when points changes, not on each render.
  const converter = useMemo(() => points.length > 0 && activeGridConverter(points[0]), [points])
  // Loading is tested first; otherwise a list that is still empty while it loads would be
  // announced as having no points.
  return (
    <Screen
      fill
      title={tr('Stake Out, Select Point', 'پیاده‌سازی، انتخاب نقطه')}
      actions={
        <IconAction icon={Refresh} label={tr('Refresh', 'تازه‌سازی')} disabled={loading} onClick={reload} />
      }
    >
      {loading ? (
        <CircularProgress sx={{ m: 'auto' }} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
      ) : converter ? (
        <PointSearchList
          points={points}
          searchFields={['name', 'code']}
          hint={tr('Search point name or code…', 'جستجوی نام یا کد نقطه…')}
          noMatch={() => tr('No points match your search', 'هیچ نقطه‌ای با جستجوی شما مطابقت ندارد')}
          onPick={(target, left) => void openScreen('pointStakeout', { target, points: left })}
          row={{ height: 109, draw: (point) => <StakeoutPointListRow point={point} converter={converter} /> }}
        />
      ) : (
        <EmptyState
          icon={PlaceOutlined}
          title={tr('No points to stake out yet', 'هنوز نقطه‌ای برای پیاده‌سازی وجود ندارد')}
          text={tr(
            'Capture points in Point Survey first, then come back here.',
            'ابتدا در برداشت نقطه، نقاطی ثبت کنید و سپس به اینجا برگردید.',
          )}
        />
      )}
    </Screen>
  )
}

/**
 * Each row converts its own point while it is drawn, with the converter shared by the whole list.
 * The badge next to the name tells which grid the numbers belong to: LOCAL when the converter has
 * a calibration, otherwise the UTM zone.
 */
function StakeoutPointListRow({
  point,
  converter,
}: {
  point: SurveyPointListEntry
  converter: GridConverter
}) {
  const { eastM, northM } = gridConverterToGrid(converter, point)
  // The elevation is kept as text and may not yield a number. The test is for undefined and not
  // for a falsy value, so a height of 0 is converted like any other.
  const heightM = numberFromText(point.elevation)
  // The conversion gets the whole point with the parsed height added, so it has the position as
  // well as the height. Without a height it is skipped, and the row shows "--" where fixedText
  // gives an empty text.
  const elevationM = heightM === undefined ? undefined : heightToElevation(converter, { ...point, heightM })
  // Trimmed first, so a code made only of blanks gets no empty badge.
  const code = point.code.trim()
  return (
    <Box
      component="span"
      sx={{ flex: 1, minWidth: 0, py: 1, display: 'flex', alignItems: 'center', gap: 1.5 }}
    >
      <SettingsIconBadge icon={MyLocation} />
      <Box component="span" sx={{ flex: 1, minWidth: 0, display: 'grid', gap: 0.25 }}>
        <Box component="span" sx={{ display: 'flex', alignItems: 'center', gap: 0.75 }}>
          <Box
            component="span"
            sx={{
              flex: '0 1 auto',
              minWidth: 40,
              overflow: 'hidden',
              textOverflow: 'ellipsis',
              whiteSpace: 'nowrap',
              fontSize: 18,
              fontWeight: 700,
            }}
          >
            <bdi>{point.name || '—'}</bdi>
          </Box>
          {code !== '' && <Badge text={code} />}
          <Badge text={converter.calibration ? 'LOCAL' : utmZoneShortLabel(converter.zone)} tone="primary" />
        </Box>
        <Box
          component="span"
          dir="ltr"
          sx={{ justifySelf: 'start', display: 'flex', flexWrap: 'wrap', columnGap: 2 }}
        >
          <CoordinateValueCell label="E" value={fixedText(eastM, 4)} />
          <CoordinateValueCell label="N" value={fixedText(northM, 4)} />
          <CoordinateValueCell label="ELEV" value={fixedText(elevationM, 4) || '--'} />
        </Box>
      </Box>
      <DirectionalChevron />
    </Box>
  )
}

/**
 * Takes a value that is already formatted. A cell never breaks inside, so on a narrow screen the
 * row wraps between cells and each label stays beside its number.
 */
function CoordinateValueCell({ label, value }: { label: string; value: string }) {
  return (
    <Box component="span" sx={{ whiteSpace: 'nowrap', fontSize: 15 }}>
      <Box component="span" sx={{ fontSize: 12, letterSpacing: 0.5, color: 'text.secondary' }}>
        {label}{' '}
      </Box>
      {value}
    </Box>
  )
}

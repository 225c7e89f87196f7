/*
 * Opens a sheet with the project's points and answers with the one that was tapped. The points
 * come from `useSurveyPoints`; while they load a spinner stands in the list's place, and an empty
 * project gets a text of its own. Both ways out go through `close`: a row passes its point, the
 * close button passes none, so callers must expect undefined.
 */
import Close from '@mui/icons-material/Close'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import { openSheet } from '../app/navigation.ts'
import { tr } from '../app/texts.ts'
import { LayerTitle } from '../app/ui/Dialogs.tsx'
import { EmptyState } from '../app/ui/EmptyState.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { PointRowTexts, PointSearchList } from '../map/PointSearchList.tsx'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { useSurveyPoints } from './useSurveyPoints.tsx'

/** Lets the surveyor choose one point of the project, for example as the start of a curve. */
export function pickStakeoutPoint(): Promise<SurveyPointListEntry | undefined> {
  return openSheet<SurveyPointListEntry>((close) => <StakeoutPointPickerSheet close={close} />)
}

function StakeoutPointPickerSheet({ close }: { close: (point?: SurveyPointListEntry) => void }) {
  const t = useText()
  // `loading` is asked before the length below, or a list that is still on its way would be
  // reported as an empty project.
  const { points, loading } = useSurveyPoints()
  return (
    <Box sx={{ height: '75vh', display: 'flex', flexDirection: 'column' }}>
      <Box sx={{ display: 'flex', alignItems: 'center', px: 2, pt: 1 }}>
        <LayerTitle sx={{ flex: 1 }}>{t(tr('Select a point', 'انتخاب نقطه'))}</LayerTitle>
        <Button startIcon={<Close />} onClick={() => close()}>
          {t(tr('Close', 'بستن'))}
        </Button>
      </Box>
      {loading ? (
        <CircularProgress sx={{ m: 'auto' }} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
      ) : points.length === 0 ? (
        <EmptyState
          icon={PlaceOutlined}
          title={tr('This project has no recorded points yet.', 'هنوز نقطه‌ای در این پروژه ثبت نشده است.')}
        />
      ) : (
        <PointSearchList
          points={points}
          searchFields={['name', 'code']}
          hint={tr('Search by name or code', 'جستجو بر اساس نام یا کد')}
          noMatch={() => tr('No point matches that search.', 'نقطه‌ای با این جستجو یافت نشد.')}
          onPick={(point) => close(point)}
          row={{ height: 77, draw: (point) => <PickerPointRow point={point} /> }}
        />
      )}
    </Box>
  )
}

function PickerPointRow({ point }: { point: SurveyPointListEntry }) {
  // The elevation is a text, so one made of blanks has to be trimmed before it can count as
  // missing.
  const elevation = point.elevation.trim()
  // An empty elevation stays '' and is filtered out together with an empty code, so no lone
  // separator or unit is left. Code "A1" and elevation "12.5" give "A1  ·  12.5 m"; without the
  // code it is "12.5 m".
  const known = [point.code, elevation && `${elevation} m`].filter((text) => text !== '')
  return (
    <>
      <PlaceOutlined aria-hidden color="primary" />
      <PointRowTexts point={point} secondLine={known.join('  ·  ')} />
    </>
  )
}

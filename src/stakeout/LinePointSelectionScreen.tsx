/*
 * Lets the user pick the start and the end of a line from the list of survey points, then opens
 * the line stakeout with them. The pair lives in one piece of state. A tap in the list hands the
 * pair and the tapped point to toggleLinePointSelection, and what comes back replaces the pair.
 * The two cards, the marks in the rows and the main button all read that same pair, so they cannot
 * disagree.
 */
import Flag from '@mui/icons-material/Flag'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Refresh from '@mui/icons-material/Refresh'
import Timeline from '@mui/icons-material/Timeline'
import TripOrigin from '@mui/icons-material/TripOrigin'
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { openScreen } from '../app/navigation.ts'
import { type Text, tr } from '../app/texts.ts'
import { ActionBar, MainActionButton } from '../app/ui/actions.tsx'
import { EmptyState } from '../app/ui/EmptyState.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import { colors } from '../app/ui/theme.tsx'
import { PointRowTexts, PointSearchList } from '../map/PointSearchList.tsx'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { toggleLinePointSelection } from './linePoints.ts'
import { useChosenPoints, useSurveyPoints } from './useSurveyPoints.tsx'

/** Chooses the two points between which a line is staked out. */
export default function LinePointSelectionScreen() {
  const t = useText()
  const { points, loading, reload } = useSurveyPoints()
  // The pair is ordered: the start comes first, the end second, and undefined stands for an end
  // that is not chosen yet.
  const [[start, end], setEnds] = useChosenPoints([undefined, undefined])
  // The check narrows both ends to real points for the type checker as well. That is why the click
  // handler tests it once more, although the button is disabled without it.
  const isChosen = start !== undefined && end !== undefined
  return (
    <Screen
      fill
      title={tr('Line Stake Out, Select Points', 'پیاده‌سازی خط، انتخاب نقاط')}
      actions={
        <IconAction icon={Refresh} label={tr('Refresh', 'تازه‌سازی')} disabled={loading} onClick={reload} />
      }
      footer={
        !loading && (
          <ActionBar>
            <MainActionButton
              icon={Timeline}
              label={tr('Stake line', 'پیاده‌سازی خط')}
              disabled={!isChosen}
              onClick={() =>
                isChosen &&
                void openScreen('lineStakeout', { points: [start, end], startStation: 0, offsetM: 0 })
              }
            />
          </ActionBar>
        )
      }
    >
      {loading ? (
        <CircularProgress sx={{ m: 'auto' }} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
      ) : points.length === 0 ? (
        <EmptyState
          icon={PlaceOutlined}
          title={tr('No points to stake out yet', 'هنوز نقطه‌ای برای پیاده‌سازی وجود ندارد')}
          text={tr('Capture or import at least two points first.', 'ابتدا حداقل دو نقطه ثبت یا وارد کنید.')}
        />
      ) : (
        <>
          <Box sx={{ display: 'flex', gap: 1.25, p: 1.5, pb: 0.5 }}>
            <LineEndCard label={startLabel} point={start} />
            <LineEndCard label={endLabel} point={end} />
          </Box>
          <PointSearchList
            points={points}
            searchFields={['name', 'code']}
            hint={tr('Search point name or code…', 'جستجوی نام یا کد نقطه…')}
            noMatch={() => tr('No points match your search', 'هیچ نقطه‌ای با جستجوی شما مطابقت ندارد')}
            onPick={(point) => {
              // The tapped point does not tell by itself which end it becomes; that depends on the
              // ends already set, so both go in. The result is written back in the same order,
              // start before end.
              const ends = toggleLinePointSelection({ start, end }, point)
              setEnds([ends.start, ends.end])
            }}
            row={{
              height: 61,
              // Rows are marked by object identity, not by id: a chosen end has to be the very
              // entry that stands in points, as a copy would get no mark. If both ends were one
              // entry, the start would win.
              draw: (point) => (
                <LinePointRow
                  point={point}
                  role={point === start ? 'start' : point === end ? 'end' : undefined}
                />
              ),
            }}
          />
        </>
      )}
    </Screen>
  )
}

/**
 * These are used by the screen above, which works because it renders only after the whole module
 * has been evaluated.
 */
const startLabel = tr('Start', 'شروع')
const endLabel = tr('End', 'پایان')

/**
 * The outline is an inset shadow and not a border, so its growth from 1px to 2px once a point is
 * set shifts nothing inside. A chosen point without a name shows a dash, which keeps it apart from
 * the prompt for an end that is still open.
 */
function LineEndCard({ label, point }: { label: Text; point: SurveyPointListEntry | undefined }) {
  const t = useText()
  return (
    <Box
      sx={{
        flex: 1,
        minWidth: 0,
        px: 1.5,
        py: 1,
        borderRadius: '14px',
        bgcolor: 'background.paper',
        boxShadow: `inset 0 0 0 ${point ? `2px ${colors.primary}` : `1px ${colors.outline}`}`,
      }}
    >
      <Typography variant="body2" color="textSecondary">
        {t(label)}
      </Typography>
      {point ? (
        <Typography noWrap sx={{ fontSize: 18, fontWeight: 700 }}>
          <bdi>{point.name || '—'}</bdi>
        </Typography>
      ) : (
        <Typography color="textSecondary">
          {t(tr('Tap a point below', 'روی یک نقطه در پایین ضربه بزنید'))}
        </Typography>
      )}
    </Box>
  )
}

/**
 * The keys are the roles themselves: the type of a row's role is taken from them, so a role added
 * here is accepted there too.
 */
const roleLooks = {
  start: { icon: TripOrigin, text: tr('START', 'شروع') },
  end: { icon: Flag, text: tr('END', 'پایان') },
}

function LinePointRow({
  point,
  role,
}: {
  point: SurveyPointListEntry
  role: keyof typeof roleLooks | undefined
}) {
  const t = useText()
  // Without a role the fallback has no text, so text is undefined and the row ends after the
  // point's own texts.
  const { icon: Icon, text } = role ? roleLooks[role] : { icon: PlaceOutlined }
  return (
    <>
      <Icon aria-hidden color={role ? 'primary' : 'action'} />
      <PointRowTexts point={point} />
      {text && (
        <Box component="span" sx={{ fontWeight: 800, color: 'primary.main' }}>
          {t(text)}
        </Box>
      )}
    </>
  )
}

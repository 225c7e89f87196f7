/*
 * Opens a sheet with the name, code, coordinates, elevation and comment of one stored point, and
 * offers to stake it out. The stored texts are trimmed or formatted first, and empty ones leave no
 * gap in the layout. The point is the one handed in at opening; the sheet does not follow later
 * changes to the list.
 */
import HeightIcon from '@mui/icons-material/Height'
import NotesIcon from '@mui/icons-material/Notes'
import PlaceIcon from '@mui/icons-material/Place'
import SportsScore from '@mui/icons-material/SportsScore'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import { openScreen, openSheet } from '../app/navigation.ts'
import { numberFromText } from '../app/numbers.ts'
import { type Text, tr } from '../app/texts.ts'
import { MainActionButton } from '../app/ui/actions.tsx'
import { Badge } from '../app/ui/cards.tsx'
import { LayerTitle } from '../app/ui/Dialogs.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../app/ui/rows.tsx'
import { atMostLines, colors, Ltr } from '../app/ui/theme.tsx'
import { formatGridCoordinates } from '../geodesy/positionTexts.ts'
import { type SurveyPointListEntry, surveyPointList } from '../project/pointStore.ts'

/** Shows what is known about a point of the project; ends when the sheet is closed. */
export async function showPointDetailsSheet(point: SurveyPointListEntry): Promise<void> {
  // The sheet gets the function that closes it, so its own button can end the wait here.
  await openSheet((close) => <PointDetailsSheet point={point} close={close} />)
}

function PointDetailsSheet({ point, close }: { point: SurveyPointListEntry; close: () => void }) {
  const t = useText()
  const { east, north } = formatGridCoordinates(point)
  // Trimmed before the tests for emptiness below: a code or comment of mere blanks shows neither
  // badge nor box.
  const code = point.code.trim()
  const comment = point.comment.trim()
  return (
    <Box sx={{ display: 'grid', gap: 1.75, p: 2 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.5 }}>
        <SettingsIconBadge icon={PlaceIcon} size={48} />
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <LayerTitle sx={atMostLines(2)}>
            <bdi>{point.name}</bdi>
          </LayerTitle>
          <Typography variant="body2" color="textSecondary">
            {t(tr('Point Details', 'مشخصات نقطه'))}
          </Typography>
        </Box>
        {code !== '' && <Badge text={code} tone="primary" />}
      </Box>

      <Box sx={{ border: `1px solid ${colors.outlineSoft}`, borderRadius: '18px' }}>
        <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(2, minmax(0, 1fr))' }}>
          <ValueCell label={tr('Easting', 'شرقی')} value={east} />
          <Box sx={{ borderInlineStart: `1px solid ${colors.outlineSoft}` }}>
            <ValueCell label={tr('Northing', 'شمالی')} value={north} />
          </Box>
        </Box>
        <Box sx={{ borderTop: `1px solid ${colors.outlineSoft}` }}>
          <ValueCell
            label={tr('Elevation', 'ارتفاع')}
            value={pointElevationText(point)}
            icon={<HeightIcon sx={{ fontSize: 18 }} />}
          />
        </Box>
      </Box>

      {comment !== '' && (
        <Box sx={{ display: 'flex', gap: 1.25, p: 1.5, borderRadius: '14px', bgcolor: colors.background }}>
          <NotesIcon aria-hidden color="action" />
          <Typography dir="auto" sx={{ whiteSpace: 'pre-line', overflowWrap: 'anywhere' }}>
            {comment}
          </Typography>
        </Box>
      )}

      <MainActionButton
        label={tr('Stake Out', 'پیاده‌سازی')}
        icon={SportsScore}
        onClick={() => {
          // The sheet closes first, then the stakeout screen opens with this point as its target.
          // The list of points is read at the press, not when the sheet was opened, so it holds
          // what the project has by then. Nothing waits for the screen to end.
          close()
          void openScreen('pointStakeout', { target: point, points: surveyPointList.value })
        }}
      />
    </Box>
  )
}

/**
 * The elevation is stored as text. A number gets three decimals, so 12.5 reads 12.500, and a
 * height of zero still shows as 0.000. Text that yields no number becomes two dashes, the mark by
 * which ValueCell leaves out the unit.
 */
function pointElevationText({ elevation }: SurveyPointListEntry): string {
  return numberFromText(elevation)?.toFixed(3) ?? '--'
}

/** A label above a number of metres, which becomes smaller when it is long. */
function ValueCell({ label, value, icon }: { label: Text; value: string; icon?: ReactNode }) {
  // The size goes by the count of characters, with sign and point included: up to 12 keep the
  // large font, so 3950000.000 with its 11 does. The unit is left out only after two dashes; a
  // negative value such as -1.250 starts with one and keeps its metres.
  const t = useText()
  const fontSize = value.length > 12 ? 16 : 19
  return (
    <Box sx={{ px: 1.75, py: 1.25 }}>
      <Box
        sx={{
          display: 'flex',
          alignItems: 'center',
          gap: 0.5,
          fontSize: 13,
          textTransform: 'uppercase',
          color: 'text.secondary',
        }}
      >
        {icon}
        {t(label)}
      </Box>
      <Ltr inline>
        <Box component="span" sx={{ fontSize, fontWeight: 700, whiteSpace: 'nowrap' }}>
          {value}
          {!value.startsWith('--') && (
            <Box component="span" sx={{ fontSize: 14, fontWeight: 400, color: 'text.secondary' }}>
              {' m'}
            </Box>
          )}
        </Box>
      </Ltr>
    </Box>
  )
}

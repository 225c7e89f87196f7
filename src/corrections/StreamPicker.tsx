/*
 * Lists a caster's streams in a sheet and answers the mount point of the one that is tapped. The
 * streams are put in order once, before the sheet opens; the search text then narrows that list,
 * and a virtual list draws what is left. A tap on a row calls close with its mount point, which
 * settles the promise that the caller awaits. Nothing is saved here, so the caller has to store
 * the choice.
 */
import CellTower from '@mui/icons-material/CellTower'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { useMemo, useState } from 'react'
import { openSheet } from '../app/navigation.ts'
import { settingGet } from '../app/settings.ts'
import { tr } from '../app/texts.ts'
import { LayerTitle } from '../app/ui/Dialogs.tsx'
import { useText } from '../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../app/ui/rows.tsx'
import { SearchField } from '../app/ui/SearchField.tsx'
import { atMostLines } from '../app/ui/theme.tsx'
import { VirtualList } from '../app/ui/VirtualList.tsx'
import { lastEpoch } from '../receiver/link/epochs.ts'
import { type CasterStream, type ListedStream, listStreams, searchStreams } from './sourceTable.ts'

/** Lets the user choose one of a caster's streams, the nearest first; answers its mount point. */
export function showStreamPicker(
  streams: readonly CasterStream[],
  current: string,
): Promise<string | undefined> {
  // The setting has to be exactly true; a missing value leaves the distance out of the order.
  const nearestFirst = settingGet('list_nearest_streams_first', 'flag') === true
  // Without an epoch there is no place to measure from, so the streams get no distance and are
  // sorted by mount point. The epoch is read once: rows keep their order while the receiver moves.
  const listed = listStreams(streams, nearestFirst ? lastEpoch.value : undefined)
  return openSheet<string>((close) => <StreamPicker streams={listed} current={current} close={close} />)
}

function StreamPicker({
  streams,
  current,
  close,
}: {
  streams: readonly ListedStream[]
  /**
   * Compared exactly with the mount points of the list; an unset or differently written one marks
   * no row.
   */
  current: string
  close: (mountpoint: string) => void
}) {
  const t = useText()
  const [search, setSearch] = useState('')
  // With the memo, a render for another reason does not search the whole list again.
  const left = useMemo(() => searchStreams(streams, search), [streams, search])
  return (
    <Box sx={{ height: '85vh', display: 'flex', flexDirection: 'column' }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1.25, px: 2, pt: 1.75, pb: 0.5 }}>
        <CellTower aria-hidden color="primary" />
        <LayerTitle sx={{ flex: 1 }}>{t(tr('Select stream', 'انتخاب جریان'))}</LayerTitle>
        <Typography color="textSecondary" aria-live="polite">
          {t(tr(`${left.length} streams`, `${left.length} جریان`))}
        </Typography>
      </Box>
      <SearchField
        value={search}
        onChange={setSearch}
        hint={tr('Search by name or place…', 'جستجو بر اساس نام یا محل…')}
      />
      {left.length === 0 ? (
        <Typography color="textSecondary" sx={{ p: 3, textAlign: 'center' }}>
          {t(tr('No stream matches the search', 'جریانی با این جستجو پیدا نشد'))}
        </Typography>
      ) : (
        <VirtualList
          label={tr('Streams', 'جریان‌ها')}
          items={left}
          rowHeight={65}
          renderRow={(stream) => (
            <StreamRow
              stream={stream}
              isCurrent={stream.mountpoint === current}
              onPick={() => close(stream.mountpoint)}
            />
          )}
        />
      )}
    </Box>
  )
}

function StreamRow({
  stream,
  isCurrent,
  onPick,
}: {
  stream: ListedStream
  isCurrent: boolean
  onPick: () => void
}) {
  // distanceKm is undefined for a stream without a known distance; zero is a distance and shows as
  // 0.0 km.
  const { mountpoint, identifier, format, position, distanceKm } = stream
  // A position of 35.8142 and 51.4 becomes "35.81, 51.40". Without a position this is undefined,
  // and the filter below drops it along with empty fields, so that no separator stands alone.
  const place = position && `${position.latDeg.toFixed(2)}, ${position.lonDeg.toFixed(2)}`
  return (
    <ButtonBase
      onClick={onPick}
      aria-current={isCurrent || undefined}
      sx={{
        width: '100%',
        minHeight: 64,
        px: 2,
        py: 0.75,
        gap: 1.5,
        textAlign: 'start',
        borderTop: 1,
        borderColor: 'divider',
        bgcolor: isCurrent ? 'rgba(0, 88, 138, 0.08)' : undefined,
      }}
    >
      <SettingsIconBadge icon={CellTower} size={38} round />
      <Box component="span" sx={{ flex: 1, minWidth: 0 }}>
        <Typography component="span" sx={{ ...atMostLines(2), fontWeight: 600 }}>
          <bdi>{mountpoint}</bdi>
        </Typography>
        <Typography component="span" variant="body2" color="textSecondary" sx={atMostLines(2)}>
          <bdi>{[identifier, format, place].filter(Boolean).join('  ·  ')}</bdi>
        </Typography>
      </Box>
      {distanceKm !== undefined && (
        <Typography component="bdi" dir="ltr" sx={{ flex: 'none', fontWeight: 700, color: 'primary.main' }}>
          {distanceKm.toFixed(1)} km
        </Typography>
      )}
    </ButtonBase>
  )
}

import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Checkbox from '@mui/material/Checkbox'
import Typography from '@mui/material/Typography'
import { type ReactNode, useMemo, useState } from 'react'
import { type Text, tr } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { SearchField } from '../app/ui/SearchField.tsx'
import { VirtualList } from '../app/ui/VirtualList.tsx'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { placeText, searchPoints } from './pointSearch.ts'

/**
 * Points with a search field above them. It fills the height that it is given; `above` stands between field and
 * list and gets the points that the search left.
 */
export function PointSearchList({
  points,
  searchFields = ['name'],
  hint = tr('Search points by name…', 'جستجوی نقاط بر اساس نام…'),
  noMatch,
  above,
  onPick,
  checked,
  details,
  row,
}: {
  points: readonly SurveyPointListEntry[]
  searchFields?: readonly ('name' | 'code')[]
  hint?: Text
  /** What stands there when the search leaves no point. */
  noMatch: (search: string) => Text
  above?: (left: readonly SurveyPointListEntry[]) => ReactNode
  /** `left` are the points that the search left. */
  onPick: (point: SurveyPointListEntry, left: readonly SurveyPointListEntry[]) => void
  /** Gives each row a check box. */
  checked?: ReadonlySet<SurveyPointListEntry>
  /** What a row says behind the coordinates. */
  details?: (point: SurveyPointListEntry) => string
  /** Draws the content of a row in place of all that; `height` is its usual one. */
  row?: { height: number; draw: (point: SurveyPointListEntry) => ReactNode }
}) {
  const t = useText()
  const [search, setSearch] = useState('')
  const left = useMemo(() => searchPoints(points, search, searchFields), [points, search, searchFields])
  return (
    <>
      <SearchField value={search} onChange={setSearch} hint={hint} />
      {above?.(left)}
      {left.length === 0 ? (
        <Typography color="textSecondary" sx={{ flex: 1, p: 3, textAlign: 'center' }}>
          {t(noMatch(search))}
        </Typography>
      ) : (
        <VirtualList
          label={tr('Points', 'نقاط')}
          items={left}
          rowHeight={row?.height ?? 61}
          renderRow={(point) => (
            <ButtonBase
              role={checked && 'checkbox'}
              aria-checked={checked?.has(point)}
              onClick={() => onPick(point, left)}
              sx={{
                width: '100%',
                minHeight: 60,
                px: 2,
                gap: 1.5,
                justifyContent: 'flex-start',
                textAlign: 'start',
                borderBottom: 1,
                borderColor: 'divider',
              }}
            >
              {row ? (
                row.draw(point)
              ) : (
                <>
                  {checked ? (
                    <Checkbox component="span" checked={checked.has(point)} tabIndex={-1} sx={{ p: 0 }} />
                  ) : (
                    <PlaceOutlined aria-hidden color="primary" />
                  )}
                  <PointRowTexts point={point} details={details?.(point)} />
                </>
              )}
            </ButtonBase>
          )}
        />
      )}
    </>
  )
}

/** Name and place of a point, in a row of a list. */
export function PointRowTexts({
  point,
  details,
  secondLine,
}: {
  point: SurveyPointListEntry
  /** Behind the place. */
  details?: string
  /** Below it. */
  secondLine?: string
}) {
  return (
    <Box component="span" sx={{ flex: 1, minWidth: 0 }}>
      <Typography component="span" noWrap sx={{ display: 'block', fontWeight: 600 }}>
        <bdi>{point.name || '—'}</bdi>
      </Typography>
      <Typography component="span" variant="body2" color="textSecondary" dir="ltr" noWrap>
        {placeText(point)}
        {details}
      </Typography>
      {secondLine && (
        <Typography component="span" variant="body2" noWrap sx={{ display: 'block' }}>
          <bdi>{secondLine}</bdi>
        </Typography>
      )}
    </Box>
  )
}

import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Checkbox from '@mui/material/Checkbox'
import Typography from '@mui/material/Typography'
import { type ReactNode, useState } from 'react'
import { layers, openScreen, openSheet } from '../app/navigation.ts'
import { type Text, tr } from '../app/texts.ts'
import { MainActionButton } from '../app/ui/actions.tsx'
import { useText } from '../app/ui/hooks.tsx'
import type { LatLon } from '../geodesy/coordinates.ts'
import {
  loadSurveyPointsFromDatabase,
  type SurveyPointListEntry,
  surveyPointList,
} from '../project/pointStore.ts'
import { PointSearchList } from './PointSearchList.tsx'

/** A place that the user chose on a map; a saved point that was tapped comes with what is known about it. */
export type PickedToolPoint = LatLon & Partial<SurveyPointListEntry>

/** Lets the user tap a place or a saved point on a map; undefined when the page is left without a choice. */
export async function openMapPointPicker(title: Text, start?: LatLon): Promise<PickedToolPoint | undefined> {
  const caller = layers.value.at(-1)
  await loadSurveyPointsFromDatabase()
  if (caller?.closing) return undefined
  return openScreen('mapPointPicker', { title, start })
}

/** Lets the user choose one of the project's points; undefined at once when there are none. */
export async function pickSurveyPointListEntry(): Promise<SurveyPointListEntry | undefined> {
  const points = surveyPointList.value
  if (points.length === 0) return undefined
  return openSheet<SurveyPointListEntry>((close) => (
    <ListSheet height="60vh">
      <PointSearchList points={points} noMatch={noMatch} onPick={close} />
    </ListSheet>
  ))
}

/** Lets the user choose any number of the project's points; answers them in the order of the project. */
export function pickSurveyPointListEntries(): Promise<SurveyPointListEntry[] | undefined> {
  return openSheet<SurveyPointListEntry[]>((close) => (
    <PointLibraryPicker points={surveyPointList.value} close={close} />
  ))
}

const noMatch = (search: string) => `No points match "${search}"`

function ListSheet({ height, children }: { height: string; children: ReactNode }) {
  return <Box sx={{ height, display: 'flex', flexDirection: 'column', pt: 1 }}>{children}</Box>
}

function PointLibraryPicker({
  points,
  close,
}: {
  points: readonly SurveyPointListEntry[]
  close: (chosen: SurveyPointListEntry[]) => void
}) {
  const t = useText()
  const [chosen, setChosen] = useState<ReadonlySet<SurveyPointListEntry>>(new Set())

  function choose(changed: readonly SurveyPointListEntry[], on: boolean): void {
    const next = new Set(chosen)
    for (const point of changed) on ? next.add(point) : next.delete(point)
    setChosen(next)
  }

  return (
    <ListSheet height="70vh">
      <PointSearchList
        points={points}
        noMatch={noMatch}
        checked={chosen}
        onPick={(point) => choose([point], !chosen.has(point))}
        details={({ elevation }) => (elevation === '' ? '' : `  ·  ${elevation}`)}
        above={(left) => {
          const all = left.length > 0 && left.every((point) => chosen.has(point))
          return (
            <ButtonBase
              role="checkbox"
              aria-checked={all}
              onClick={() => choose(left, !all)}
              sx={{
                minHeight: 48,
                px: 2,
                gap: 1.5,
                justifyContent: 'flex-start',
                borderBottom: 1,
                borderColor: 'divider',
              }}
            >
              <Checkbox component="span" checked={all} tabIndex={-1} sx={{ p: 0 }} />
              <Typography component="span" sx={{ fontWeight: 600 }}>
                {t(tr(`Select All (${chosen.size})`, `انتخاب همه (${chosen.size})`))}
              </Typography>
            </ButtonBase>
          )
        }}
      />
      <Box sx={{ p: 1.5 }}>
        <MainActionButton
          label={tr('OK', 'تأیید')}
          disabled={chosen.size === 0}
          onClick={() => close(points.filter((point) => chosen.has(point)))}
        />
      </Box>
    </ListSheet>
  )
}

import { useCallback, useEffect, useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import {
  loadSurveyPointsFromDatabase,
  type SurveyPointListEntry,
  surveyPointList,
} from '../project/pointStore.ts'
import { refreshPoints } from './stakeoutTargets.ts'

/** The project's points, and a way to read them anew. The list follows every change by itself. */
export function useSurveyPoints(): {
  points: readonly SurveyPointListEntry[]
  loading: boolean
  reload: () => void
} {
  const points = useValue(surveyPointList)
  // An empty list may be one that could not be read.
  const [loading, setLoading] = useState(points.length === 0)
  const reload = useCallback(async () => {
    setLoading(true)
    const isRead = await loadSurveyPointsFromDatabase()
    setLoading(false)
    if (!isRead) {
      showMessage(tr('The points could not be read', 'نقاط خوانده نشدند'), { kind: 'error' })
    }
  }, [])
  useEffect(() => {
    if (surveyPointList.value.length === 0) void reload()
  }, [reload])
  return { points, loading, reload: () => void reload() }
}

/**
 * Chosen points as the project has them now, and a way to choose others. A deleted one is undefined for good, since a
 * new point may get its id.
 */
export function useChosenPoints(points: readonly (SurveyPointListEntry | undefined)[]) {
  const [chosen, setChosen] = useState(() => refreshPoints(points, surveyPointList.value))
  useEffect(
    () => surveyPointList.addListener(() => setChosen((last) => refreshPoints(last, surveyPointList.value))),
    [],
  )
  return [chosen, setChosen] as const
}

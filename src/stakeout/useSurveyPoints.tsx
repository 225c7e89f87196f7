import { useCallback, useEffect, useState } from 'react'
import { showMessage } from '../app/messages.ts'
import { tr } from '../app/texts.ts'
import { useValue } from '../app/ui/hooks.tsx'
import {
  loadSurveyPointsFromDatabase,
  type SurveyPointListEntry,
  surveyPointList,
} from '../project/pointStore.ts'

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

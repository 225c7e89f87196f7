/*
 * Runs a stream query for a page and passes the result to a picker. An effect keeps an abort
 * signal in a ref while the page is the top screen; each pick hands that signal to the fetch and
 * checks it before showing anything. A rejected fetch becomes a value with a `problem`, so both
 * kinds of failure are reported in one place.
 */
import { useEffect, useRef, useState } from 'react'
import { failureReason } from '../app/failureReason.ts'
import { showMessage } from '../app/messages.ts'
import { joinTexts, tr } from '../app/texts.ts'
import { useIsTopScreen } from '../app/ui/layerContext.tsx'
import { showStreamPicker } from './StreamPicker.tsx'
import type { FetchedStreams } from './sourceTable.ts'

/**
 * Fetches a caster's streams and lets the user choose one; says itself what went wrong. Who leaves the page
 * meanwhile hears no more of it.
 */
export function useStreamPicker(): {
  isFetching: boolean
  /** Answers the chosen mount point. */
  pickStream(
    fetch: (signal: AbortSignal) => Promise<FetchedStreams>,
    current: string,
  ): Promise<string | undefined>
} {
  const [isFetching, setIsFetching] = useState(false)
  const isOnTop = useIsTopScreen()
  // Aborted from the start, so a pick made before the effect has run ends without a message.
  const page = useRef(AbortSignal.abort())
  useEffect(() => {
    if (!isOnTop) return
    const controller = new AbortController()
    page.current = controller.signal
    return () => controller.abort()
  }, [isOnTop])

  return {
    isFetching,
    async pickStream(fetch, current) {
      // Taken before the wait: a page that was covered and is on top again has a new signal in the
      // ref, but this call must still see its own as aborted.
      const signal = page.current
      setIsFetching(true)
      const fetched = await fetch(signal).catch((error: unknown) => ({ problem: failureReason(error) }))
      // Comes before the abort check, or the flag would stay true after the page was left.
      setIsFetching(false)
      if (signal.aborted) return undefined
      if ('problem' in fetched) {
        const failed = tr('List streams failed: ', 'دریافت فهرست جریان‌ها ناموفق بود: ')
        showMessage(joinTexts(failed, fetched.problem), { kind: 'error', durationMs: 8000 })
        return undefined
      }
      if (fetched.streams.length === 0) {
        showMessage(tr('No mount-points returned from server', 'هیچ مانت‌پوینتی از سرور دریافت نشد'), {
          kind: 'error',
        })
        return undefined
      }
      return showStreamPicker(fetched.streams, current)
    },
  }
}

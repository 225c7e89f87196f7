import Button from '@mui/material/Button'
import { Component, type ReactNode } from 'react'
import { engineDebugLog, errorText } from '../log.ts'
import { showMessage } from '../messages.ts'
import { joinTexts, tr } from '../texts.ts'
import { EmptyState } from './EmptyState.tsx'
import { useText } from './hooks.tsx'

/** What breaks while it is drawn takes nothing else with it; `broken` stands in its place. */
class ErrorBoundary extends Component<
  { children: ReactNode; broken?: (error: unknown) => ReactNode; onError?: (error: unknown) => void },
  { error?: unknown }
> {
  override state: { error?: unknown } = {}

  static getDerivedStateFromError(error: unknown) {
    return { error }
  }

  override componentDidCatch(error: unknown): void {
    engineDebugLog(`drawing failed: ${errorText(error)} ${error instanceof Error ? error.stack : ''}`)
    this.props.onError?.(error)
  }

  override render() {
    if (this.state.error === undefined) return this.props.children
    return this.props.broken?.(this.state.error)
  }
}

/** A screen that breaks says so and can be closed; the others go on. */
export function ErrorScreen({ children, onClose }: { children: ReactNode; onClose?: () => void }) {
  return (
    <ErrorBoundary broken={(error) => <Broken error={error} onClose={onClose} />}>{children}</ErrorBoundary>
  )
}

/** A dialog or sheet that breaks says so and closes by itself: to its caller it was cancelled. */
export function ErrorPanel({ children, onClose }: { children: ReactNode; onClose: () => void }) {
  function tell(error: unknown): void {
    const text = tr('This window has failed: ', 'این پنجره با خطا روبه‌رو شد: ')
    showMessage(joinTexts(text, errorText(error)), { kind: 'error', durationMs: 8000 })
    onClose()
  }
  return <ErrorBoundary onError={tell}>{children}</ErrorBoundary>
}

function Broken({ error, onClose }: { error: unknown; onClose?: () => void }) {
  const t = useText()
  return (
    <EmptyState
      title={tr('This screen has failed', 'این صفحه با خطا روبه‌رو شد')}
      text={errorText(error)}
      action={
        <>
          {onClose && (
            <Button variant="contained" onClick={onClose}>
              {t(tr('Close', 'بستن'))}
            </Button>
          )}
          {/* After an update, an open page asks for screens that are no longer there. */}
          <Button onClick={() => location.reload()}>
            {t(tr('Start the app again', 'شروع دوباره برنامه'))}
          </Button>
        </>
      }
    />
  )
}

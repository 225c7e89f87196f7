import Button from '@mui/material/Button'
import { Component, type ReactNode } from 'react'
import { engineDebugLog, errorText } from '../log.ts'
import { tr } from '../texts.ts'
import { EmptyState } from './EmptyState.tsx'
import { useText } from './hooks.tsx'

/** A screen that breaks says so and can be closed; the others go on. */
export class ErrorScreen extends Component<
  { children: ReactNode; onClose: () => void },
  { error?: unknown }
> {
  override state: { error?: unknown } = {}

  static getDerivedStateFromError(error: unknown) {
    return { error }
  }

  override componentDidCatch(error: unknown): void {
    engineDebugLog(`screen failed: ${errorText(error)} ${error instanceof Error ? error.stack : ''}`)
  }

  override render() {
    if (this.state.error === undefined) return this.props.children
    return <Broken error={this.state.error} onClose={this.props.onClose} />
  }
}

function Broken({ error, onClose }: { error: unknown; onClose: () => void }) {
  const t = useText()
  return (
    <EmptyState
      title={tr('This screen has failed', 'این صفحه با خطا روبه‌رو شد')}
      text={errorText(error)}
      action={
        <>
          <Button variant="contained" onClick={onClose}>
            {t(tr('Close', 'بستن'))}
          </Button>
          {/* After an update, an open page asks for screens that are no longer there. */}
          <Button onClick={() => location.reload()}>
            {t(tr('Start the app again', 'شروع دوباره برنامه'))}
          </Button>
        </>
      }
    />
  )
}

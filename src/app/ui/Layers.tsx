/*
 * Draws the stack of open layers, one frame for each, and fetches the code of screens when they
 * are needed. `Layers` follows the shared list `layers`: a screen is found by its name through
 * `screenComponent`, while a panel is drawn by its own function or by the given dialog component,
 * and both kinds stand inside an error boundary. A closing layer is still drawn while it fades,
 * but no longer counts as open. `LayerFrame` places the layer, moves the focus and makes
 * everything below the top one inert.
 */
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Paper from '@mui/material/Paper'
import { type ComponentType, lazy, type ReactNode, Suspense, useLayoutEffect, useRef } from 'react'
import { callEngine } from '../../platform/engine.ts'
import type { DialogRequest } from '../dialogs.ts'
import { type Layer, type LayerContent, layers, type ScreenName } from '../navigation.ts'
import { tr } from '../texts.ts'
import { ErrorPanel, ErrorScreen } from './ErrorScreen.tsx'
import { useText, useValue } from './hooks.tsx'
import { LayerContext, layerTitleId } from './layerContext.tsx'
import { reducedMotion } from './theme.tsx'

type AnyScreen = ComponentType<{ args: unknown; close: (result?: unknown) => void }>
export type ScreenTable = Record<ScreenName, () => Promise<{ default: unknown }>>

/**
 * Holds one component for each name. It has to stay the same between drawings: a fresh `lazy` each
 * time would be a new type to React, which would discard the screen with its state.
 */
const loaded = new Map<ScreenName, AnyScreen>()

function screenComponent(table: ScreenTable, name: ScreenName): AnyScreen {
  let component = loaded.get(name)
  if (!component) {
    const load = table[name] as () => Promise<{ default: AnyScreen }>
    // Nothing is loaded yet; that begins when React first draws the component.
    component = lazy(() =>
      loadWithEngine(load).catch((error: unknown) => {
        // It did not come (a new version): the next time it is opened, it is asked for again.
        loaded.delete(name)
        // Passed on, so that the `ErrorScreen` around the screen can show it.
        throw error
      }),
    )
    loaded.set(name, component)
  }
  return component
}

/** The engine brings the screens: while it is away, this waits until it is back. */
async function loadWithEngine<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await load()
  } catch {
    // The answer isn't used, only waited for. The load is then tried once more, and a second
    // failure goes to the caller.
    await callEngine('com.orvane.plovex/engine', 'get_sdk_int', undefined, { patient: true })
    return load()
  }
}

/** Loads a screen before it is wanted, so that it opens without a moment of waiting. */
export async function preloadScreen(table: ScreenTable, name: ScreenName): Promise<void> {
  // A failure is dropped, since nobody is waiting for the screen yet; opening it later loads it
  // again.
  const screen = await table[name]().catch(() => undefined)
  // Stored as it is, without `lazy`, so even its first drawing doesn't have to wait. An entry that
  // exists by now is left alone, because replacing it would mount an open screen anew.
  if (screen && !loaded.has(name)) loaded.set(name, screen.default as AnyScreen)
}

/** Draws all open screens, sheets and dialogs, each above the one before it. */
export function Layers({
  screens,
  dialog: DialogContent,
}: {
  screens: ScreenTable
  dialog: ComponentType<{ request: DialogRequest; close: (result?: unknown) => void }>
}) {
  const all = useValue(layers)
  const open = all.filter((layer) => !layer.closing)
  const top = open.at(-1)
  // Screens cover everything below them, panels don't. With screens A and B and a dialog C above,
  // this is 1: A is hidden, B stays visible behind C, and only C is on top.
  const topScreen = open.findLastIndex((layer) => layer.kind === 'screen')
  // A closing layer isn't in `open`, so its index there is -1, which would count as covered; the
  // test for `closing` keeps it visible while it fades.
  return all.map((layer, index) => (
    <LayerFrame
      key={layer.id}
      layer={layer}
      depth={index}
      onTop={layer === top}
      hidden={!layer.closing && open.indexOf(layer) < topScreen}
    >
      {layer.screen ? (
        <ScreenContent
          layer={layer}
          component={screenComponent(screens, layer.screen)}
          isLowest={layer === open[0]}
        />
      ) : (
        <ErrorPanel onClose={() => layer.close()}>
          {typeof layer.content === 'function' ? (
            <OwnContent layer={layer} draw={layer.content} />
          ) : layer.content ? (
            <DialogContent request={layer.content} close={layer.close} />
          ) : null}
        </ErrorPanel>
      )}
    </LayerFrame>
  ))
}

/** Calls the function inside the panel's own part of the tree, so that its errors stay there. */
function OwnContent({ layer, draw }: { layer: Layer; draw: LayerContent }) {
  return draw(layer.close) as ReactNode
}

function ScreenContent({
  layer,
  component: Screen,
  isLowest,
}: {
  layer: Layer
  component: AnyScreen
  /** There is nothing to go back to. */
  isLowest: boolean
}) {
  // Without it, neither the loading display nor the error display offers a button to leave.
  const onClose = isLowest ? undefined : () => layer.close()
  return (
    <ErrorScreen onClose={onClose}>
      <Suspense fallback={<Loading onBack={onClose} />}>
        <Screen args={layer.args} close={layer.close} />
      </Suspense>
    </ErrorScreen>
  )
}

function Loading({ onBack }: { onBack?: () => void }) {
  const t = useText()
  return (
    <Box
      sx={{
        height: '100%',
        display: 'grid',
        placeContent: 'center',
        placeItems: 'center',
        gap: 3,
        bgcolor: 'background.default',
      }}
    >
      <CircularProgress aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
      {onBack && (
        // Only who has to wait for the engine sees it.
        <Button
          onClick={onBack}
          sx={{
            animation: 'orvane-appear 1s step-end',
            '@keyframes orvane-appear': { from: { visibility: 'hidden' } },
          }}
        >
          {t(tr('Back', 'بازگشت'))}
        </Button>
      )}
    </Box>
  )
}

const frameStyles = {
  screen: { bgcolor: 'background.default', display: 'flex', flexDirection: 'column' },
  dialog: { display: 'grid', placeItems: 'center', p: 2, bgcolor: 'rgba(9, 22, 33, 0.5)' },
  sheet: {
    display: 'flex',
    alignItems: 'flex-end',
    justifyContent: 'center',
    bgcolor: 'rgba(9, 22, 33, 0.5)',
  },
} as const

function LayerFrame({
  layer,
  depth,
  onTop,
  hidden,
  children,
}: {
  layer: Layer
  depth: number
  onTop: boolean
  hidden: boolean
  children: ReactNode
}) {
  const frame = useRef<HTMLDivElement>(null)
  const lastFocus = useRef<Element | null>(null)

  // The keyboard and the screen reader follow the top layer and come back to where they were.
  useLayoutEffect(() => {
    const element = frame.current
    if (!element || !onTop) return
    // On its return to the top, a layer gives the focus back to the element that had it, if that
    // is still inside. Otherwise the frame takes it, unless something within already has it.
    if (lastFocus.current instanceof HTMLElement && element.contains(lastFocus.current))
      lastFocus.current.focus()
    else if (!element.contains(document.activeElement)) element.focus({ preventScroll: true })
    // Runs when another layer comes on top. React runs such clean-ups before the new layout
    // effects, so the old focus is noted before the new layer takes it.
    return () => {
      lastFocus.current = document.activeElement
    }
  }, [onTop])

  const panel = layer.kind !== 'screen'
  // The second tap of a double tap was meant for what lay there before.
  const settle = onTop ? 'orvane-settle 250ms' : ''
  // Only screens can slide; a panel fades in whatever its transition says, and a sheet also rises
  // by the animation of its `Panel`.
  const enter =
    layer.transition === 'slide' && !panel
      ? 'orvane-slide 180ms ease-out'
      : `orvane-fade ${panel ? 180 : 350}ms ease-out`
  return (
    <Box
      ref={frame}
      tabIndex={-1}
      inert={!onTop}
      data-layer={layer.kind}
      onClick={(event) => {
        // The two targets are equal only for a click on the dark area itself, not for one that
        // bubbles up from the panel. A layer with a `mayGoBack` isn't closed this way.
        if (panel && event.target === event.currentTarget && layer.mayGoBack === undefined) layer.close()
      }}
      sx={{
        ...frameStyles[layer.kind],
        position: 'fixed',
        inset: 0,
        top: 'var(--notice-height, 0)',
        zIndex: depth + 1,
        outline: 'none !important',
        opacity: layer.closing ? 0 : 1,
        visibility: hidden ? 'hidden' : 'visible',
        // A covered screen is hidden once the new one has moved over it.
        transition: `opacity 160ms ease-out, visibility 0s linear ${hidden ? 260 : 0}ms`,
        animation: [enter, settle].filter(Boolean).join(),
        '@keyframes orvane-fade': { from: { opacity: 0 } },
        '@keyframes orvane-slide': { from: { opacity: 0, translate: '0 24px' } },
        '@keyframes orvane-settle': { 'from, to': { pointerEvents: 'none' } },
        [reducedMotion]: { animation: settle || 'none', transition: 'none' },
      }}
    >
      <LayerContext value={layer}>{panel ? <Panel layer={layer}>{children}</Panel> : children}</LayerContext>
    </Box>
  )
}

function Panel({ layer, children }: { layer: Layer; children: ReactNode }) {
  const sheet = layer.kind === 'sheet'
  // The panel scrolls, not the frame, and the sticky title of the option sheet relies on that. A
  // sheet leaves at least 48 pixels above it, where a tap can still close it.
  return (
    <Paper
      role="dialog"
      aria-modal="true"
      aria-labelledby={layerTitleId(layer)}
      elevation={6}
      sx={{
        width: '100%',
        maxWidth: sheet ? 640 : 480,
        maxHeight: sheet ? 'calc(100% - 48px)' : '100%',
        overflow: 'auto',
        borderRadius: sheet ? '22px 22px 0 0' : '22px',
        paddingBottom: sheet ? 'env(safe-area-inset-bottom)' : 0,
        animation: sheet ? 'orvane-rise 180ms ease-out' : 'none',
        '@keyframes orvane-rise': { from: { translate: '0 60px' } },
        [reducedMotion]: { animation: 'none' },
      }}
    >
      {children}
    </Paper>
  )
}

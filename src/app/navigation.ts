import type { ScreenTypes } from '../screens.ts'
import type { DialogRequest } from './dialogs.ts'
import { ValueHolder } from './valueHolder.ts'

/** What a screen component gets: its arguments, and how to close it with a result. */
export interface ScreenProps<Args = void, Result = void> {
  args: Args
  close: (result?: Result) => void
}

export type ScreenName = keyof ScreenTypes
type ArgsOf<N extends ScreenName> = ScreenTypes[N] extends ScreenProps<infer A, infer _R> ? A : never
type ResultOf<N extends ScreenName> = ScreenTypes[N] extends ScreenProps<infer _A, infer R> ? R : never

/** Draws the content of a sheet or dialog; answers a React element. */
export type LayerContent = (close: (result?: unknown) => void) => unknown

/** One open screen, sheet or dialog. The last one is on top; each is one entry of the browser's history. */
export interface Layer {
  readonly id: number
  readonly kind: 'screen' | 'sheet' | 'dialog'
  readonly screen?: ScreenName
  readonly args?: unknown
  readonly transition: 'slide' | 'fade'
  readonly content?: LayerContent | DialogRequest
  /** It answers no taps any more and fades out. */
  closing: boolean
  close(result?: unknown): void
  /** Asked when the user goes back; false keeps it open. */
  mayGoBack?: () => boolean | Promise<boolean>
}

/** All layers from the bottom up. */
export const layers = new ValueHolder<readonly Layer[]>([])

const FADE_OUT_MS = 180
const DOUBLE_TAP_MS = 500
let lastId = 0

let screenNames: ReadonlySet<string> = new Set()

/** To be called once at start-up with all screens that can be opened. */
export function nameScreens(screens: Record<ScreenName, unknown>): void {
  screenNames = new Set(Object.keys(screens))
}

export function isScreenName(name: string): name is ScreenName {
  return screenNames.has(name)
}

/**
 * Opens a screen above the others and answers its result, or undefined when it is closed without one.
 * The others stay mounted below it.
 */
export function openScreen<N extends ScreenName>(
  name: N,
  ...[args]: ArgsOf<N> extends void ? [] : [args: ArgsOf<N>]
): Promise<ResultOf<N> | undefined> {
  const last = lastOpened
  // Both taps of a double tap may get here, when something had to be looked up first.
  const twice = last?.layer.screen === name && last.layer === openLayers().at(-1)
  if (twice && performance.now() - last.atMs < DOUBLE_TAP_MS) return last.result as Promise<ResultOf<N>>
  const result = openLayer({ kind: 'screen', screen: name, args, transition: 'slide' })
  lastOpened = { layer: layers.value.at(-1) as Layer, atMs: performance.now(), result }
  return result as Promise<ResultOf<N> | undefined>
}

let lastOpened: { layer: Layer; atMs: number; result: Promise<unknown> } | undefined

/** Puts a screen in place of all others: going back does not return to them. */
export function replaceAllScreens<N extends ScreenName>(
  name: N,
  ...[args]: ArgsOf<N> extends void ? [] : [args: ArgsOf<N>]
): void {
  const before = layers.value
  void openLayer({ kind: 'screen', screen: name, args, transition: 'fade' })
  for (const layer of before) layer.close()
}

/** Opens a bottom sheet with content of its own. */
export function openSheet<T>(content: (close: (result?: T) => void) => unknown): Promise<T | undefined> {
  return openLayer({ kind: 'sheet', content: content as LayerContent, transition: 'slide' }) as Promise<
    T | undefined
  >
}

/** Opens a dialog with content of its own. */
export function openDialog<T>(
  content: ((close: (result?: T) => void) => unknown) | DialogRequest,
): Promise<T | undefined> {
  const kind = typeof content !== 'function' && content.type === 'options' ? 'sheet' : 'dialog'
  return openLayer({ kind, content: content as LayerContent, transition: 'fade' }) as Promise<T | undefined>
}

/** Closes the top layer, unless it wants to stay open. */
export async function goBack(): Promise<void> {
  const top = openLayers().at(-1)
  if (!top || (top.mayGoBack && !(await top.mayGoBack()))) return
  if (openLayers().length > 1) top.close()
}

function openLayer(options: Omit<Layer, 'id' | 'closing' | 'close'>): Promise<unknown> {
  return new Promise((resolve) => {
    const layer: Layer = {
      ...options,
      id: ++lastId,
      closing: false,
      close(result) {
        if (layer.closing) return
        // Whatever lies on top of a closed layer belongs to it.
        for (const above of layers.value.slice(layers.value.indexOf(layer) + 1)) {
          if (options.kind !== 'screen' || above.kind !== 'screen') above.close()
        }
        layer.closing = true
        layers.value = [...layers.value]
        setTimeout(() => {
          layers.value = layers.value.filter((other) => other !== layer)
        }, FADE_OUT_MS)
        matchHistory()
        resolve(result)
      },
    }
    layers.value = [...layers.value, layer]
    matchHistory()
  })
}

function openLayers(): Layer[] {
  return layers.value.filter((layer) => !layer.closing)
}

// The browser's history holds one entry for each open layer, and one below them that catches the way out.
let traversing = false

function historyDepth(): number {
  return (history.state as { depth?: number } | null)?.depth ?? 0
}

function matchHistory(): void {
  if (traversing || typeof history === 'undefined') return
  queueMicrotask(() => {
    if (traversing) return
    const wanted = openLayers().length
    const depth = historyDepth()
    if (depth > wanted) {
      traversing = true
      history.go(wanted - depth)
    } else for (let next = depth + 1; next <= wanted; next++) history.pushState({ depth: next }, '')
  })
}

/** To be called once at start-up: the phone's back button then closes the top layer. */
export function followBackButton(): void {
  history.replaceState({ depth: 0 }, '')
  window.addEventListener('popstate', () => {
    if (traversing) {
      traversing = false
      matchHistory()
      return
    }
    if (historyDepth() < openLayers().length) void goBack().finally(matchHistory)
  })
  window.addEventListener('keydown', (event) => {
    if (event.key === 'Escape' && !event.defaultPrevented) void goBack()
  })
}

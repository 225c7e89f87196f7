import { createContext, useContext, useEffect, useRef } from 'react'
import { type Layer, layers } from '../navigation.ts'
import { useValue } from './hooks.tsx'

export const LayerContext = createContext<Layer | undefined>(undefined)

/** Asks before the user goes back from this screen, sheet or dialog: false keeps it open. */
export function useBackGuard(mayGoBack: (() => boolean | Promise<boolean>) | undefined): void {
  const layer = useContext(LayerContext)
  const latest = useRef(mayGoBack)
  latest.current = mayGoBack
  const guarded = mayGoBack !== undefined
  useEffect(() => {
    if (!layer || !guarded) return
    layer.mayGoBack = () => latest.current?.() ?? true
    return () => {
      layer.mayGoBack = undefined
    }
  }, [layer, guarded])
}

/** No other screen covers this one; sheets and dialogs may. Covered screens stay mounted and must keep quiet. */
export function useIsTopScreen(): boolean {
  const layer = useContext(LayerContext)
  return useValue(layers).findLast(({ kind, closing }) => kind === 'screen' && !closing) === layer
}

/** For the heading of a sheet or dialog: the layer is then announced by it. */
export function useLayerTitleId(): string {
  return layerTitleId(useContext(LayerContext))
}

export function layerTitleId(layer: Layer | undefined): string {
  return `layer-title-${layer?.id}`
}

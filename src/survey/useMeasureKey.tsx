import { useContext, useEffect } from 'react'
import { layers } from '../app/navigation.ts'
import { LayerContext } from '../app/ui/layerContext.tsx'

/** Keys that measure: the volume key where a device passes it on, and M. */
const measureKeys = ['AudioVolumeDown', 'VolumeDown', 'KeyM']

/** Lets these keys press the measure button while no other layer covers the screen. */
export function useMeasureKey(press: (() => void) | undefined): void {
  const layer = useContext(LayerContext)
  useEffect(() => {
    function listen({ code, key, repeat, target, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
      const isTyping = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
      const isOnTop = layers.value.findLast(({ closing }) => !closing) === layer
      if (repeat || isTyping || !isOnTop || ctrlKey || altKey || metaKey) return
      if (measureKeys.includes(code) || measureKeys.includes(key)) press?.()
    }
    window.addEventListener('keydown', listen)
    return () => window.removeEventListener('keydown', listen)
  }, [layer, press])
}

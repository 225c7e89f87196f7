import { createContext, type ReactNode, useContext, useLayoutEffect, useRef } from 'react'
import type { LatLon } from '../geodesy/coordinates.ts'
import type { SurveyMap } from './surveyMap.ts'

export const MapContext = createContext<SurveyMap | undefined>(undefined)

/** The map around this component. */
function useSurveyMap(): SurveyMap {
  const map = useContext(MapContext)
  if (!map) throw new Error('only inside a SurveyMapView')
  return map
}

/** Keeps its content at a place while the map moves; taps go through it to the map. */
export function MapAnchor({
  at,
  foot,
  children,
}: {
  at: LatLon
  /** The middle of the content's lower edge marks the place, not its centre. */
  foot?: boolean
  children: ReactNode
}) {
  const map = useSurveyMap()
  const box = useRef<HTMLDivElement>(null)
  const { latDeg, lonDeg } = at
  useLayoutEffect(() => {
    function follow(): void {
      const { x, y } = map.toScreen({ latDeg, lonDeg })
      if (box.current) box.current.style.transform = `translate(${x}px, ${y}px)`
    }
    follow()
    return map.moved.addListener(follow)
  }, [map, latDeg, lonDeg])
  return (
    <div
      ref={box}
      style={{ position: 'absolute', left: 0, top: 0, width: 0, height: 0, pointerEvents: 'none' }}
    >
      <div
        style={{
          position: 'absolute',
          width: 'max-content',
          transform: `translate(-50%, ${foot ? -100 : -50}%)`,
        }}
      >
        {children}
      </div>
    </div>
  )
}

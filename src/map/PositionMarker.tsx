import { colorToHexRgb } from '../app/argb.ts'
import { useValue } from '../app/ui/hooks.tsx'
import { lastEpoch, livePosition } from '../receiver/link/epochs.ts'
import { useLiveHolder } from '../receiver/link/useLiveValue.tsx'
import { displaySettings } from './displaySettings.ts'
import { DrawingView } from './drawings/DrawingView.tsx'
import { withRim } from './drawings/drawing.ts'
import { positionIcons } from './drawings/symbols.ts'
import { MapAnchor } from './MapAnchor.tsx'

/** Signs whose middle marks the place; the others stand on it. */
const centredIcons = [1, 2]

/** The receiver's position. An old one stays, pale, where it was last seen. */
export function PositionMarker() {
  const live = useLiveHolder(livePosition)
  const last = useLiveHolder(lastEpoch)
  const { positionIcon, positionColor } = useValue(displaySettings)
  const at = live ?? last
  if (!at) return null
  const icon = positionIcons[positionIcon]
  return (
    <MapAnchor at={at} foot={!centredIcons.includes(positionIcon)}>
      <div style={{ opacity: live ? 1 : 0.45 }}>
        <DrawingView
          drawing={positionIcon === 0 ? icon : withRim(icon, icon.box[2] / 20)}
          size={positionIcon === 0 ? 64 : 44}
          color={colorToHexRgb(positionColor)}
        />
      </div>
    </MapAnchor>
  )
}

/*
 * Draws the draggable button that records a point and shows how the recording goes. A press calls
 * `onCollect`; until its promise settles the progress is indeterminate, and an answer of true
 * switches to the confirmed look for 900 ms. Nothing here holds back a second press while one is
 * running, so running presses are counted.
 */
import AddLocationAlt from '@mui/icons-material/AddLocationAlt'
import { useEffect, useRef, useState } from 'react'
import { tr } from '../app/texts.ts'
import { DraggableFloatingButton } from '../map/DraggableFloatingButton.tsx'
import type { Size } from '../map/floatingPosition.ts'
import { MEASURE_BUTTON_PX, MeasureProgressButton } from '../survey/MeasureProgressButton.tsx'

const CONFIRMED_MS = 900
const MARGIN_PX = 16

/** Records the place of the rover; it turns into a green tick once the point is stored. */
export function StakeoutCollectButton({
  area,
  isReady,
  onCollect,
}: {
  area: Size
  /** There is something to record. */
  isReady: boolean
  /** True when the point was stored. */
  onCollect: () => Promise<boolean>
}) {
  // A count, not a flag: with two presses under way, the first to finish leaves 1 and the progress
  // goes on.
  const [running, setRunning] = useState(0)
  const [isConfirmed, setConfirmed] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  async function collect(): Promise<void> {
    setRunning((count) => count + 1)
    const isStored = await onCollect()
    setRunning((count) => count - 1)
    if (!isStored) return
    setConfirmed(true)
    // After a second success within 900 ms, the earlier timer would end the new tick too soon.
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setConfirmed(false), CONFIRMED_MS)
  }

  return (
    <DraggableFloatingButton
      label={tr('Collect', 'ثبت')}
      area={area}
      size={MEASURE_BUTTON_PX}
      placeKeys={['so_collect_fab_x', 'so_collect_fab_y']}
      placeByDefault={({ width, height }, buttonPx) => ({
        x: width - buttonPx - MARGIN_PX,
        y: height - buttonPx - MARGIN_PX,
      })}
      onClick={() => void collect()}
    >
      <div style={{ opacity: isReady || isConfirmed ? 1 : 0.55 }}>
        <MeasureProgressButton icon={AddLocationAlt} done={isConfirmed} indeterminate={running > 0} />
      </div>
    </DraggableFloatingButton>
  )
}

import { showMessage } from '../app/messages.ts'
import { tr } from '../app/texts.ts'
import { lastEpoch, livePosition } from '../receiver/link/epochs.ts'
import type { MapCamera, Margins } from './mapCamera.ts'
import type { SurveyMap } from './surveyMap.ts'

/** Closer than this one knows where one is; from farther away the map comes close. */
const NEAR_ZOOM = 14

/** Moves the map to the receiver, or says that there is no position. */
export async function goToReceiverPosition(map: SurveyMap): Promise<void> {
  const position = livePosition.value
  if (position) await map.moveTo(position, { zoom: map.camera.zoom < NEAR_ZOOM ? 18 : undefined })
  else {
    showMessage(tr('No position from the receiver yet', 'هنوز موقعیتی از گیرنده دریافت نشده است'))
  }
}

/**
 * For a map that was opened before the receiver had a position: it goes there with the first one, unless somebody has
 * zoomed it. Answers the function that ends the waiting.
 */
export function awaitReceiverPosition(map: SurveyMap, start: MapCamera): () => void {
  if (livePosition.value) return () => {}
  const stop = livePosition.addListener(() => {
    if (!livePosition.value) return
    stop()
    if (map.camera.zoom === start.zoom) void map.moveTo(livePosition.value, { zoom: 17, durationMs: 0 })
  })
  return stop
}

/** Keeps the receiver in the middle of the map while `mayMove` says so; answers the function that ends it. */
export function followReceiver(map: SurveyMap, mayMove: () => boolean = () => true): () => void {
  function follow(): void {
    if (livePosition.value && mayMove()) void map.moveTo(livePosition.value)
  }
  follow()
  return livePosition.addListener(follow)
}

/**
 * Moves the map along when the receiver walks out of its margins. A map that the user has moved away from the
 * receiver stays where it is.
 */
export function keepReceiverInSight(map: SurveyMap, margins: Margins): () => void {
  let isInSight = false
  function look(): void {
    const place = livePosition.value ?? lastEpoch.value
    isInSight = place !== undefined && map.shows(place, margins)
  }
  look()
  const ends = [
    map.moved.addListener(look),
    followReceiver(map, () => {
      const wasInSight = isInSight
      look()
      return wasInSight && !isInSight
    }),
  ]
  return () => {
    for (const end of ends) end()
  }
}

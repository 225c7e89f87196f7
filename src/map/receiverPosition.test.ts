import { afterEach, expect, test } from 'vitest'
import { Notifier } from '../app/valueHolder.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { livePosition } from '../receiver/link/epochs.ts'
import { keepReceiverInSight } from './receiverPosition.ts'
import type { SurveyMap } from './surveyMap.ts'

afterEach(() => {
  // The holder is shared by the whole module, so a position left in it would reach whatever runs
  // next.
  livePosition.value = undefined
})

/** Shows one degree to each side of its middle. */
function fakeMap(lonDeg: number) {
  const moved = new Notifier()
  const map = {
    lonDeg,
    moved,
    shows: (place: LatLon) => Math.abs(place.lonDeg - map.lonDeg) <= 1,
    async moveTo(place: LatLon) {
      // The middle must change before the notice, whose listener asks `shows` again.
      map.lonDeg = place.lonDeg
      moved.notify()
    },
  }
  return map
}

test('the map goes along when the receiver walks out of it, and stays where the user has moved it', () => {
  const map = fakeMap(0)
  const margins = { left: 0, top: 0, right: 0, bottom: 0 }
  const walkTo = (lonDeg: number) => {
    livePosition.value = { latDeg: 0, lonDeg }
    return map.lonDeg
  }
  walkTo(0)
  const stop = keepReceiverInSight(map as unknown as SurveyMap, margins)
  expect([0.5, 0.9, 1.2, 1.9, 2.3].map(walkTo)).toEqual([0, 0, 1.2, 1.2, 2.3])

  // The receiver at 2.3 is now out of sight, so later steps outside 8 to 10 move nothing.
  void map.moveTo({ latDeg: 0, lonDeg: 9 })
  expect([2.4, 4, 7.9].map(walkTo)).toEqual([9, 9, 9])
  // It came into what the user looks at: from here on the map goes along again.
  expect([8.1, 9.9, 10.1].map(walkTo)).toEqual([9, 9, 10.1])
  stop()
  expect(walkTo(20)).toBe(10.1)
})

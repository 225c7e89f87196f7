import { clamp } from '../app/numbers.ts'
import { real, settingGet, settingSet } from '../app/settings.ts'

export interface Size {
  width: number
  height: number
}

/** Top left corner, from the top left corner of the area. */
export interface Offset {
  x: number
  y: number
}

/** Distance of a floating button from a panel at the foot of its area. */
const ABOVE_PANEL_PX = 16

function within(value: number, max: number): number {
  return clamp(value, 0, Math.max(0, max))
}

/** Where a button stands: what was saved are parts of the free width and height, so it survives a rotation. */
export function floatingOffset(
  area: Size,
  buttonPx: number,
  bottomInsetPx: number,
  saved: Offset | undefined,
  placeByDefault?: (area: Size, buttonPx: number, bottomInsetPx: number) => Offset,
): Offset {
  const free = { x: Math.max(0, area.width - buttonPx), y: Math.max(0, area.height - buttonPx) }
  const lowest = area.height - buttonPx - bottomInsetPx - ABOVE_PANEL_PX
  if (saved) {
    const y = saved.y * free.y
    return { x: saved.x * free.x, y: bottomInsetPx > 0 ? Math.min(y, within(lowest, free.y)) : y }
  }
  const place = placeByDefault?.(area, buttonPx, bottomInsetPx) ?? { x: free.x / 2, y: lowest }
  return keepInside(area, buttonPx, place)
}

export function keepInside(area: Size, buttonPx: number, { x, y }: Offset): Offset {
  return { x: within(x, area.width - buttonPx), y: within(y, area.height - buttonPx) }
}

/** The settings that hold a button's place. */
export type PlaceKeys = [x: string, y: string]

export function readFloatingPlace([xKey, yKey]: PlaceKeys): Offset | undefined {
  const [x, y] = [settingGet(xKey, 'real'), settingGet(yKey, 'real')]
  return x === undefined || y === undefined ? undefined : { x: within(x, 1), y: within(y, 1) }
}

/** Saves where the button was left, and answers it as parts of the free width and height. */
export function saveFloatingPlace([xKey, yKey]: PlaceKeys, area: Size, buttonPx: number, at: Offset): Offset {
  const part = (value: number, free: number) => (free > 0 ? within(value / free, 1) : 0)
  const place = { x: part(at.x, area.width - buttonPx), y: part(at.y, area.height - buttonPx) }
  void settingSet(xKey, real(place.x))
  void settingSet(yKey, real(place.y))
  return place
}

import { settingGet, settingSet } from '../app/settings.ts'
import { ValueHolder } from '../app/valueHolder.ts'

/** Screens whose column of map buttons can be hidden, each for itself. */
export type MapControlsScreen =
  'pointSurvey' | 'gisCollect' | 'cad' | 'stakeout' | 'lineStakeout' | 'spiralStakeout' | 'surfaceStakeout'

const shown = new Map<MapControlsScreen, ValueHolder<boolean>>()

function settingKey(screen: MapControlsScreen): string {
  return `map_controls_expanded_${screen}`
}

/** Whether a screen's map buttons are shown; what must move aside for them listens to it. */
export function mapControlsExpandedNotifier(screen: MapControlsScreen): ValueHolder<boolean> {
  let holder = shown.get(screen)
  if (!holder) {
    holder = new ValueHolder(settingGet(settingKey(screen), 'flag') ?? true)
    shown.set(screen, holder)
  }
  return holder
}

/** Shows or hides the buttons and remembers it for the next start. */
export async function toggleMapControls(screen: MapControlsScreen): Promise<void> {
  const holder = mapControlsExpandedNotifier(screen)
  holder.value = !holder.value
  await settingSet(settingKey(screen), holder.value)
}

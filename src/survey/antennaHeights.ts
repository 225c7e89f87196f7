import { showNumberInputDialog } from '../app/dialogs.ts'
import { showMessage } from '../app/messages.ts'
import { numberFromText } from '../app/numbers.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { tr } from '../app/texts.ts'
import { currentAntennaHeight, setAntennaHeight } from '../receiver/link/antennaHeight.ts'

export const antennaHeightTitle = tr('Antenna height (m)', 'ارتفاع آنتن (متر)')

/** Longer ones exist on masts; on a pole it is a slip of the unit or of the decimal point. */
const LONGEST_POLE_M = 10

/** Lets the user type a new height of the pole. */
export async function editAntennaHeight(): Promise<void> {
  const heightM = await showNumberInputDialog({
    title: antennaHeightTitle,
    value: currentAntennaHeight.value.toFixed(3),
    unit: 'm',
    min: 0,
  })
  if (heightM === undefined) return
  setAntennaHeight(heightM)
  if (heightM > LONGEST_POLE_M) {
    const text = tr(
      `The antenna height is now ${heightM} metres. Were centimetres meant?`,
      `ارتفاع آنتن اکنون ${heightM} متر است. آیا منظور سانتی‌متر بود؟`,
    )
    showMessage(text, { kind: 'error', atTop: true, durationMs: 8000 })
  }
}

const RECENT_SETTING = 'measure_antenna_recent'
const RECENT_COUNT = 5

/** The heights used last, the newest first; two common ones until there are any. */
export function recentAntennaHeights(): number[] {
  const heights = (settingGet(RECENT_SETTING, 'text') ?? '')
    .split(',')
    .flatMap((text) => numberFromText(text) ?? [])
  return heights.length > 0 ? heights : [1.8, 2]
}

/** Takes a height for the pole and remembers it as the newest. */
export async function commitAntennaHeight(heightM: number): Promise<void> {
  if (heightM !== currentAntennaHeight.value) setAntennaHeight(heightM)
  const others = recentAntennaHeights().filter((other) => Math.abs(other - heightM) > 0.0005)
  const texts = [heightM, ...others].slice(0, RECENT_COUNT).map((height) => height.toFixed(3))
  await settingSet(RECENT_SETTING, texts.join(','))
}

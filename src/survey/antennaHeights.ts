import { showConfirmDialog, showNumberInputDialog } from '../app/dialogs.ts'
import { numberFromText } from '../app/numbers.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { tr } from '../app/texts.ts'
import { currentAntennaHeight, setAntennaHeight } from '../receiver/link/antennaHeight.ts'

export const antennaHeightTitle = tr('Antenna height (m)', 'ارتفاع آنتن (متر)')

/** Longer ones exist on masts; on a pole it is a slip of the unit or of the decimal point. */
const LONGEST_POLE_M = 10

/** Lets the user type a new height of the pole. */
export async function editAntennaHeight(): Promise<void> {
  let typedM = currentAntennaHeight.value
  do {
    const heightM = await showNumberInputDialog({
      title: antennaHeightTitle,
      value: typedM.toFixed(3),
      unit: 'm',
      min: 0,
    })
    if (heightM === undefined) return
    typedM = heightM
  } while (!(await confirmAntennaHeight(typedM)))
  setAntennaHeight(typedM)
}

/** Asks before a height is taken that no pole has. True when it is to be taken. */
export async function confirmAntennaHeight(heightM: number): Promise<boolean> {
  if (heightM <= LONGEST_POLE_M || heightM === currentAntennaHeight.value) return true
  return showConfirmDialog({
    title: tr(`Antenna height of ${heightM} m?`, `ارتفاع آنتن ${heightM} متر؟`),
    text: tr(
      'Poles are hardly ever longer than 10 m. Were centimetres meant, or is a decimal point missing?',
      'ژالون به‌ندرت بلندتر از ۱۰ متر است. آیا منظور سانتی‌متر بود یا ممیز جا افتاده است؟',
    ),
    confirm: tr(`Use ${heightM} m`, `استفاده از ${heightM} متر`),
    cancel: tr('Correct it', 'اصلاح'),
    danger: true,
  })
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

/** Takes a height for the pole and remembers it as the newest; false when the user wants to correct it. */
export async function commitAntennaHeight(heightM: number): Promise<boolean> {
  if (!(await confirmAntennaHeight(heightM))) return false
  if (heightM !== currentAntennaHeight.value) setAntennaHeight(heightM)
  const others = recentAntennaHeights().filter((other) => Math.abs(other - heightM) > 0.0005)
  const texts = [heightM, ...others].slice(0, RECENT_COUNT).map((height) => height.toFixed(3))
  void settingSet(RECENT_SETTING, texts.join(','))
  return true
}

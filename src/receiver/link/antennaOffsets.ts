import { showConfirmDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { settingGet } from '../../app/settings.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { runReceiverCommands } from './commandRunner.ts'
import { liveValue, watchLiveValue } from './liveData.ts'
import { activeDriver } from './receiver.ts'
import { wait } from './wait.ts'

/** The receiver has yet to tell its antenna: heights would be a hand's breadth off, so nothing is measured. */
export const antennaAwaited = new ValueHolder(false)

const PAUSE_MS = 2000
/** So often the antenna is asked for before the surveyor may go on without it. */
const TRIES = 5
/** The same for a receiver with which he went on before. */
const KNOWN_SILENT_TRIES = 2

/** Receivers, by address, that were used without their offsets since the app began. */
const silentReceivers = new Set<string>()

watchLiveValue('device_antenna_mm', () => {
  if (isAntennaKnown()) antennaAwaited.value = false
})

/**
 * Asks for the antenna until it is known, and lets nothing be measured before. A receiver that never tells stays
 * usable: the surveyor decides, and knows what it means for his heights.
 */
export async function learnAntenna(session: AbortSignal, hasAnswered: boolean): Promise<void> {
  const driver = activeDriver.value
  const queries = driver.antennaQueries()
  if (queries.length > 0 && !isAntennaKnown()) showMessage(antennaAwaitedText, { atTop: true })
  let answered = hasAnswered
  for (let tries = 1; queries.length > 0 && !isAntennaKnown(); tries++) {
    const { lines } = await runReceiverCommands(queries)
    answered ||= lines.some(({ reply }) => reply !== undefined) || toldIdentity()
    await wait(PAUSE_MS, session)
    if (session.aborted) return
    if (isAntennaKnown()) return
    const receiver = `${settingGet('target_bdaddr', 'text')} ${settingGet('target_wifi_ssid', 'text')}`
    const isKnownSilent = silentReceivers.has(receiver)
    if (tries % (isKnownSilent ? KNOWN_SILENT_TRIES : TRIES) !== 0) continue
    if (isKnownSilent) showMessage(noOffsetsText, { kind: 'error', atTop: true, durationMs: 8000 })
    else if (!(await askToGoOn(answered ? undefined : (settingGet('comm_manufacturer', 'text') ?? ''))))
      continue
    if (session.aborted) return
    silentReceivers.add(receiver)
    break
  }
  antennaAwaited.value = false
}

function isAntennaKnown(): boolean {
  return liveValue('device_antenna_mm') !== ''
}

/** Some dialects have no answers, only reports. */
function toldIdentity(): boolean {
  return ['device_serial', 'device_firmware', 'device_model'].some((key) => liveValue(key) !== '')
}

let question: Promise<boolean> | undefined

/** One question at a time, however often the receiver comes back meanwhile. */
function askToGoOn(unheardBrand: string | undefined): Promise<boolean> {
  question ??= showConfirmDialog({
    title: unheardBrand
      ? tr('Another brand?', 'برند دیگر؟')
      : tr('Antenna offsets unknown', 'آفست‌های آنتن نامعلوم است'),
    text: unheardBrand ? joinTexts(otherBrandText(unheardBrand), '\n\n', noOffsetsText) : noOffsetsText,
    confirm: tr('Measure anyway', 'ادامه برداشت'),
    cancel: tr('Keep asking', 'پرسش دوباره'),
    danger: true,
  }).finally(() => {
    question = undefined
  })
  return question
}

function otherBrandText(brand: string): Text {
  return tr(
    `The receiver answers none of the questions that a ${brand} receiver knows. If it is of another brand, disconnect and choose that one under Communication.`,
    `گیرنده به هیچ‌یک از پرسش‌های گیرنده‌های ${brand} پاسخ نمی‌دهد. اگر از برند دیگری است، اتصال را قطع کنید و برند درست را در بخش ارتباط برگزینید.`,
  )
}

export const antennaAwaitedText = tr(
  'The receiver has not told its antenna yet. Nothing is measured until it has.',
  'گیرنده هنوز مشخصات آنتن خود را اعلام نکرده است. تا آن زمان چیزی برداشت نمی‌شود.',
)

const noOffsetsText = tr(
  'The receiver does not tell the offsets of its antenna. Heights measured without them are too high, often by 8 to 14 cm.',
  'گیرنده آفست‌های آنتن خود را اعلام نمی‌کند. ارتفاع‌هایی که بدون آن‌ها برداشت شوند بیش از مقدار واقعی‌اند، اغلب ۸ تا ۱۴ سانتی‌متر.',
)

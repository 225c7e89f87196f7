import { copyText } from '../../app/copyText.ts'
import { deployment } from '../../app/deployment.ts'
import { type Text, textIn, tr } from '../../app/texts.ts'

/** "Base_Internal Radio_20250314", by the local date; in English whatever the language of the app. */
export function buildDefaultConfigName(
  prefix: 'Base' | 'Rover' | 'Static',
  label: Text = '',
  now = new Date(),
): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  const date = `${now.getFullYear()}${twoDigits(now.getMonth() + 1)}${twoDigits(now.getDate())}`
  return [prefix, textIn('en', label), date].filter(Boolean).join('_')
}

/** The maker's caster can be chosen only where the installation knows its address. */
export const noMakersCasterText = tr(
  'Its address is not known to this installation',
  'نشانی آن در این نصب تعریف نشده است',
)
export const knowsMakersCaster = (): boolean => deployment.builtinCasters.orvaneCorsHost !== ''

/** Why a base can't publish there; its serial number is its mount point. */
export function makersCasterProblem(serial: string): Text | undefined {
  if (!knowsMakersCaster()) return noMakersCasterText
  if (serial !== '') return undefined
  return tr(
    'Waiting for the receiver serial — connect the receiver first.',
    'در انتظار شماره سریال گیرنده — ابتدا گیرنده را متصل کنید.',
  )
}

/** In English whatever the language of the app: the other rover's may be another one. */
export function mountPointShareText(mountPoint: string): string {
  return `Orvane base mount point: ${mountPoint}\n\nIn Orvane: Device > Rover > pick the "ORVANE Internet CORS" NTRIP profile and enter this mount point. Server, port and login are built in.`
}

/** Hands the mount point of a base to the rover's operator: through the device's share sheet, else by the clipboard. */
export async function shareBaseMountPoint(mountPoint: string): Promise<void> {
  const name = mountPoint.trim()
  if (name === '') return
  await copyText(
    name,
    tr(
      `Mount point ${name} copied — send it to the rover`,
      `مانت‌پوینت \u2066${name}\u2069 کپی شد — آن را برای روور بفرستید`,
    ),
  )
  try {
    await navigator.share?.({ title: 'Orvane base mount point', text: mountPointShareText(name) })
  } catch {} // Dismissed, or not possible here: it is on the clipboard.
}

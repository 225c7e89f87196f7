/*
 * Holds rover messages in English and Persian: one for a receiver that did not enter rover mode,
 * and two about working with an external radio or without corrections.
 */
import { tr } from '../../app/texts.ts'

export const notRoverText = tr('The receiver did not become a rover', 'گیرنده به حالت روور نرفت')
export const externalRadioText = tr(
  "Connect an external radio to the receiver's serial port and set it to the same channel and protocol as the base.",
  'یک رادیو خارجی به پورت سریال گیرنده وصل کنید و کانال و پروتکل آن را مانند بیس تنظیم کنید.',
)
export const noCorrectionsText = tr(
  'No correction datalink. The receiver outputs an autonomous (single-point) position only.',
  'بدون لینک تصحیحات. گیرنده فقط موقعیت مستقل (تک‌نقطه‌ای) می‌دهد.',
)

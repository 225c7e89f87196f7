/*
 * Turns the chosen output rates and switches into the receiver's LOG, SET and "#car" lines.
 */
import { formatReceiverNumber3 } from '../commandText.ts'
import type { ReceiverOutputSettings } from '../driver.ts'

export function flatOutputSettingsCommands(settings: ReceiverOutputSettings): string[] {
  return [
    `LOG,GGA,ONTIME,${intervalText(settings.positionRateHz)}`,
    `LOG,INS.NAVI,ONTIME,${intervalText(settings.imuRateHz)}`,
    settings.tiltStream ? 'LOG,SAU,ONTIME,1' : 'UNLOG,SAU',
    `SET,VOICE,${settings.voice ? 'ENABLE' : 'DISABLE'}`,
    `#car,,set,gnss.timezone,${formatReceiverNumber3(settings.timeZoneHours)}`,
  ]
}

/** Seconds between two outputs. */
function intervalText(rateHz: number): string {
  // 5 Hz becomes 0.2 s; a rate that is not above zero falls back to one second.
  return formatReceiverNumber3(rateHz > 0 ? 1 / rateHz : 1)
}

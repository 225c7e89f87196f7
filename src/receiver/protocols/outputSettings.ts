import { formatReceiverNumber3 } from './commandText.ts'

/** General options that the common device settings page hands to a driver. */
export interface ReceiverOutputSettings {
  positionRateHz: number
  imuRateHz: number
  /** Tilt compensation by the receiver's attitude stream. */
  tiltStream: boolean
  /** Spoken status prompts. */
  voice: boolean
  timeZoneHours: number
}

export function flatOutputSettingsCommands(settings: ReceiverOutputSettings): string[] {
  return [
    `LOG,GGA,ONTIME,${intervalText(settings.positionRateHz)}`,
    `LOG,INS.NAVI,ONTIME,${intervalText(settings.imuRateHz)}`,
    settings.tiltStream ? 'LOG,SAU,ONTIME,1' : 'UNLOG,SAU',
    `SET,VOICE,${settings.voice ? 'ENABLE' : 'DISABLE'}`,
    `#car,,set,gnss.timezone,${formatReceiverNumber3(settings.timeZoneHours)}`,
  ]
}

/** The dotted-key dialect has no time zone. */
export function dottedOutputSettingsCommands(settings: ReceiverOutputSettings): string[] {
  const ggaIntervalMs = settings.positionRateHz > 0 ? Math.trunc(1000 / settings.positionRateHz) : 1000
  const sensorOn = settings.tiltStream && settings.imuRateHz > 0
  return [
    `SET,DEVICE.LOGLIST,${geNmeaLogListRates(ggaIntervalMs)}`,
    `SET,SENSOR.FREQUENCY,${sensorOn ? (settings.imuRateHz < 2 ? 1 : 5) : 0}`,
    `SET,DEVICE.ENABLE_TTS,${settings.voice ? 'YES' : 'NO'}`,
  ]
}

/** The sentences that a dotted-key receiver sends, with their intervals in milliseconds. */
export function geNmeaLogListRates(ggaIntervalMs: number): string {
  return `GGA:${ggaIntervalMs}|GSA:1000|GSV:5000|ZDA:1000|GST:1000|GLL:0|RMC:0|VTG:1000|GEDOP:0|GEREF:5000|GESNR:5000|GEVCV:1000`
}

/** Seconds between two outputs. */
function intervalText(rateHz: number): string {
  return formatReceiverNumber3(rateHz > 0 ? 1 / rateHz : 1)
}

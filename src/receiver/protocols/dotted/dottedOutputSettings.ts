import type { ReceiverOutputSettings } from '../driver.ts'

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

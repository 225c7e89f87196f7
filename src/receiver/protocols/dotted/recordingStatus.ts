/** Whether a "DEVICE.RECORD.STATUS" value of the dotted-key dialect means that raw data is being recorded. */
export function isRecordingStatusCode(text: string): boolean {
  return ['0502', '0505'].includes(text.trim())
}

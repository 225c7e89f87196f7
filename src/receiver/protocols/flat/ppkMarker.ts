/** Marks epochs of the receiver's raw data as the occupation of a point. */
export interface PpkMarkerStartRequest {
  pointName: string
  pointNumber: number
  antennaHeightM: number
  epochCount: number
  intervalMs: number
  /** Where the height was measured to, for example "PHASE" or "BOTTOM". */
  heightType: string
}

export function ppkMarkerStartCommand(request: PpkMarkerStartRequest): string {
  const { pointName, pointNumber, heightType, antennaHeightM, epochCount, intervalMs } = request
  const fields = [
    pointName.trim(),
    pointNumber,
    heightType,
    antennaHeightM.toFixed(3),
    epochCount,
    intervalMs,
  ]
  return `PPK,MARKER-START,${fields.join(',')}`
}

export function isValidPpkMarkerStartRequest(request: PpkMarkerStartRequest): boolean {
  return (
    isValidPpkMarkerName(request.pointName) &&
    request.pointNumber >= 0 &&
    request.antennaHeightM > 0 &&
    request.epochCount > 0 &&
    request.intervalMs >= 1
  )
}

/** "," and "*" end a field and the line. */
export function isValidPpkMarkerName(name: string): boolean {
  return name.trim() !== '' && !/[,*]/.test(name)
}

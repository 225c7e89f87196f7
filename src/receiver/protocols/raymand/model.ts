/** Models by the code that their serial numbers hold; the first that is found counts. */
const models: [code: string, name: string][] = [
  ['R1', 'RayMax'],
  ['R3', 'RayMax-Pro'],
  ['R4', 'RayMax-Plus'],
  ['R5', 'RayMax-Ultimate'],
  ['R7', 'RayMax-Pro'],
  ['R8', 'RayMax-Plus'],
  ['R9', 'RayMax-Ultimate'],
  ['H7', 'RayHand'],
  ['H8', 'RayHand-Pro'],
]

export const RAYVISION = 'RayVision'
/** Its serial port is one of its output streams; that of the other models is set with the GNSS settings. */
export const IRO_G3B = 'iRo G3B'

export function raymandModelName(serialNumber: string): string {
  const found = models.find(([code]) => serialNumber.includes(code))
  return found ? found[1] : serialNumber[5] === 'P' ? RAYVISION : IRO_G3B
}

/** A version like "2025.13" or "25.13.1"; development builds ("dev…") count as newer than all others. */
export function firmwareAtLeast(version: string, minimum: string): boolean {
  if ([version, minimum].some((text) => text.toLowerCase().startsWith('dev'))) return true
  const [has, needs] = [versionNumbers(version), versionNumbers(minimum)]
  if (!has || !needs) return false
  const differs = has.findIndex((number, i) => number !== needs[i])
  return differs < 0 || has[differs] > needs[differs]
}

function versionNumbers(text: string): [year: number, release: number, patch: number] | undefined {
  const match = /^(\d+)\.(\d+)(?:\.(\d+))?$/.exec(text.trim())
  if (!match) return undefined
  const [year, release, patch] = match.slice(1).map((part) => Number(part ?? 0))
  return [year < 100 ? 2000 + year : year, release, patch]
}

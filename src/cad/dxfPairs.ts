/** One group of a DXF file: what its value means, and the value without blanks around it. */
export interface DxfPair {
  code: number
  value: string
}

/**
 * The groups of an ASCII DXF, two lines each. Where a code is no number, both lines are dropped, so that a damaged
 * line cannot turn all codes behind it into values.
 */
export function splitDxfPairs(text: string): DxfPair[] {
  const lines = text.split('\n')
  const pairs: DxfPair[] = []
  for (let index = 0; index + 1 < lines.length; index += 2) {
    const code = lines[index].trim()
    if (/^[+-]?\d+$/.test(code)) pairs.push({ code: Number(code), value: lines[index + 1].trim() })
  }
  return pairs
}

import { cutPackedDms, formatDegreesDmsWithHemisphere, formatPackedDms } from '../app/angles.ts'
import { fixedText, readTypedNumber } from '../app/numbers.ts'
import { type Text, tr } from '../app/texts.ts'
import { degrees, radians } from '../geodesy/coordinates.ts'

/** Ways to write an angle; a gon is the 400th part of the circle. */
export const angleFormats = {
  decimalDegrees: { label: 'dd (Decimal)', degreesOf: (value: number) => value },
  packedDms: { label: 'dd.mmssss', degreesOf: (_: number, text: string) => cutPackedDms(text)?.degrees },
  radian: { label: 'Radian', degreesOf: degrees },
  gon: { label: '(x.xxxxxxxx)g', degreesOf: (value: number) => value * 0.9 },
  centesimal: { label: '(xxx.xxxxxx)c', degreesOf: (value: number) => (value / 100) * 0.9 },
}

export type AngleConverterFormat = keyof typeof angleFormats

/** Decimal degrees of a typed number; undefined when it is none, null when nothing was typed. */
export function parseAngleInput(text: string, format: AngleConverterFormat): number | null | undefined {
  const value = readTypedNumber(text)
  return typeof value === 'number' ? angleFormats[format].degreesOf(value, text) : value
}

/** The angle in every notation. */
export function angleNotations(angleDeg: number): [label: Text, value: string][] {
  const dms = formatDegreesDmsWithHemisphere(angleDeg)
  const gon = angleDeg / 0.9
  return [
    [tr('dd (Decimal)', 'dd (اعشاری)'), fixedText(angleDeg, 8)],
    ['dd.mmssss', formatPackedDms(angleDeg)],
    ['dd:mm:ss.ssss', dms.replace(/[°']/g, ':').replace('"', '')],
    ['dd°mm\'ss.ssss"', dms],
    [tr('Radian', 'رادیان'), fixedText(radians(angleDeg), 10)],
    ['(x.xxxxxxxx)g', fixedText(gon, 8)],
    ['(x)g(xx)c(xx.xxxx)cc', formatGonParts(gon)],
    ['(xxx.xxxxxx)c', fixedText(100 * gon, 6)],
  ]
}

/** 50.123456 gon are 50g12c34.5600cc. */
function formatGonParts(gon: number): string {
  // Counted in the last decimal, so that no part ever reads 100.
  const units = Math.round(Math.abs(gon) * 1e8)
  const [whole, centigons] = [Math.floor(units / 1e8), Math.floor(units / 1e6) % 100]
  return `${gon < 0 ? '-' : ''}${whole}g${centigons}c${((units % 1e6) / 1e4).toFixed(4)}cc`
}

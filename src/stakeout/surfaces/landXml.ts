import { ExplainedError } from '../../app/failureReason.ts'
import { tr } from '../../app/texts.ts'
import type { XmlListener } from '../../app/xmlReader.ts'

/** One triangulated surface of a file, in the file's own coordinates and units. */
export interface LandXmlSurface {
  name: string
  /** The first and second number of each point; which of them is the northing, `firstIsNorthing` tells. */
  firstValues: Float64Array
  secondValues: Float64Array
  elevations: Float64Array
  /** Three points for each triangle. */
  faces: Uint32Array
}

export interface LandXmlDocument {
  /** At least one. */
  surfaces: LandXmlSurface[]
  epsgCode?: number
  coordinateSystemName?: string
  linearUnit?: string
}

/** Beyond this, a phone has neither the memory nor the patience. */
const MOST_TRIANGLES = 2 ** 23

/** Takes a document as it is read; `finish` gives what it held, or throws why it is of no use. */
export function landXmlReader(): XmlListener & { finish(): LandXmlDocument } {
  const document: LandXmlDocument = { surfaces: [] }
  let hasRoot = false
  let name: string | undefined
  let points = new Numbers(Float64Array)
  let faces = new Numbers(Uint32Array)
  let pointIndex = new Map<string, number>()
  let part: 'Pnts' | 'Faces' | undefined
  /** The text of the open P or F element; undefined outside, and in hidden triangles. */
  let text: string | undefined
  let pointId: string | undefined

  function finishSurface(): void {
    if (name !== undefined && points.length > 0 && faces.length > 0) {
      const values = points.taken()
      const column = (first: number) =>
        new Float64Array(values.length / 3).map((_, index) => values[3 * index + first])
      document.surfaces.push({
        name,
        firstValues: column(0),
        secondValues: column(1),
        elevations: column(2),
        faces: faces.taken(),
      })
    }
    name = undefined
    points = new Numbers(Float64Array)
    faces = new Numbers(Uint32Array)
    pointIndex = new Map()
  }

  return {
    open(element, attributes) {
      switch (element) {
        case 'LandXML':
          hasRoot = true
          break
        case 'CoordinateSystem':
          document.epsgCode = wholeNumber(attributes.epsgCode)
          document.coordinateSystemName = attributes.horizontalCoordinateSystemName ?? attributes.name
          break
        case 'Metric':
        case 'Imperial':
          document.linearUnit = attributes.linearUnit
          break
        case 'Surface':
          finishSurface()
          name = attributes.name ?? `Surface ${document.surfaces.length + 1}`
          break
        case 'Pnts':
        case 'Faces':
          part = element
          break
        case 'P':
          if (part !== 'Pnts' || name === undefined) break
          pointId = attributes.id
          text = ''
          break
        case 'F':
          // Triangles with i="1" are hidden: they only close the hull.
          if (part === 'Faces' && name !== undefined && attributes.i !== '1') text = ''
      }
    },
    text(piece) {
      if (text !== undefined) text += piece
    },
    close(element) {
      if (element === 'Surface') finishSurface()
      if (element === part) part = undefined
      if (text === undefined || (element !== 'P' && element !== 'F')) return
      const [first, second, third] = text.trim().split(/\s+/, 3)
      text = undefined
      if (third === undefined) return
      if (element === 'P') {
        const [a, b, c] = [Number(first), Number(second), Number(third)]
        if (!Number.isFinite(a + b + c)) return
        if (pointId !== undefined) pointIndex.set(pointId, points.length / 3)
        points.add(a, b, c)
        return
      }
      const [a, b, c] = [pointIndex.get(first), pointIndex.get(second), pointIndex.get(third)]
      if (a === undefined || b === undefined || c === undefined) return
      if (faces.length / 3 >= MOST_TRIANGLES) throw new ExplainedError(tooLarge)
      faces.add(a, b, c)
    },
    finish() {
      finishSurface()
      if (!hasRoot) throw new ExplainedError(noLandXml)
      if (document.surfaces.length === 0) throw new ExplainedError(noSurface)
      return document
    },
  }
}

const noLandXml = tr(
  'Not a LandXML file (no <LandXML> root element).',
  'فایل LandXML نیست (عنصر ریشه <LandXML> ندارد).',
)
const noSurface = tr(
  'This LandXML file contains no triangulated surface.',
  'این فایل LandXML سطح مثلث‌بندی‌شده‌ای ندارد.',
)
const tooLarge = tr('The surface has more than 8 million triangles.', 'این سطح بیش از ۸ میلیون مثلث دارد.')

/** Whether the first number of a point is its northing, as the format wants it; some programs write the easting first. */
export function firstIsNorthing(
  { firstValues, secondValues, faces }: LandXmlSurface,
  unitM: number,
): boolean {
  // The range of UTM eastings. Only what a triangle uses counts: an unused point often lies at 0, 0.
  const isEasting = (values: Float64Array) =>
    faces.every((point) => values[point] * unitM >= 100_000 && values[point] * unitM <= 900_000)
  return !(isEasting(firstValues) && !isEasting(secondValues))
}

/** In metres. "foot" is the international one; the other would shift a northing by 8 m. */
const unitLengths = new Map([
  ['foot', 0.3048],
  ['IFoot', 0.3048],
  ['internationalFoot', 0.3048],
  ['USSurveyFoot', 1200 / 3937],
  ['inch', 0.0254],
  ['mile', 1609.344],
  ['millimeter', 0.001],
  ['centimeter', 0.01],
  ['kilometer', 1000],
])

/** Metres in a unit of the file. */
export function linearUnitFactor(unit = ''): number {
  return unitLengths.get(unit) ?? 1
}

function wholeNumber(text = ''): number | undefined {
  return /^\s*\d+\s*$/.test(text) ? Number(text) : undefined
}

/** A list of numbers that grows without an object for each. */
class Numbers<A extends Float64Array | Uint32Array> {
  length = 0
  #array: A
  #create: new (
    length: number,
  ) => A

  constructor(create: new (length: number) => A) {
    this.#create = create
    this.#array = new create(3072)
  }

  add(a: number, b: number, c: number): void {
    if (this.length + 3 > this.#array.length) {
      const larger = new this.#create(2 * this.#array.length)
      larger.set(this.#array)
      this.#array = larger
    }
    this.#array[this.length++] = a
    this.#array[this.length++] = b
    this.#array[this.length++] = c
  }

  taken(): A {
    return this.#array.slice(0, this.length) as A
  }
}

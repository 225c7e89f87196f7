/*
 * Streams KML through an XML listener that gathers a placemark's fields and positions while it is
 * open and turns them into points when it closes. One content record collects the results, with
 * waypoints and track points kept apart, so row numbers and default names can be given after the
 * last document is read. Links to other documents are collected on the way: in an archive those
 * that name an entry are followed, the rest are counted in a note of the log. Errors of unpacking
 * and parsing are rethrown with an explanation in both languages.
 */
import { unzipSync } from 'fflate'
import { ExplainedError } from '../../app/failureReason.ts'
import { errorText } from '../../app/log.ts'
import { tr } from '../../app/texts.ts'
import { readXmlStream, type XmlListener } from '../../app/xmlReader.ts'
import { keyedRecordReader } from './attributeNames.ts'
import { type ImportLog, readHeight, skipRow, tellAbout } from './importLog.ts'
import { dropFlatHeights, type FilePoint } from './placePoints.ts'

/** What a KML document holds besides points. */
interface KmlContent {
  /** Before the track points, as they are numbered. */
  waypoints: FilePoint[]
  trackPoints: FilePoint[]
  /** Other documents that it shows. */
  links: string[]
}

/** The points of one document. */
export async function readKmlPoints(
  stream: ReadableStream<Uint8Array>,
  log: ImportLog,
  onBytes?: (count: number) => void,
): Promise<FilePoint[]> {
  const content: KmlContent = { waypoints: [], trackPoints: [], links: [] }
  await readDocument(stream, content, log, onBytes)
  tellLinks(content.links, log)
  return numberedPoints(content)
}

/** A map of the world takes less; a few hundred bytes can unpack to more than any device holds. */
const MOST_UNPACKED_BYTES = 300e6

/** The points of the archive's main document and of those that it links to within the archive. */
export async function readKmzPoints(archive: Uint8Array, log: ImportLog): Promise<FilePoint[]> {
  let documents: Record<string, Uint8Array>
  let unpackedBytes = 0
  try {
    documents = unzipSync(archive, {
      filter({ name, originalSize }) {
        // Leaves out the extra entries that macOS adds, such as "__MACOSX/._doc.kml" or
        // "files/._a.kml", which end in .kml but are no documents.
        const isKml = /\.kml$/i.test(name) && !/(^|\/)(__MACOSX\/|\._)/.test(name)
        // The stated sizes add up over the .kml entries: two of 200 MB each fail at the second
        // one, before that one is unpacked.
        if (isKml) unpackedBytes += originalSize
        if (unpackedBytes > MOST_UNPACKED_BYTES) throw new Error('its documents are too large')
        return isKml
      },
    })
  } catch (error) {
    const reason = errorText(error)
    throw new ExplainedError(
      tr(`Could not open KMZ archive: ${reason}`, `باز کردن آرشیو KMZ ممکن نشد: \u2068${reason}\u2069`),
    )
  }
  const names = Object.keys(documents)
  if (names.length === 0) {
    throw new ExplainedError(
      tr('No .kml entry found inside the KMZ', 'هیچ فایل \u2066.kml\u2069 در KMZ پیدا نشد'),
    )
  }
  // A doc.kml in any folder and in any case wins; without one, the first .kml entry of the archive
  // is the main document.
  const main = names.find((name) => /(^|\/)doc\.kml$/i.test(name)) ?? names[0]
  const content: KmlContent = { waypoints: [], trackPoints: [], links: [] }
  const outside: string[] = []
  const wanted = [main]
  // The list grows while the loop runs over it, and the loop also reaches the names added on the
  // way. A name is added once, so documents that link to each other don't go round for ever.
  for (const name of wanted) {
    // Emptied for each document, because a link is relative to the document that holds it. The
    // points stay and add up.
    content.links = []
    await readDocument(new Blob([documents[name].slice()]).stream(), content, log)
    for (const link of content.links) {
      const target = entryOfLink(link, name)
      // Also true of the empty name that stands for a link out of the archive, as the names kept
      // here end in .kml.
      if (!(target in documents)) outside.push(link)
      else if (!wanted.includes(target)) wanted.push(target)
    }
  }
  tellLinks(outside, log)
  return numberedPoints(content)
}

/** The name of the archive's entry at which a link of one of its documents points. */
function entryOfLink(link: string, from: string): string {
  // From "files/a.kml", the link "../b.kml" gives "b.kml". Surplus ".." stop at the root, escaped
  // letters are decoded, and a web address or a malformed link gives an empty name.
  try {
    const base = 'archive://entries/'
    const { href } = new URL(link, base + from)
    return href.startsWith(base) ? decodeURIComponent(href.slice(base.length)) : ''
  } catch {
    return ''
  }
}

function tellLinks(links: readonly string[], log: ImportLog): void {
  if (links.length === 0) return
  log.notes.push(
    tr(
      `The file links to other files, which were not read: ${links.length}.`,
      `فایل به فایل‌های دیگری پیوند دارد که خوانده نشدند: ${links.length}.`,
    ),
  )
}

/**
 * Numbers run through waypoints first and then track points, over all documents read: a nameless
 * fifth point becomes "KML5". Flat heights are judged here too, so one real height anywhere keeps
 * the zeros of the others.
 */
function numberedPoints({ waypoints, trackPoints }: KmlContent): FilePoint[] {
  const points = [...waypoints, ...trackPoints].map((point, index) => ({
    ...point,
    name: point.name || `KML${index + 1}`,
    row: index + 1,
  }))
  return dropFlatHeights(points)
}

async function readDocument(
  stream: ReadableStream<Uint8Array>,
  content: KmlContent,
  log: ImportLog,
  onBytes?: (count: number) => void,
): Promise<void> {
  try {
    await readXmlStream(stream, kmlListener(content, log), onBytes)
  } catch (error) {
    // An explained reason keeps its two languages; any other error has one text, which then serves
    // for both.
    const { en, fa } = error instanceof ExplainedError ? error.reason : tr(errorText(error), errorText(error))
    throw new ExplainedError(tr(`Could not parse KML: ${en}`, `خواندن KML ممکن نشد: \u2068${fa}\u2069`))
  }
}

/**
 * Longitude, latitude and height in this order. The height is NaN or absent where it is unknown,
 * and the latitude is absent where the file gives a single number.
 */
interface KmlPosition {
  place: readonly number[]
  isTrack: boolean
}

/** Their coordinates are points; of other geometries the report gets the name. */
const pointGeometries = ['Point', 'LineString', 'Track']
const otherGeometries = ['Polygon', 'Model']

function kmlListener(content: KmlContent, log: ImportLog): XmlListener {
  // Names of the elements that are open now, outermost first. Closing pops the element before its
  // parent is looked up.
  const path: string[] = []
  const attributesOf = keyedRecordReader()
  // Cleared at every opening and closing tag, so on closing it holds what came since the last tag:
  // the whole content of an element without children.
  let text = ''
  let placemark = 0
  /** Of the placemark that is being read. */
  let fields: Record<string, string> = {}
  let fieldName = ''
  let positions: KmlPosition[] = []
  let leftOut = ''
  // Belongs to one geometry and is cleared when the next opens. It acts on the coordinates that
  // close after it.
  let altitudeMode = ''

  function addPosition(numbers: readonly string[], isTrack: boolean): void {
    // Number('') would be 0 and put a point with a missing coordinate on the equator or the prime
    // meridian.
    const [x, y, z] = numbers.map((number) => (number === '' ? Number.NaN : Number(number)))
    // A height above the ground says nothing of the point's own, and 0 is what marks on a map have that lie on it.
    const isKnown = !altitudeMode.startsWith('relative') && (z !== 0 || altitudeMode === 'absolute')
    positions.push({ place: [x, y, isKnown ? z : Number.NaN], isTrack })
  }

  function finishPlacemark(): void {
    const place = tr(`Placemark ${placemark}`, `نشان ${placemark}`)
    if (positions.length === 0) {
      const what = leftOut && ` (${leftOut})`
      skipRow(
        log,
        tr(`${place.en}: no points${what} — skipped.`, `${place.fa}: نقطه‌ای ندارد${what} — رد شد.`),
      )
      return
    }
    if (leftOut) tellAbout(log, tr(`${place.en}: ${leftOut} left out.`, `${place.fa}: ${leftOut} وارد نشد.`))
    const { height, name, ...attributes } = attributesOf(fields)
    // NaN, 0 and a missing height are all falsy here, so a single real height among the positions
    // is enough to leave the height attribute unread.
    const hasHeights = positions.some(({ place: [, , z] }) => z)
    const attributeHeightM = hasHeights ? undefined : readHeight(log, place, height)
    for (const [index, { place, isTrack }] of positions.entries()) {
      const [x, y = Number.NaN, z] = place
      const points = isTrack ? content.trackPoints : content.waypoints
      // A placemark "road" with two corners gives "road-1" and "road-2", while an empty name stays
      // empty for the later numbering, which also replaces row 0. A height from the attributes
      // goes to all positions, even in place of an absolute 0.
      points.push({
        ...attributes,
        name: name && positions.length > 1 ? `${name}-${index + 1}` : name,
        x,
        y,
        heightM: attributeHeightM ?? (Number.isFinite(z) ? z : undefined),
        row: 0,
      })
    }
  }

  return {
    open(name, attributes) {
      path.push(name)
      text = ''
      if (name === 'Placemark') {
        placemark++
        fields = {}
        positions = []
        leftOut = ''
      } else if (name === 'Data' || name === 'SimpleData') fieldName = attributes.name ?? ''
      else if (pointGeometries.includes(name)) altitudeMode = ''
      else if (otherGeometries.includes(name)) leftOut = name
    },
    text(piece) {
      text += piece
    },
    close(name) {
      path.pop()
      const parent = path.at(-1) ?? ''
      // Must be taken before the text is cleared for the parent. The branches below run from the
      // particular to the general: after the fields and links, whatever doesn't lie directly in a
      // point geometry is dropped, such as the coordinates of a polygon's ring.
      const value = text.trim()
      text = ''
      if (name === 'Placemark') finishPlacemark()
      else if (parent === 'Placemark' && (name === 'name' || name === 'description')) fields[name] = value
      else if (name === 'SimpleData' || (name === 'value' && parent === 'Data')) fields[fieldName] ??= value
      else if (name === 'href' && path.includes('NetworkLink')) content.links.push(value)
      else if (!pointGeometries.includes(parent)) return
      else if (name === 'altitudeMode') altitudeMode = value
      else if (name === 'coord') addPosition(value.split(/\s+/), true)
      else if (name === 'coordinates') {
        // Blanks part the tuples, so those around commas have to go first: "51.4, 35.7" would
        // otherwise become two positions.
        const tuples = value.replace(/\s*,\s*/g, ',').split(/\s+/)
        for (const tuple of tuples) if (tuple !== '') addPosition(tuple.split(','), parent === 'LineString')
      }
    },
  }
}

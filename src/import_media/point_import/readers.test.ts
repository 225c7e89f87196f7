/*
 * Runs the point import from file to stored rows, mostly through runImportJob, and compares names,
 * places, heights and the log's texts. The same spot near 51.4° east and 35.7° north comes back in
 * many formats, so one expected place serves most tests. Small builders write DXF, KML and GeoJSON
 * as text; shapefiles and one archive come from the samples folder or from the project's own
 * export code. Delimited text takes two jobs, a preview and then the import with what the preview
 * found. Some helpers are also tested directly.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { zipSync } from 'fflate'
import { describe, expect, test } from 'vitest'
import { siteCalibration } from '../../../test/calibration.ts'
import { dbfPieces, readDbfTable } from '../../project/export/dbfTable.ts'
import { pointShapes } from '../../project/export/shapefile.ts'
import type { PointTableRow } from '../../project/pointRows.ts'
import { cleanDxfText } from './dxfPoints.ts'
import { type ImportJob, type ReadPoints, runImportJob, type TablePreview, unpackBlock } from './importJob.ts'
import type { ImportTarget } from './importTarget.ts'
import { detectImportDelimiter, parsePointTable } from './pointTable.ts'
import { autoMapImportColumns } from './tableColumns.ts'

const zone39 = { zone: { zone: 39, south: false } }
/** An empty project in zone 39 north. */
const emptyProject: ImportTarget = { utm: zone39, isSiteApplied: false, places: [], names: new Set() }
/**
 * The heights differ by v0: the elevation 107 on this site is the altitude 100.
 */
const site = siteCalibration({ tx: -535_187, ty: -3_950_234, has_v: true, v0: 7 })
/** Its grid has 1000, 1000 where UTM has 536187, 3951234. */
const calibrated: ImportTarget = {
  ...emptyProject,
  site: { ...zone39, calibration: site },
  isSiteApplied: true,
}

/** 536187.123, 3951234.456 in UTM 39N. */
const place = { latDeg: expect.closeTo(35.70438045, 7), lonDeg: expect.closeTo(51.40002115, 7) }

const sample = (name: string) => new File([readFileSync(join(import.meta.dirname, 'samples', name))], name)
const textFile = (text: string | Uint8Array<ArrayBuffer>) => new File([text], 'points')

interface Outcome extends Pick<ReadPoints, 'log'> {
  points: PointTableRow[]
}

/**
 * For the formats that are read in one job. A string becomes a single file; formats of several
 * files, such as shapefiles, pass a list.
 */
async function read(
  kind: Exclude<ImportJob['kind'], 'preview' | 'table'>,
  files: File[] | string,
  target = emptyProject,
): Promise<Outcome> {
  const given = typeof files === 'string' ? [textFile(files)] : files
  return outcome(await runImportJob({ kind, files: given, target, timeMs: 0 }))
}

/**
 * The cast holds for import jobs only; a preview has no blocks to unpack.
 */
function outcome(result: TablePreview | ReadPoints): Outcome {
  const { blocks, log } = result as ReadPoints
  return { points: blocks.flatMap(unpackBlock), log }
}

/**
 * Goes the way of a user who accepts the preview unchanged: its delimiter and reading go into the
 * second job. Both are returned too, so that tests can check what was detected.
 */
async function readTable(text: string | Uint8Array<ArrayBuffer>, target = emptyProject) {
  const files = [textFile(text)]
  const preview = (await runImportJob({ kind: 'preview', files, target })) as TablePreview
  const { reading, table } = preview
  const job: ImportJob = { kind: 'table', files, target, delimiter: table.delimiter, reading, timeMs: 0 }
  return { ...outcome(await runImportJob(job)), reading, table }
}

/**
 * Leaves out log.notes. An empty list therefore means no warnings and no messages, though there
 * may be notes.
 */
const english = (log: ReadPoints['log']) =>
  [...log.warnings, ...log.messages].map((text) => (typeof text === 'string' ? text : text.en))

describe('delimited text', () => {
  // Every text holds the same point in another layout, so that delimiter, header, number format
  // and column order have to be found from the text alone.
  test.each([
    ['a header and a decimal comma', 'Name;X;Y;Z\nBM1;536187,123;3951234,456;1200,5'],
    ['no header', 'BM1 536187.123 3951234.456 1200.5'],
    ['tabs and a decimal comma', 'BM1\t536187,123\t3951234,456\t1200,5'],
    ['tabs and thousands', 'E\tN\tZ\tName\n536,187.123\t3,951,234.456\t1,200.5\tBM1'],
    ['levels that are heights', 'Name,E,N,Level\nBM1,536187.123,3951234.456,1200.5'],
    ['three columns would do, a comma ends the lines', 'BM1,536187.123,3951234.456,1200.5,'],
    ['a spreadsheet with thousands', '"Name","E","N","H"\n"BM1","536,187.123","3,951,234.456","1,200.500"'],
    ['dates, without names', 'BM1;05.03.2024;536187,123;3951234,456;1200,5'],
    ['northing first, without names', 'BM1\t3951234.456\t536187.123\t1200.5'],
    [
      'northing first, by name',
      'Point Name,Northing (m),Easting (m),Elev\nBM1,3951234.456,536187.123,1200.5',
    ],
    ['comments first', '# made by, for, with\n\n  # more\nP,E,N,Z\nBM1,536187.123,3951234.456,1200.5'],
    ['a title first', 'Site 7, 2024,,\nName,E,N,Z\nBM1,536187.123,3951234.456,1200.5'],
    ['names of two words between blanks', 'Point Name Easting Northing Z\nBM1 536187.123 3951234.456 1200.5'],
    ['a number named N', 'N,Name,X,Y,Z\n7,BM1,536187.123,3951234.456,1200.5'],
    ['degrees', 'name,lat,lon,h\nBM1,35.704380450,51.400021150,1200.5'],
    ['degrees without names', 'BM1,51.400021150,35.704380450,1200.5'],
    ['Persian names and digits', 'نام,شرقی,شمالی,ارتفاع\nBM1,۵۳۶۱۸۷٫۱۲۳,۳۹۵۱۲۳۴٫۴۵۶,۱۲۰۰٫۵'],
    ['numbers last', 'id,name,code,east,north,ele\n7,BM1,,536187.123,3951234.456,1200.5'],
  ])('%s', async (_name, text) => {
    const { points, log } = await readTable(text)
    // A right point is not enough: the guess must also cause no complaint, for instance about a
    // title or a comment taken for a row.
    expect(english(log)).toEqual([])
    expect(points).toEqual([
      expect.objectContaining({ ...place, name: 'BM1', type: 'Import', stat: 'Imported' }),
    ])
    // Compared as a number, because the count of decimals depends on the way through the import:
    // degrees are stored with six of them, grid coordinates with four.
    expect(Number(points[0].altitude)).toBe(1200.5)
  })

  test('delimiters and columns of single lines', () => {
    // Just the third line holds a point, which settles the blank. The others go by the number of
    // cells: "a,b;c;d" has two by comma and three by semicolon, and "P1" has one by each, where
    // the first in the list, comma, wins.
    const delimiters = {
      'Name;X;Y;Z': 'semicolon',
      'a,b;c;d': 'semicolon',
      'p1 100 200 5': 'space',
      P1: 'comma',
    }
    for (const [line, delimiter] of Object.entries(delimiters)) {
      // The blank line in front must not count as the first line, as it would tie all delimiters.
      expect(detectImportDelimiter(`\n${line}\n`)).toBe(delimiter)
    }
    // Positions of name, x, y and height, counted from 0, with -1 for a column that isn't there.
    // In the last header, Name wins over Id, and the ellipsoid height over the geoid height.
    const columns = {
      'E,N,H,Name': [3, 0, 1, 2],
      'pt_id,x,y,elev': [0, 1, 2, 3],
      'code,name,x,y': [1, 2, 3, -1],
      'Id,Name,E,N,Geoid_Height,Ellipsoid_Height': [1, 2, 3, 5],
    }
    for (const [header, expected] of Object.entries(columns)) {
      expect(Object.values(autoMapImportColumns(parsePointTable(header, 'comma')))).toEqual(expected)
    }
  })

  test('not every number behind the coordinates is a height', async () => {
    const { points } = await readTable('P,E,N,Code,Layer\nA,536187,3951234,101,0')
    expect(points).toEqual([expect.objectContaining({ altitude: '', local_z: '', code: '101', layer: '0' })])
    const pole = await readTable('P,E,N,Rod_Height\nA,536187,3951234,2.000')
    // The third number of the first row could be a height, but the column also holds BM and TREE,
    // so it must be taken for something else.
    const unnamed = await readTable('A 536187 3951234 101\nB 536187 3951234 BM\nC 536187 3951234 TREE')
    expect([...pole.points, ...unnamed.points].map(({ altitude }) => altitude)).toEqual(['', '', '', ''])
    // The header's width comes from the longest row, not from the first; otherwise the height of B
    // would have no column.
    const late = await readTable('A,536187,3951234\nB,536187,3951234,1200')
    expect(late.points.map(({ local_z }) => local_z)).toEqual(['', '1200'])
    // With both grid and geographic columns present, neither latitude nor longitude may end up as
    // the height.
    const both = await readTable('P,E,N,Lat,Lon\nA,536187.123,3951234.456,35.70438045,51.40002115')
    expect(both.points).toEqual([expect.objectContaining({ ...place, altitude: '' })])
  })

  test('a spreadsheet\'s "Unicode text", and Persian in the old code page', async () => {
    const text = '\ufeffنام\tE\tN\nمیخ\t536187.123\t3951234.456'
    // Writes the letters as UTF-16 in the machine's byte order. The byte order mark at the front
    // of the text tells the reader which one that is.
    const utf16 = new Uint8Array(new Uint16Array([...text].map((letter) => letter.charCodeAt(0))).buffer)
    expect((await readTable(utf16)).points).toEqual([expect.objectContaining({ ...place, name: 'میخ' })])
    // The first three bytes are no valid UTF-8, since 0xe3 needs a continuation byte after it and
    // 0xed is none. The reader has to fall back to the code page to get the expected name.
    const old = Uint8Array.from([0xe3, 0xed, 0xce, ...new TextEncoder().encode(',536187.123,3951234.456')])
    expect((await readTable(old)).points).toEqual([expect.objectContaining({ ...place, name: 'میخ' })])
  })

  test('rows without a place are left out and told, unknown heights stay empty', async () => {
    const { points, log } = await readTable(
      'P,E,N,Z,C\nA,536187.123,3951234.456,,x\nB,,3951234.456,1\nC,536187\nD,5.36E+05,3951234,1\nE,536187.123,3951234.456,high,y',
    )
    // A has an empty height and E an unreadable one: both keep their place and get no height, but
    // E alone causes a message.
    expect(points.map(({ name, altitude, code, local_z }) => [name, altitude, code, local_z])).toEqual([
      ['A', '', 'x', ''],
      ['E', '', 'y', ''],
    ])
    expect(log.skippedCount).toBe(3)
    expect(english(log)).toEqual([
      'Line 3: invalid coordinates "", "3951234.456" — skipped.',
      'Line 4: expected 5 columns, found 2 — skipped.',
      'Line 5: invalid coordinates "5.36E+05", "3951234" — skipped.',
      'Line 6: the height "high" is no number and was left out.',
    ])
    // The remark "1 of 2" has no numbers in the coordinate columns and isn't counted; "#7" has
    // both and is.
    const commented = await readTable('# 1 of 2\nP,E,N\n#7,536187,3951234\nA,536187,3951234')
    expect(english(commented.log)).toEqual([expect.stringMatching(/^Lines that begin with "#".*: 1\.$/)])
    // The counters go on to 60 while the list of messages stops at 50, so a file full of bad rows
    // doesn't flood the report.
    const many = await readTable(`P,E,N\nA,536187,3951234\n${'B,x,y\n'.repeat(60)}`)
    expect(many.log).toMatchObject({ skippedCount: 60, messageCount: 60 })
    expect(many.log.messages).toHaveLength(50)
  })

  test('on a calibrated site the coordinates themselves tell their grid', async () => {
    // The offsets of the calibration lead back to the common place: 1000.123 + 535187 =
    // 536187.123. The height goes from 107 to 107 - 7 = 100.
    const local = await readTable('P,E,N,Z\nA,1000.123,1000.456,107', calibrated)
    expect(local.reading.system).toBe('local')
    expect(local.points).toEqual([
      expect.objectContaining({ ...place, altitude: '100.0000', local_e: '1000.123', local_z: '107' }),
    ])
    // The same project, but coordinates that fit plain UTM. As that grid isn't the one in force,
    // the height stays 107 and the row gets no local coordinates.
    const plain = await readTable('P,E,N,Z\nA,536187.123,3951234.456,107', calibrated)
    expect(plain.reading.system).toBe('utm')
    expect(plain.points[0]).toMatchObject({ ...place, altitude: '107.0000' })
    expect(plain.points[0].local_e).toBeUndefined()
  })

  test('points far from the others and equal names are told', async () => {
    // The project already has a point B, so the imported B counts as an equal name although the
    // file itself holds it once.
    const project = { ...emptyProject, places: [{ latDeg: 32.6, lonDeg: 51.7 }], names: new Set(['B']) }
    const { log } = await readTable('P,E,N\nA,536187,3951234\nB,536188,3951234', project)
    expect(english(log)).toEqual([expect.stringMatching(/^Up to 345 km from .* 2 of 2 points\./)])
    expect(log.notes).toContainEqual(
      expect.objectContaining({ en: expect.stringMatching(/name .* too: 1\.$/) }),
    )
    // Without other points in the project its zone is the measure: zone 39 runs from 48° to 54°
    // east, and 44.1° lies outside.
    const outside = await readTable('name,lat,lon\nA,35.7,44.1')
    expect(english(outside.log)).toEqual([
      expect.stringMatching(/^Outside the project's zone UTM 39N: 1 of 1/),
    ])
  })
})

describe('DXF', () => {
  // Writes group codes and values on alternate lines, as DXF wants them. An entity is a flat list
  // of such pairs, which lets a test append further pairs to a label.
  const dxf = (...entities: (string | number)[][]) =>
    ['0\nSECTION\n2\nENTITIES', ...entities.map((pairs) => pairs.join('\n')), '0\nENDSEC\n0\nEOF\n'].join(
      '\n',
    )
  const point = (x: number, y: number, z = 0) => [0, 'POINT', 8, 'L', 10, x, 20, y, 30, z]
  const label = (x: number, y: number, text: string, layer = 'T') => [
    0,
    'TEXT',
    8,
    layer,
    10,
    x,
    20,
    y,
    30,
    0,
    1,
    text,
  ]

  // P17 is about 0.036 from the first point and wins over "far" at 0.04. The text "1200.0" is
  // nearer still, but repeats the height and is no name. "alone" is 0.06 from the second point,
  // too far to name it. Texts that name nothing become points themselves.
  test('a point has the name that stands nearest to it', async () => {
    const { points } = await read(
      'dxf',
      dxf(
        point(536187.123, 3951234.456, 1200),
        point(536190, 3951234, 0),
        label(536187.123, 3951234.456, '1200.0', 'Height'),
        label(536187.163, 3951234.456, 'far'),
        label(536187.153, 3951234.476, 'P17'),
        label(536190.06, 3951234, 'alone'),
        [...label(0, 0, 'aligned'), 72, 1, 11, 536195, 21, 3951234],
        [...label(10, 10, 'title'), 67, 1],
      ),
    )
    expect(points.map(({ name, layer }) => [name, layer])).toEqual([
      ['P17', 'L'],
      ['DXF2', 'L'],
      ['far', 'T'],
      ['alone', 'T'],
      ['aligned', 'T'],
    ])
    expect(points[0]).toMatchObject({ ...place, altitude: '1200.0000', local_e: '536187.123' })
    // The texts lie flat, as drawings have them.
    expect(points[2].altitude).toBe('')
  })

  test('degrees only where all of them may be degrees; a flat drawing has no heights', async () => {
    // Point and label are about 0.00000005° apart, a few millimetres on the ground, so nearness
    // has to work in degrees too.
    const degrees = await read(
      'dxf',
      dxf(point(51.40002115, 35.70438045), label(51.4000212, 35.7043804, 'BM')),
    )
    expect(degrees.points).toEqual([expect.objectContaining({ ...place, name: 'BM', altitude: '' })])
    // 0, 0 alone could be degrees. The second point can't, and it decides for the whole file.
    const grid = await read('dxf', dxf(point(0, 0), point(536187.123, 3951234.456)))
    expect(grid.points[1]).toMatchObject(place)
    const local = await read('dxf', dxf(point(100, 60), point(1000.123, 1000.456)), calibrated)
    expect(local.points[1]).toMatchObject(place)
  })

  test('formatting codes go, Persian letters stay', () => {
    // Formatting goes together with its arguments, and the text ends at the first paragraph break.
    // Escaped code points become letters and "\\~" a blank.
    const cleaned = {
      '{\\fArial|b0|i0|c163|p34;P17}\\Psecond line': 'P17',
      '\\U+0645\\U+06cc\\U+062e\\~1': 'میخ 1',
      '\\pxqc;\\H2.5x;%%uA-1%%u': 'A-1',
      '\\A1;\\LP\\l 5': 'P 5',
    }
    for (const [text, name] of Object.entries(cleaned)) expect(cleanDxfText(text)).toBe(name)
  })
})

describe('shapefiles', () => {
  const endings = ['shp', 'shx', 'dbf', 'prj', 'cpg']
  // In the order of the endings; later tests take the files apart by position.
  const set = endings.map((ending) => sample(`cp1256.${ending}`))

  test('in another zone than the project, with Persian in a code page', async () => {
    // The project is in zone 40, yet the points must land at the common place: the system declared
    // by the file goes before the project's zone.
    const { points } = await read('shp', set, { ...emptyProject, utm: { zone: { zone: 40, south: false } } })
    const { name, code, description, altitude } = points[0]
    expect([name, code, description, Number(altitude)]).toEqual(['بنچمارک', 'اپ', 'برج', 1200.25])
    expect(points[0]).toMatchObject(place)
  })

  test('half a file, an unknown datum and wrong kinds are refused', async () => {
    const [shp, shx, dbf, prj] = set
    // Cuts the file shortly after its header of 100 bytes, so the header can be read and the loss
    // shows in the records.
    const half = new File([shp.slice(0, 130)], 'a.shp')
    await expect(read('shp', [half, shx, dbf])).rejects.toThrow('The .shp cannot be read: it is incomplete')
    await expect(read('shp', [shp, shx, new File([dbf.slice(0, 400)], 'a.dbf')])).rejects.toThrow(
      'incomplete',
    )
    // The table goes in under the name of the geometry file, so the ending is right and the
    // content must give it away.
    await expect(
      read(
        'shp',
        [dbf, shx, dbf].map((file, i) => new File([file], `a.${endings[i]}`)),
      ),
    ).rejects.toThrow('wrong magic number')
    // Changes the datum's name and its ellipsoid together, as a real file on that datum would have
    // them. It must be refused rather than read with an unknown shift.
    const european = (await prj.text())
      .replaceAll('WGS_1984', 'European_1950')
      .replace('6378137.0,298.257223563', '6378388.0,297.0')
    await expect(read('shp', [shp, shx, dbf, new File([european], 'a.prj')])).rejects.toThrow(
      /datum European_1950, whose shift/,
    )
  })

  // The first position is NaN and is written as a record without geometry. The second still gets
  // the name from the second row of the table, so leaving out a record must not shift the others.
  test('places without geometry are counted', async () => {
    const { shp, shx } = pointShapes([
      { latDeg: Number.NaN, lonDeg: Number.NaN },
      { latDeg: 35.70438045, lonDeg: 51.40002115 },
    ])
    const files = [new File([shp.slice()], 'a.shp'), new File([shx.slice()], 'a.shx'), set[2]]
    const { points, log } = await read('shp', files)
    expect(points).toEqual([expect.objectContaining({ ...place, name: 'BM2' })])
    expect(english(log)).toEqual(['Record 1: no geometry — skipped.'])
  })

  test('a remark that was cut within a letter spoils no other text', () => {
    const fields = [
      { name: 'NAME', type: 'C', length: 20 },
      { name: 'REMARK', type: 'C', length: 5 },
    ] as const
    const [head, rows, end] = dbfPieces(fields, [0], () => ['میخ', ''])
    // Offset 21 is the deletion flag of one byte plus the 20 bytes of NAME. The four letters take
    // two bytes each, so five bytes hold two letters and half of a third, and the half has to
    // vanish.
    rows.set(new TextEncoder().encode('گوشه').subarray(0, 5), 21)
    const table = readDbfTable(Uint8Array.from([...head, ...rows, ...end]), 'UTF-8')
    expect(table.rows[0].cells).toEqual(['میخ', 'گو'])
  })

  test('long parcel numbers keep all their digits', async () => {
    // All three lie beyond 2^53, up to which a number holds every integer. Read as numbers, the
    // first two would become equal.
    const names = ['123456789012345678', '123456789012345679', '-12345678901234567']
    const { shp, shx } = pointShapes(names.map(() => ({ latDeg: 35.7, lonDeg: 51.4 })))
    const dbf = dbfPieces([{ name: 'ID', type: 'N', length: 18 }], names, (index) => [names[index]])
    const bytes = [[shp.slice()], [shx.slice()], [...dbf].map((piece) => piece.slice())]
    const { points } = await read(
      'shp',
      bytes.map((parts, index) => new File(parts, `a.${endings[index]}`)),
    )
    expect(points.map(({ name }) => name)).toEqual(names)
  })
})

describe('KML and KMZ', () => {
  const kml = (content: string) => `<kml xmlns:gx="g"><Document>${content}</Document></kml>`
  const mark = (name: string, geometry: string) => `<Placemark><name>${name}</name>${geometry}</Placemark>`
  const pointAt = (coordinates: string) => `<Point><coordinates>${coordinates}</coordinates></Point>`

  // The mark inside the MultiGeometry comes third in the document but first in the result, as
  // waypoints go before track points. "lost" takes row 2 before it is dropped for its latitude of
  // 95, so the nameless track point is the fifth, "KML5".
  test('points first, then the corners of lines and tracks; the rest is named', async () => {
    const { points, log } = await read(
      'kml',
      kml(
        mark('road', '<LineString><coordinates>51.1,35.1,5 51.2,35.2,6</coordinates></LineString>') +
          mark('', '<gx:Track><when>x</when><gx:coord>51.3 35.3 7</gx:coord></gx:Track>') +
          mark('میخ &amp; 1', `<MultiGeometry>${pointAt(' 51.40002115, 35.70438045 ')}</MultiGeometry>`) +
          mark(
            'lot',
            '<Polygon><outerBoundaryIs><LinearRing><coordinates>51,35</coordinates></LinearRing></outerBoundaryIs></Polygon>',
          ) +
          mark('lost', pointAt('51.4,95')),
      ),
    )
    expect(points.map(({ name, altitude }) => [name, altitude])).toEqual([
      ['میخ & 1', ''],
      ['road-1', '5.000000'],
      ['road-2', '6.000000'],
      ['KML5', '7.000000'],
    ])
    expect(points[0]).toMatchObject(place)
    expect(english(log)).toEqual([
      'Placemark 4: no points (Polygon) — skipped.',
      'Point 2 ("lost"): 51.4, 95 is no place on earth — skipped.',
    ])
  })

  test('marks that lie on the map have no height, also beside points that have one', async () => {
    // The mode is put in front of the coordinates, since it acts on what follows it. With it, the
    // 0 is a measured height; without it, the same 0 means none.
    const surveyed = pointAt('51.4,35.7,0').replace('<coo', '<altitudeMode>absolute</altitudeMode><coo')
    const { points } = await read(
      'kml',
      kml(mark('pin', pointAt('51.4,35.7,0')) + mark('BM', pointAt('51.4,35.7,12')) + mark('zero', surveyed)),
    )
    expect(points.map(({ altitude }) => altitude)).toEqual(['', '12.000000', '0.000000'])
  })

  test('an archive whose main document only links to the others', async () => {
    const { points } = await read('kmz', [sample('linked.kmz')])
    expect(points.map(({ name, code }) => [name, code])).toEqual([
      ['میخ ۱', 'گوشه'],
      ['BM2', ''],
    ])
  })

  test('a document of another kind says so', async () => {
    // Well-formed XML without placemarks is no error but an empty result, which a note explains.
    const { log } = await read('kml', '<gpx><wpt lat="35" lon="51"/></gpx>')
    expect(log.notes).toEqual([expect.objectContaining({ en: 'The file holds no points.' })])
    // Starts like a zip archive and has commas enough to pass for a table; it must be refused
    // before it is cut into cells.
    await expect(readTable('PK\u0003\u0004\0,\0,\0')).rejects.toThrow('This is no text file.')
  })

  test('damaged files and archives without a document are refused', async () => {
    const archive = (entries: Record<string, string>) => {
      const bytes = Object.entries(entries).map(([name, text]) => [name, new TextEncoder().encode(text)])
      return [new File([zipSync(Object.fromEntries(bytes)).slice()], 'a.kmz')]
    }
    // Cuts into the closing tag of the placemark, so the point itself is complete and the parser
    // has to notice the broken end.
    const half = kml(mark('a', pointAt('51,35'))).slice(0, -20)
    await expect(read('kml', half)).rejects.toThrow('Could not parse KML')
    await expect(read('kmz', 'no archive')).rejects.toThrow('Could not open KMZ archive')
    const foreign = archive({ '__MACOSX/._doc.kml': 'x', 'a.png': 'x' })
    await expect(read('kmz', foreign)).rejects.toThrow('No .kml entry found inside the KMZ')
    // The link climbs above the root of the archive and names no entry there. b.kml is in the
    // archive, but nothing links to it, so its point must not appear either.
    const link = '<NetworkLink><Link><href>../../secret.kml</href></Link></NetworkLink>'
    const outside = await read(
      'kmz',
      archive({ 'doc.kml': kml(link), 'b.kml': kml(mark('b', pointAt('51,35'))) }),
    )
    expect(outside.points).toEqual([])
  })
})

describe('GeoJSON', () => {
  // An id left undefined disappears in JSON.stringify, as does a missing crs below, so the file
  // then lacks the member altogether.
  const feature = (geometry: object | null, properties: object = {}, id?: unknown) => ({
    type: 'Feature',
    geometry,
    properties,
    id,
  })
  const collection = (features: object[], crs?: string) =>
    JSON.stringify({
      type: 'FeatureCollection',
      features,
      crs: crs && { type: 'name', properties: { name: crs } },
    })
  const at = { type: 'Point', coordinates: [51.40002115, 35.70438045] }

  test('names, heights and the geometries that hold points', async () => {
    const { points, log } = await read(
      'geojson',
      collection([
        feature(at, { id: 5, name: 'BM1', altitude: '12.5', simulated: 'YES' }),
        feature(at, { name: ' ', title: 'T' }, 7),
        feature(at, {}, 7),
        feature({ type: 'MultiPoint', coordinates: [at.coordinates, [51.4, 35.7, 3]] }, { Name: 'P' }),
        feature({ type: 'MultiLineString', coordinates: [] }),
        feature(null),
        feature(at),
      ]),
    )
    // The name is looked for in the properties first, where a blank one counts as missing, then in
    // the feature's id. The last point is the sixth, yet is called GEOJSON7, after its feature's
    // number.
    expect(points.map(({ name, altitude }) => [name, altitude && Number(altitude)])).toEqual([
      ['BM1', 12.5],
      ['T', ''],
      ['7', ''],
      ['P-1', ''],
      ['P-2', 3],
      ['GEOJSON7', ''],
    ])
    expect(points[0]).toMatchObject({ ...place, simulated: true })
    // The empty MultiLineString and the feature without geometry.
    expect(log.skippedCount).toBe(2)
  })

  test('a projected file is read in its own system, an unknown one is refused', async () => {
    const projected = [feature({ type: 'Point', coordinates: [536187.123, 3951234.456] })]
    // EPSG 32639 is UTM zone 39 north on WGS 84, so the coordinates lead to the common place;
    // CRS84 below is plain longitude and latitude. Any other name must be refused with that name
    // in the message, not read as degrees.
    const { points } = await read('geojson', collection(projected, 'urn:ogc:def:crs:EPSG::32639'))
    expect(points[0]).toMatchObject(place)
    const plain = await read('geojson', collection([feature(at)], 'urn:ogc:def:crs:OGC:1.3:CRS84'))
    expect(plain.points[0]).toMatchObject(place)
    await expect(read('geojson', collection(projected, 'urn:ogc:def:crs:EPSG::23039'))).rejects.toThrow(
      'not known here: urn:ogc:def:crs:EPSG::23039',
    )
    await expect(read('geojson', '{"type":"Feat')).rejects.toThrow('Could not parse GeoJSON: ')
  })
})

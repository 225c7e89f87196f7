import type { DatabaseSync } from 'node:sqlite'

/** Columns that files of earlier versions lack; older rows read them as empty. */
const laterPointColumns = [
  'base_lat',
  'base_lon',
  'base_alt',
  'sats_in_view',
  'vdop',
  'geoid_height',
  'orthometric_height',
  'description',
  'local_e',
  'local_n',
  'local_z',
  'scale_factor',
  'elevation_mask',
  'correction_source',
  'layer',
  'simulated',
]

const pointTextColumns = [
  ...['code', 'name', 'date', 'pdop', 'hdop', 'hrms', 'prms', 'satellite_number', 'altitude'],
  ...['antenna_height', 'age', 'stat', 'type'],
  ...laterPointColumns,
]

const pointTable = `CREATE TABLE Point (
  id INTEGER PRIMARY KEY, ${pointTextColumns.map((column) => `${column} TEXT`).join(', ')}, geometry POINT)`

const otherTables = [
  'CREATE TABLE Codes (id INTEGER PRIMARY KEY, code TEXT UNIQUE)',
  'CREATE INDEX idx_points_code ON Point (code, name)',
  `CREATE TABLE setting (id INTEGER PRIMARY KEY, utm TEXT UNIQUE, useGeoid INTEGER, geoidPath TEXT,
    useCodelist INTEGER, codelistName TEXT)`,
  `CREATE TABLE tracks (id INTEGER PRIMARY KEY, code TEXT, name TEXT, start TEXT, stop TEXT, count TEXT,
    geometry LINESTRING)`,
  `CREATE TABLE localization (id INTEGER PRIMARY KEY, enabled INTEGER, type INTEGER,
    EL1 TEXT, NL1 TEXT, ZL1 TEXT, EL2 TEXT, NL2 TEXT, ZL2 TEXT,
    EU1 TEXT, NU1 TEXT, ZU1 TEXT, EU2 TEXT, NU2 TEXT, ZU2 TEXT,
    point1_type TEXT, point2_type TEXT, scalefactor TEXT, rotation TEXT, shiftx TEXT, shifty TEXT)`,
  'INSERT INTO localization (enabled) VALUES (0)',
  'CREATE TABLE sql_queries (id INTEGER PRIMARY KEY AUTOINCREMENT, sql TEXT NOT NULL)',
]

/** Tables that files of earlier versions lack. */
const laterTables = {
  gis_features: `id INTEGER PRIMARY KEY AUTOINCREMENT, layer_id TEXT, layer_name TEXT,
    geom_type TEXT, name TEXT, color INTEGER, date TEXT, attributes TEXT, vertices TEXT, geometry GEOMETRY`,
  // The feature that is being collected: a row for each vertex, and one of the key "form" for what was typed.
  gis_sketch: 'id INTEGER PRIMARY KEY AUTOINCREMENT, key TEXT UNIQUE, layer TEXT, content TEXT',
  // Names that a receiver's raw data has for vertices: none may come twice.
  gis_markers: 'name TEXT PRIMARY KEY',
}

/**
 * Fills a new project database. `utm` is the zone's short label such as UTM39S (empty for none),
 * `srid` the EPSG code of that zone.
 */
export function createProjectSchema(database: DatabaseSync, utm: string, srid: number | null): void {
  // The argument 1 puts the many inserts into one transaction: 0.1 s instead of 15 s.
  database.prepare('SELECT InitSpatialMetaDataFull(1)').all()
  const addSrid = database.prepare(
    'SELECT InsertEpsgSrid(?1) WHERE NOT EXISTS (SELECT 1 FROM spatial_ref_sys WHERE srid = ?1)',
  )
  addSrid.all(4326)
  if (srid !== null) addSrid.all(srid)
  database.exec('BEGIN')
  database.exec(pointTable)
  for (const statement of otherTables) database.exec(statement)
  for (const [name, columns] of Object.entries(laterTables))
    database.exec(`CREATE TABLE ${name} (${columns})`)
  const mapQuery = `SELECT "1" AS layer, ST_Transform(geometry, ${Number(srid ?? 4326)}) AS geometry, name AS label, code AS height, altitude AS rotation FROM Point;`
  database.prepare('INSERT INTO sql_queries (sql) VALUES (?)').run(mapQuery)
  database.prepare('INSERT INTO setting (utm) VALUES (?)').run(utm)
  database.exec('COMMIT')
}

/** Gives an older project file the tables and columns that it lacks, where it can be changed. */
export function updateProjectSchema(database: DatabaseSync): void {
  const namesIn = (sql: string) =>
    new Set((database.prepare(sql).all() as unknown as [string][]).map(([name]) => name))
  const columns = namesIn("SELECT name FROM pragma_table_info('Point')")
  if (columns.size === 0) return
  const tables = namesIn("SELECT name FROM sqlite_schema WHERE type = 'table'")
  const changes = [
    ...laterPointColumns
      .filter((column) => !columns.has(column))
      .map((column) => `ALTER TABLE Point ADD COLUMN ${column} TEXT`),
    ...Object.entries(laterTables)
      .filter(([name]) => !tables.has(name))
      .map(([name, definition]) => `CREATE TABLE ${name} (${definition})`),
  ]
  if (changes.length === 0) return
  try {
    database.exec('BEGIN IMMEDIATE')
    for (const change of changes) database.exec(change)
    database.exec('COMMIT')
  } catch {
    if (database.isTransaction) database.exec('ROLLBACK')
  }
}

/**
 * Stores a point, reads it back and takes it out again. A file from elsewhere may refuse points, which throws, or
 * hold a trigger that changes or deletes them without an error: then the answer is false.
 */
export function keepsNewPoints(database: DatabaseSync): boolean {
  const texts = pointTextColumns.map((column) => `'${column}'`).join(', ')
  database.exec('SAVEPOINT trial')
  try {
    const { lastInsertRowid } = database
      .prepare(
        `INSERT INTO Point (${pointTextColumns.join(', ')}, geometry) VALUES (${texts}, MakePoint(1, 2, 4326))`,
      )
      .run()
    const found = database
      .prepare(
        `SELECT id FROM Point WHERE id = ? AND (${pointTextColumns.join(', ')}) = (${texts})
         AND X(geometry) = 1 AND Y(geometry) = 2`,
      )
      .all(lastInsertRowid)
    return found.length === 1
  } finally {
    if (database.isTransaction) database.exec('ROLLBACK TO trial; RELEASE trial')
  }
}

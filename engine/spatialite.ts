import type { DatabaseSync } from 'node:sqlite'

/** The system finds it by its name, except where Homebrew keeps its libraries on newer Macs. */
const places = ['mod_spatialite', '/opt/homebrew/lib/mod_spatialite']

/** Gives an open database its geometry functions; fails where SpatiaLite is not installed. */
export function loadSpatialite(database: DatabaseSync): void {
  let failure: unknown
  for (const place of places) {
    try {
      database.loadExtension(place)
      return
    } catch (error) {
      failure ??= error
    }
  }
  throw failure
}

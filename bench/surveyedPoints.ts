import { openDatabases } from '../engine/database.ts'
import { insertPointsStatement, type PointTableRow } from '../src/project/pointRows.ts'
import { startTestApp, type TestApp } from '../test/browser.ts'

/** Points of a survey, 5 m apart in rows of 224, around the place of the demo receiver. */
export function surveyedPoints(count: number, first = 1): PointTableRow[] {
  return Array.from({ length: count }, (_, index) => ({
    type: 'SURVEY',
    name: String(first + index),
    code: `C${index % 40}`,
    latDeg: 35.6955 + Math.floor(index / 224) * 4.5e-5,
    lonDeg: 51.3326 + (index % 224) * 5.5e-5,
    altitude: (1200 + (index % 900) / 7).toFixed(3),
    orthometric_height: (1210 + (index % 900) / 7).toFixed(3),
    geoid_height: '-10.000',
    antenna_height: '2.000',
    hrms: '0.008',
    prms: '0.012',
    pdop: '1.40',
    hdop: '0.80',
    vdop: '1.10',
    satellite_number: '28',
    sats_in_view: '34',
    age: '1.0',
    stat: 'FIXED',
    date: '2024-03-05 09:07:02',
  }))
}

/** The app on its home screen, with so many points in its project. */
export async function startAppWithPoints(count: number): Promise<TestApp> {
  const app = await startTestApp()
  await app.page.getByRole('tab', { name: 'Survey' }).waitFor()
  const databases = openDatabases({ own: app.dataFolder })
  await databases.methods.execute({
    path: 'Download/Orvane/Projects/default.sqlite',
    statements: [insertPointsStatement(surveyedPoints(count))],
  })
  await databases.close()
  await app.page.reload()
  await app.page.getByRole('tab', { name: 'Survey' }).waitFor()
  return app
}

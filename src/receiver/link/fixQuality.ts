/** How a fix quality is shown; the texts are the same in both languages. */
export interface FixQualityLook {
  /** On the status strip. */
  badge: string
  /** In tolerances and in stored points. */
  status: string
  /** On pages with more room. */
  description: string
  color: string
}

const grey = '#9E9E9E'

/** By the code of GGA field 6. */
const looks: readonly FixQualityLook[] = [
  { badge: 'No Fix', status: 'Invalid', description: 'Invalid / no fix', color: grey },
  { badge: 'SINGLE', status: 'AUTONOMOUS', description: 'GPS SPS', color: '#1E88E5' },
  { badge: 'DGPS', status: 'DGNSS', description: 'Differential GPS', color: '#00897B' },
  { badge: 'PPS', status: 'PPS', description: 'PPS (precise)', color: '#3949AB' },
  { badge: 'RTK Fixed', status: 'FIXED', description: 'RTK fixed', color: '#43A047' },
  { badge: 'RTK Float', status: 'FLOAT', description: 'RTK float', color: '#FB8C00' },
  { badge: 'Dead Reck.', status: 'Dead Reck.', description: 'Dead reckoning / estimated', color: '#8E24AA' },
  { badge: 'Manual', status: 'No Fix', description: 'Manual input', color: grey },
  { badge: 'Simulator', status: 'No Fix', description: 'Simulator', color: grey },
  { badge: 'SBAS', status: 'SBAS', description: 'SBAS / WAAS', color: '#00897B' },
]

const unknown: FixQualityLook = { badge: 'No Fix', status: 'No Fix', description: 'No fix', color: grey }

/** The look of a code; that of "no fix" for none and for codes that don't exist. */
export function fixQualityLook(code: number | undefined): FixQualityLook {
  return looks[code ?? -1] ?? unknown
}

/** On the measure button: green and amber for the RTK solutions, red for all others. */
export function fixQualityColor(code: number | undefined): string {
  return code === 4 ? '#4CAF50' : code === 5 ? '#FBC02D' : '#F44336'
}

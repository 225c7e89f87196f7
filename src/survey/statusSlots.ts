/*
 * Describes what the slots under the survey map can show and keeps the surveyor's choice of them.
 * Each entry of `statusSlots` pairs a text with the live keys and other sources it depends on;
 * `statusSlotText` reads the text and `watchStatusSlot` listens to exactly those dependencies. An
 * entry whose text uses a value it does not list would therefore go stale on the screen. The
 * choice lives in one shared holder, filled from the settings at first use and written back by
 * `saveStatusSlotsConfig`.
 */
import { clamp } from '../app/numbers.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { type Notifier, ValueHolder } from '../app/valueHolder.ts'
import { activeProject } from '../geodesy/activeProject.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { distanceMeters } from '../geodesy/distance.ts'
import { formatElevation, formatGridCoordinates } from '../geodesy/positionTexts.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'
import { projectDisplayName, projectList } from '../project/projectList.ts'
import { currentAntennaHeight } from '../receiver/link/antennaHeight.ts'
import { fixQualityLook } from '../receiver/link/fixQuality.ts'
import { deviceStateNumber, ensureDeviceStateKey } from '../receiver/link/liveData.ts'
import { currentPointName } from './nextPoint.ts'

/**
 * An entry may leave out `keys` or `sources`, but whatever its text reads has to be in one of
 * them.
 */
interface StatusSlot {
  /** The same in both languages. */
  label: string
  /** Live keys that the text is made of. */
  keys?: readonly string[]
  /** What else it is made of. */
  sources?: readonly Notifier[]
  /** Undefined when something is missing. */
  text(): string | undefined
}

const fixed = (key: string, decimals: number, unit = '') => withUnit(deviceStateNumber(key), decimals, unit)

/**
 * Only undefined counts as missing; a zero is shown as a number.
 */
function withUnit(value: number | undefined, decimals: number, unit: string): string | undefined {
  return value === undefined ? undefined : value.toFixed(decimals) + unit
}

function position(latKey = 'lat', lonKey = 'lon'): LatLon | undefined {
  const [latDeg, lonDeg] = [deviceStateNumber(latKey), deviceStateNumber(lonKey)]
  return latDeg === undefined || lonDeg === undefined ? undefined : { latDeg, lonDeg }
}

/**
 * A missing separation counts as 0, so the height above the geoid is shown then. With both, 1177.9
 * + (-9.5) gives 1168.4.
 */
function ellipsoidalHeight(): number | undefined {
  const heightM = deviceStateNumber('alt')
  return heightM === undefined ? undefined : heightM + (deviceStateNumber('ANY_geoid_sep_m') ?? 0)
}

/**
 * Used and tracked satellites, as in 12/20. Without the tracked ones the used number stands alone,
 * and without the used ones a dash takes its place: -/20.
 */
function satellites(): string | undefined {
  const [used, tracked] = [deviceStateNumber('n_sats'), deviceStateNumber('ANY_sats_tracked')]
  if (tracked === undefined) return withUnit(used, 0, '')
  return `${withUnit(used, 0, '') ?? '-'}/${tracked.toFixed(0)}`
}

function baseDistance(): string | undefined {
  const [rover, base] = [position(), position('ntrip_base_lat', 'ntrip_base_lon')]
  // One missing coordinate of either end is enough to leave the distance out.
  if (!rover || !base) return undefined
  const metres = distanceMeters(rover, base)
  // Centimetres below a kilometre, metres from there on: 110.95 m, but 1.110 km.
  return metres < 1000 ? `${metres.toFixed(2)} m` : `${(metres / 1000).toFixed(3)} km`
}

const place = ['lat', 'lon']
const height = ['alt', 'ANY_geoid_sep_m']
/**
 * Grid coordinates depend on the project and the site calibration too, so slots that show them
 * must follow both, even while the receiver stands still.
 */
const grid = [siteCalibrationLibrary, activeProject]

/** All that a slot under the survey map can show, in the order of the chooser. */
export const statusSlots = {
  easting: { label: 'E', keys: place, sources: grid, text: () => formatGridCoordinates(position()).east },
  northing: { label: 'N', keys: place, sources: grid, text: () => formatGridCoordinates(position()).north },
  elevation: {
    label: 'Elev',
    keys: [...place, ...height],
    sources: grid,
    text: () => formatElevation(position(), ellipsoidalHeight()),
  },
  project: {
    label: 'PROJ',
    sources: [projectList],
    // Without an active project this is undefined, and the slot shows dashes.
    text: () => projectList.active && projectDisplayName(projectList.active),
  },
  pdop: { label: 'PDOP', keys: ['pdop'], text: () => fixed('pdop', 2) },
  baseDist: { label: 'B-Dist', keys: [...place, 'ntrip_base_lat', 'ntrip_base_lon'], text: baseDistance },
  latitude: { label: 'Lat', keys: place, text: () => fixed('lat', 8) },
  longitude: { label: 'Lon', keys: place, text: () => fixed('lon', 8) },
  ellipsoidHeight: { label: 'Alt', keys: height, text: () => withUnit(ellipsoidalHeight(), 3, '') },
  hrms: { label: 'HRMS', keys: ['ANY_hrms_m'], text: () => fixed('ANY_hrms_m', 3) },
  vrms: { label: 'VRMS', keys: ['ANY_vrms_m'], text: () => fixed('ANY_vrms_m', 3) },
  age: { label: 'Age', keys: ['ANY_dgps_age_s'], text: () => fixed('ANY_dgps_age_s', 0, ' s') },
  fix: {
    label: 'Mode',
    keys: ['ANY_fix_quality', 'n_sats', 'ANY_sats_tracked'],
    text() {
      // The fix decides whether there is a text at all. Satellite numbers alone show nothing here,
      // whereas a fix without them reads as its status with (-).
      const fixQuality = deviceStateNumber('ANY_fix_quality')
      return fixQuality === undefined
        ? undefined
        : `${fixQualityLook(fixQuality).status} (${satellites() ?? '-'})`
    },
  },
  satellites: { label: 'Sats', keys: ['n_sats', 'ANY_sats_tracked'], text: satellites },
  pointName: { label: 'Point', sources: [currentPointName], text: () => currentPointName.value || undefined },
  antennaHeight: {
    label: 'Ant-H',
    sources: [currentAntennaHeight],
    text: () => withUnit(currentAntennaHeight.value, 3, ' m'),
  },
  orthoHeight: { label: 'MSL', keys: ['alt'], text: () => fixed('alt', 3) },
  geoidSep: { label: 'Geoid', keys: ['ANY_geoid_sep_m'], text: () => fixed('ANY_geoid_sep_m', 3) },
} satisfies Record<string, StatusSlot>

/**
 * Taken from the object itself, which `satisfies` checks without widening its keys, so a new entry
 * becomes a valid field without further changes.
 */
export type SurveyStatusField = keyof typeof statusSlots
/**
 * Follows the order in which the entries are written above, so moving an entry moves it in the
 * chooser.
 */
export const surveyStatusFields = Object.keys(statusSlots) as SurveyStatusField[]

export function statusSlotText(field: SurveyStatusField): string {
  return statusSlots[field].text() ?? '----'
}

/** Calls back when the slot may show something else. */
export function watchStatusSlot(field: SurveyStatusField, listener: () => void): () => void {
  // The declared type is the wider one, in which both lists are optional; entries without one get
  // an empty list.
  const { keys = [], sources = [] }: StatusSlot = statusSlots[field]
  // Keys become objects that can be listened to, like the other sources. A change of several of
  // them calls the listener once for each.
  const stops = [...keys.map(ensureDeviceStateKey), ...sources].map((source) => source.addListener(listener))
  return () => {
    for (const stop of stops) stop()
  }
}

/** Eight slots, of which the first two of each row are shown. */
export interface StatusSlotsConfig {
  fields: readonly SurveyStatusField[]
  /** 1 to 4. */
  rows: number
}

/**
 * The place in this list matters: each default stands in for an unreadable name at the same place,
 * and the length sets how many slots there are.
 */
const defaultFields: readonly SurveyStatusField[] = [
  'easting',
  'northing',
  'project',
  'elevation',
  'pdop',
  'baseDist',
  'hrms',
  'vrms',
]

/**
 * Filled on demand, so that loading this module does not read the settings yet.
 */
let config: ValueHolder<StatusSlotsConfig> | undefined

/** What the panel shows; read from the settings at the first use. */
export function statusSlotsConfig(): ValueHolder<StatusSlotsConfig> {
  // Later calls get the same holder, so all its listeners see a saved choice.
  config ??= new ValueHolder(loadStatusSlotsConfig())
  return config
}

export function loadStatusSlotsConfig(): StatusSlotsConfig {
  // Without a setting this is a single empty name, which matches no field, so all eight defaults
  // apply. Names beyond the eighth are ignored.
  const names = (settingGet('ps_status_slots', 'text') ?? '').split(',')
  const rows = settingGet('ps_status_rows', 'integer') ?? 3
  return {
    fields: defaultFields.map(
      (known, index) => surveyStatusFields.find((field) => field === names[index]) ?? known,
    ),
    rows: clamp(rows, 1, 4),
  }
}

export function saveStatusSlotsConfig(config: StatusSlotsConfig): void {
  // The parameter hides the module's variable of the same name, so the shared holder is reached
  // through the function. Its listeners hear of the choice at once, without waiting for the
  // settings.
  statusSlotsConfig().value = config
  // Joined in slot order, because loading finds each name by its place between the commas.
  void settingSet('ps_status_slots', config.fields.join(','))
  void settingSet('ps_status_rows', config.rows)
}

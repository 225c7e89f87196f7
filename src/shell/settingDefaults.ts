/*
 * Supplies the first values of the settings and the adjustments that stored settings need at a
 * start. The table joins general, tolerance, measurement and GIS defaults. Separately, a few
 * settings are written back to fixed values each time forceStartSettings runs, and two migrations
 * each change older stores once, guarded by a flag in the settings themselves.
 */
import { type SettingDefault, settingGet, settingSet } from '../app/settings.ts'
import { measurementDefaults } from '../survey/measurementSettings.ts'
import {
  buildSurveyToleranceDefaults,
  ppkToleranceNames,
  toleranceDefault,
  toleranceKey,
} from '../survey/toleranceTable.ts'

/**
 * Numbers such as the port are kept as text, and only switches are booleans; a reader has to ask
 * for the matching kind.
 */
const generalDefaults: [key: string, value: SettingDefault][] = [
  ['reconnect', false],
  ['secure', true],
  ['device_cep', '5.0'],
  ['check_settings_location', false],
  ['log_bt_rx', false],
  ['disable_ntrip', false],
  ['ntrip_client_in_app', true],
  ['ble_gap_scan_mode', false],
  ['ble_uart_mode', false],
  ['ble_qstarz_mode', false],
  ['autostart', false],
  ['autoconnect_on_launch', true],
  ['rover_net_auto_connect', false],
  ['list_nearest_streams_first', true],
  ['ntrip_legacy_igs_pruned', false],
  ['ntrip_host', ''],
  ['ntrip_port', '2101'],
  ['ntrip_use_fixed_gga_position', false],
  ['ntrip_fixed_gga_lat', ''],
  ['ntrip_fixed_gga_lon', ''],
  ['ntrip_fixed_gga_height', ''],
  ['show_compass', true],
  ['auto_backup_projects', false],
  ['comm_manufacturer', 'DEMO'],
  ['comm_model_type', 'Simulator'],
  ['target_transport', 'spp'],
  ['target_bdname', ''],
  ['app_language', 'system'],
  ['onboarding_done', false],
  ['startup_perms_all_files_asked', false],
]

const gisDefaults: [key: string, value: SettingDefault][] = [
  ['gis_average_count', '5'],
  ['gis_collect_interval_s', '0'],
  ['gis_save_to_points', false],
  ['gis_prompt_attributes', true],
  ['gis_hard_block', false],
]

/** Every key that a reader may rely on, with its first value. */
export function buildDefaultSettingsTable(): [key: string, value: SettingDefault][] {
  return [
    ...generalDefaults,
    ...buildSurveyToleranceDefaults(),
    ...measurementDefaults,
    ...gisDefaults,
    ['ps_antenna_height', '2.000'],
    ['rinex_version', '304'],
    ['ps_fast_coding', false],
    ['ps_survey_mode', 'quick'],
  ]
}

/** These begin every start with the same value, whatever was chosen before. */
const forcedSettings: [key: string, value: boolean][] = [
  ['ntrip_client_in_app', true],
  ['ntrip_use_fixed_gga_position', false],
  ['log_bt_rx', false],
  ['autostart', false],
  ['secure', true],
]

/**
 * Written one after another, each awaited. The forced values equal the defaults in
 * generalDefaults, so a change to one of those defaults has no lasting effect unless it is made in
 * both places.
 */
export async function forceStartSettings(): Promise<void> {
  for (const [key, value] of forcedSettings) await settingSet(key, value)
}

/** Connecting by itself became the default: turned on once for stores from before. */
export async function migrateAutoConnect(): Promise<void> {
  if (settingGet('autoconnect_default_on_migrated', 'flag')) return
  // The flag is written last: if the start is interrupted between the two writes, the next one
  // repeats the step. Once it is set, a user who turns connecting off keeps that choice.
  await settingSet('autoconnect_on_launch', true)
  await settingSet('autoconnect_default_on_migrated', true)
}

/** PPK once shared the general tolerances: where these still stand, it gets its own; changed ones stay. */
export async function migratePpkToleranceDefaults(): Promise<void> {
  if (settingGet('ps_ppk_tol_defaults_migrated', 'flag')) return
  for (const name of ppkToleranceNames) {
    const key = toleranceKey(name, 'ppk')
    const value = settingGet(key, 'text') ?? ''
    // A missing or empty value, or one equal to the "quick" default, counts as untouched and is
    // replaced. The comparison is of text, so the same number written differently counts as
    // changed and stays.
    if (value === '' || value === toleranceDefault(name, 'quick'))
      await settingSet(key, toleranceDefault(name, 'ppk'))
  }
  await settingSet('ps_ppk_tol_defaults_migrated', true)
}

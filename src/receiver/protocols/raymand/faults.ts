/*
 * Translates the receiver's numeric error codes into names and English messages, and keeps a short
 * log of errors and notices, newest first. Each logged code is looked up in a table, and a code
 * that isn't there still gets a name and a message, so the lookup can't fail. The log lives in the
 * shared state and is published whole after each call. Entries hold an error's code but not its
 * severity, which a reader gets by looking the code up again.
 */
import type { DriverHost } from '../driver.ts'
import type { RaymandFaultLog } from './records.ts'
import type { RaymandState } from './state.ts'

/**
 * Counts errors and notices together; the oldest entries fall off the end.
 */
const LONGEST_LOG = 50

/**
 * The result of a lookup. Here severe is always set, while the table's rows may leave it out.
 */
interface FirmwareError {
  /** As the receiver API calls it. */
  name: string
  /** The receiver's own diagnostic, in English only. */
  message: string
  /** Its work can't go on: pages mark it. */
  severe: boolean
}

/**
 * Searched from the top by code, so the ascending order is only for the reader, but a code entered
 * twice would show its first row only. A row without the fourth element is not severe.
 */
const firmwareErrors: [code: number, name: string, message: string, severe?: boolean][] = [
  [0, 'FIRMWARE_ERROR_UNKNOWN', 'Unknown firmware error (0)'],
  [1243, 'FIRMWARE_ERROR_KV_STORE_CONFIG', 'Key-value store unavailable while reading or writing settings'],
  [2534, 'FIRMWARE_ERROR_UNKNOWN_OEM', 'GNSS module is missing', true],
  [
    3251,
    'FIRMWARE_ERROR_INVALID_PPK_CONFIG',
    'PPK marker has no coordinates — PPK configuration has been halted',
    true,
  ],
  [3256, 'FIRMWARE_ERROR_PPK_MISSING_PREV_MARKER_COORDS', 'The previous PPK marker has no coordinates'],
  [3423, 'FIRMWARE_ERROR_LAST_SURVEYMARK_NOT_AVAILABLE', 'Could not read the last survey mark'],
  [
    3526,
    'FIRMWARE_ERROR_FAILED_TO_GET_PARENT_DIR',
    'A file path had no parent directory — the operation was halted',
  ],
  [4532, 'FIRMWARE_ERROR_WIFI_CONFIGURATION', 'Wi-Fi configuration was not successful'],
  [
    4534,
    'FIRMWARE_ERROR_EMPTY_MODIFIED_DATE',
    'Could not read a file’s modified date (it will read as 1970-01-01)',
  ],
  [4535, 'FIRMWARE_ERROR_INVALID_MODIFIED_DATE', 'A file’s modified date is invalid or before 1970'],
  [5345, 'FIRMWARE_ERROR_SURVEYMARK_COORDS_NOT_AVAILABLE', 'Survey mark has no coordinates'],
  [5361, 'FIRMWARE_ERROR_STRIPPING_FILE_PATH', 'Could not convert an absolute file path to a relative one'],
  [
    6001,
    'FIRMWARE_ERROR_PPK_FILE_STREAM_POSITION',
    'Could not read the PPK file position, so its header state is unknown',
    true,
  ],
  [
    6345,
    'FIRMWARE_ERROR_GNSS_MODULE_MISSING',
    'GNSS module information is missing from the device info',
    true,
  ],
  [6346, 'FIRMWARE_ERROR_INVALID_GNSS_MODULE_TYPE', 'GNSS module type is invalid or unrecognised', true],
  [7832, 'FIRMWARE_ERROR_IMU_MODULE_NOT_FOUND', 'IMU module is not present in the configuration'],
  [
    8532,
    'FIRMWARE_ERROR_INVALID_WIFI_ACCESSPOINT_CONFIG',
    'Wi-Fi access-point configuration is invalid or empty',
  ],
  [8533, 'FIRMWARE_ERROR_INVALID_WIFI_STATION_CONFIG', 'Wi-Fi station configuration is invalid or empty'],
  [8832, 'FIRMWARE_ERROR_SERIAL_PORT_IMU', 'IMU serial port is not available'],
  [8833, 'FIRMWARE_ERROR_SERIAL_PORT_LCD', 'LCD serial port is not available'],
  [8834, 'FIRMWARE_ERROR_SERIAL_PORT_GNSS', 'GNSS serial port is not available', true],
  [8835, 'FIRMWARE_ERROR_SERIAL_PORT_MICRO', 'Microcontroller serial port is not available'],
  [8836, 'FIRMWARE_ERROR_SERIAL_PORT_RAYHAND_MICRO', 'RayHand microcontroller serial port is not available'],
  [8837, 'FIRMWARE_ERROR_SERIAL_PORT_SIM', 'SIM serial port is not available'],
  [8838, 'FIRMWARE_ERROR_SERIAL_PORT_BLUETOOTH', 'Bluetooth serial port is not available'],
  [8839, 'FIRMWARE_ERROR_SERIAL_BLUETOOTH_RADIO_GEO', 'Geo radio serial port is not available'],
  [8840, 'FIRMWARE_ERROR_SERIAL_BLUETOOTH_RADIO_SATEL', 'Satel radio serial port is not available'],
  [9632, 'FIRMWARE_ERROR_PPK_FILE_SEEK_ERROR', 'Could not seek to the end of the PPK file', true],
  [9634, 'FIRMWARE_ERROR_GNSS_DYNAMIC_CONFIG', 'Could not load the GNSS configuration'],
  [9635, 'FIRMWARE_ERROR_RADIO_DYNAMIC_CONFIG', 'Could not load the radio configuration'],
  [9636, 'FIRMWARE_ERROR_ANTENNA_PARAMS_DYNAMIC_CONFIG', 'Could not load the antenna parameters'],
]

/**
 * An unlisted code such as 9999 becomes FIRMWARE_ERROR_9999, not severe, with the number in its
 * message.
 */
export function firmwareError(code: number): FirmwareError {
  const known = firmwareErrors.find(([number]) => number === code)
  if (!known)
    return { name: `FIRMWARE_ERROR_${code}`, message: `Unknown firmware error (${code})`, severe: false }
  const [, name, message, severe = false] = known
  return { name, message, severe }
}

/** Puts the errors and then the notices of one message at the front of the log, the last of each first. */
export function logFaults(state: RaymandState, host: DriverHost, errors: number[], notices: string[]): void {
  // All entries of one call share this time, so their order shows only in their position in the
  // log.
  const timeMs = Date.now()
  // Empty notices are dropped, but error code 0 is kept, as it has a row of its own. Only errors
  // carry a code.
  const fresh = [
    ...errors.map((code) => ({ timeMs, message: firmwareError(code).message, isError: true, code })),
    ...notices.filter(Boolean).map((message) => ({ timeMs, message, isError: false })),
  ]
  // Errors 1 and 2 with notices "a" and "b" end up as b, a, 2, 1, followed by the older entries. A
  // new array is built, so a log published earlier is not changed. With 48 old entries and 3 new
  // ones, the oldest is cut off.
  state.faults = [...fresh.reverse(), ...state.faults].slice(0, LONGEST_LOG)
  host.setDeviceStateValue('device_faults', state.faults satisfies RaymandFaultLog)
}

import { tr } from '../../app/texts.ts'
import { linesWithRows } from '../settings/linesWithRows.ts'

/** The rows of base, rover and static pages that carry the keys of dotted-key receivers. */
export const dottedSettings = {
  'DEVICE.SYS_MODE': { row: 'mode', isVital: true },
  'DEVICE.STARTBASE': { name: tr('Start of the base', 'شروع بیس') },
  'DEVICE.CUR_DATALINK': { row: 'link' },
  'DEVICE.ANT_HEIGHT': { row: 'antennaH' },
  'DEVICE.ANT_MEASURE': { row: 'antennaH' },
  'DEVICE.RTK.RECORD_RAW': { row: 'recordRaw' },
  'DEVICE.RECORD.POINTNAME': { row: 'pointName', isExact: true },
  'DEVICE.RECORD.INTERVAL': { row: 'interval' },
  'DEVICE.CUR_NETWORK': { row: 'netMode' },
  'DEVICE.WIFI.MODE': { row: 'netMode' },
  'DEVICE.WIFI.SSID': { row: 'wifiSsid', isExact: true },
  'DEVICE.WIFI.PASS': { row: 'wifiPass', isExact: true },
  'GPS.ELE_MASK': { row: 'cutoff' },
  'GPS.BASE.DIFF_TYPE': { row: 'diffMode' },
  'GPS.BASE.POSITION': { row: 'startup', isVital: true },
  'GPS.BASE.PDOP_THRESHOLD': { row: 'pdop' },
  'GPS.BASE.DELAY_START': { row: 'delay' },
  'GPS.BASE.SITE_ID': { row: 'baseId', isExact: true },
  'GPS.BASE.AUTO_BASE': { row: 'baseStartup' },
  // There may be nothing to disconnect.
  'NETWORK.DISCONNECT': { row: 'link', mayFail: true },
  'NETWORK.MODE': { row: 'link' },
  'NETWORK.ADDR': { row: 'host' },
  'NETWORK.PORT': { row: 'port' },
  'NETWORK.MOUNTPOINT': { row: 'mountpoint', isExact: true },
  'NETWORK.MOUNTPOINT_BASE': { row: 'mountpoint', isExact: true },
  'NETWORK.MOUNTPOINTUSERPASS': { row: 'pass', isExact: true },
  'NETWORK.UPLOADGGA': { row: 'gga' },
  'NETWORK.AUTO_CONNECT': { row: 'autoConnect' },
  'NETWORK.RECONNECT': { row: 'link' },
  'NETWORK.RESET': { row: 'link' },
  'RADIO.POWER': { row: 'power' },
  'RADIO.FREQUENCY': { row: 'freq' },
  'RADIO.CHANNEL': { row: 'channel' },
  'RADIO.MODE': { row: 'protocolCode' },
}

/** Command lines of dotted-key receivers with the rows at which a refusal is said. */
export const settingLines = linesWithRows(dottedSettings)

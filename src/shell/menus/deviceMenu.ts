/*
 * Builds the list of device menu tiles for one receiver. Each candidate is paired with a condition
 * made from the driver's capabilities, its family and the connection, and the ones that hold are
 * returned in table order. Page names come from per-family tables with an optional fallback, and
 * the work mode marks the three mode tiles. The function only reads its arguments, so callers must
 * call it again when one of them changes.
 */
import { joinTexts, type TextPair, tr } from '../../app/texts.ts'
import type { WorkMode } from '../../receiver/link/workMode.ts'
import type { ReceiverDriver, ReceiverFamily } from '../../receiver/protocols/driver.ts'
import { confirmReboot, confirmRepositioning } from './deviceActions.ts'
import type { HomeMenuEntry } from './menuEntry.ts'

/** The page of each receiver family; `other` for those without one of their own. */
type FamilyPages = Partial<Record<ReceiverFamily | 'other', string>>

/**
 * Families without a key here, such as chc, atlas, flat and vor1, open the page under `other`.
 */
const roverPages: FamilyPages = {
  dotted: 'esuRover',
  sanding: 'sandingRover',
  raymand: 'raymandRoverSetup',
  other: 'roverModeSettings',
}
/**
 * There is no `other` here: a family that is not listed gets no screen, and its tile, if offered,
 * says "coming soon" with the text from modeEntry.
 */
const basePages: FamilyPages = {
  dotted: 'esuBase',
  raymand: 'raymandBaseSetup',
  chc: 'hcRadioConfig',
  sanding: 'sandingBase',
  atlas: 'atlasBase',
  flat: 'apexBase',
}
/**
 * Also without a fallback. The vor1 family has a page here but none among the base pages.
 */
const staticPages: FamilyPages = {
  dotted: 'esuStatic',
  raymand: 'raymandStaticLogging',
  chc: 'hcStaticRecording',
  sanding: 'sandingStatic',
  atlas: 'atlasStatic',
  flat: 'apexStatic',
  vor1: 'apsStatic',
}
const settingsPages: FamilyPages = {
  dotted: 'esuDeviceSettings',
  raymand: 'raymandDeviceSettings',
  sanding: 'sandingDeviceSettings',
  atlas: 'atlasDeviceSettings',
  other: 'genericDeviceSettings',
}
/**
 * These two tables only pick the page; whether the tile appears at all is decided by the
 * conditions in deviceMenu.
 */
const poleCalibrationPages: FamilyPages = { dotted: 'esuPoleCalibration', other: 'atlasPoleCalibration' }
const ppkMarkerPages: FamilyPages = { sanding: 'sandingPpkMarker', other: 'atlasPpkMarker' }

/** What the menu offers for this receiver in this work mode ('' while there is none). */
export function deviceMenu(
  driver: ReceiverDriver,
  connected: boolean,
  workMode: WorkMode | '',
): HomeMenuEntry[] {
  const { family } = driver
  const can = driver.capabilities()
  // The family's own page wins over `other`; the result is undefined when the table has neither.
  const page = (pages: FamilyPages): string | undefined => pages[family] ?? pages.other
  // With work mode BASE, the base tile becomes "current" and the rover and static tiles "other".
  // With an empty work mode all three stay undefined, so none is highlighted or dimmed.
  const modeEntry = (mode: WorkMode, title: TextPair, image: string, pages: FamilyPages): HomeMenuEntry => ({
    title,
    image,
    screen: page(pages),
    comingSoonText: joinTexts(tr('', 'حالت '), title, tr(' mode — coming soon', ' — به‌زودی')),
    mode: workMode === mode ? 'current' : workMode ? 'other' : undefined,
  })

  // The order here is the order on screen. Conditions with `connected` hide a tile until a
  // receiver is linked, while base, static and raw data depend on capabilities alone and so can be
  // offered offline. Image names must stay unique among the offered entries, because DeviceMenu
  // uses them as React keys.
  const entries: [offered: boolean, entry: HomeMenuEntry][] = [
    [true, { title: tr('Communication', 'ارتباط'), image: 'communication', screen: 'communication' }],
    [true, modeEntry('ROVER', tr('Rover', 'روور'), 'rover', roverPages)],
    [can.baseMenu, modeEntry('BASE', tr('Base', 'بیس'), 'base', basePages)],
    [can.staticMenu, modeEntry('STATIC', tr('Static', 'استاتیک'), 'staticSurvey', staticPages)],
    [
      connected && can.deviceInfoMenu,
      {
        title: tr('Device Information', 'اطلاعات دستگاه'),
        image: 'deviceInformation',
        screen: 'deviceInformation',
      },
    ],
    [
      connected && family === 'dotted',
      {
        title: tr('Work Mode Status', 'وضعیت حالت کاری'),
        image: 'workModeStatus',
        mirrored: true,
        screen: 'esuLinkHealth',
      },
    ],
    [
      true,
      {
        title: tr('Device Settings', 'تنظیمات دستگاه'),
        image: 'deviceSettings',
        screen: page(settingsPages),
      },
    ],
    [true, { title: tr('Skyplot', 'اسکای‌پلات'), image: 'skyplot', screen: 'skyPlot' }],
    [true, { title: 'NTRIP', image: 'ntrip', screen: 'ntripProfiles' }],
    [
      connected && can.ppkMarkers && family !== 'chc',
      { title: tr('PPK Marker', 'نشانه‌گذاری PPK'), image: 'ppkMarker', screen: page(ppkMarkerPages) },
    ],
    [
      connected && can.satelliteSettings,
      {
        title: tr('Satellite Settings', 'تنظیمات ماهواره‌ها'),
        image: 'satelliteSettings',
        screen: 'hcConstellation',
      },
    ],
    [
      connected && can.nmeaSettings,
      { title: tr('NMEA Settings', 'تنظیمات NMEA'), image: 'nmeaSettings', screen: 'hcNmeaOutput' },
    ],
    [
      connected && can.poleCalibration,
      {
        title: tr('Pole Calibration', 'کالیبراسیون ژالن'),
        image: 'poleCalibration',
        screen: page(poleCalibrationPages),
      },
    ],
    [can.rawData, { title: tr('Raw Data', 'داده خام'), image: 'rawData', screen: 'receiverRawFiles' }],
    [
      connected && can.rtkReset,
      {
        title: tr('Re-Positioning', 'موقعیت‌یابی مجدد'),
        image: 'rePositioning',
        action: confirmRepositioning,
      },
    ],
    [connected && family === 'chc', { title: 'IMU', image: 'imu', screen: 'hcTilt' }],
    [connected && family === 'chc', { title: 'AR camera', image: 'arCamera', screen: 'wifiReceiverProbe' }],
    [
      connected && family === 'raymand',
      { title: tr('Reboot', 'راه‌اندازی مجدد'), image: 'reboot', action: confirmReboot },
    ],
  ]
  // Keeps the offered pairs and then drops the flag, leaving plain entries.
  return entries.filter(([offered]) => offered).map(([, entry]) => entry)
}

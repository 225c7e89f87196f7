/*
 * Holds the fixed tile lists of three home menus as plain data. Unlike the device menu they do not
 * depend on the receiver, so they are constants and no entry carries a work mode. Titles keep both
 * languages and are resolved when a tile is drawn, which lets the lists be built once at load. A
 * tap goes through openHomeMenuEntry, which runs an entry's action if it has one and otherwise
 * opens its screen.
 */
import { showMessage } from '../../app/messages.ts'
import { tr } from '../../app/texts.ts'
import type { HomeMenuEntry } from './menuEntry.ts'

/**
 * Array order is display order. The image names the drawing and the screen names the page, and the
 * two may differ: "mediaDatabase" opens "photoGallery". An image must match an SVG file name
 * without its extension and stay unique in its list, because HomeMenuGrid uses it as the React
 * key.
 */
export const projectMenu: readonly HomeMenuEntry[] = [
  { title: tr('Projects', 'پروژه‌ها'), image: 'projects', screen: 'projectList' },
  { title: tr('Quick Code', 'کد سریع'), image: 'quickCode', screen: 'codeTemplates' },
  { title: tr('Database Points', 'نقاط پایگاه داده'), image: 'pointDatabase', screen: 'pointDatabase' },
  { title: tr('Media Database', 'پایگاه تصاویر'), image: 'mediaDatabase', screen: 'photoGallery' },
  {
    title: tr('Coordinate System', 'سیستم مختصات'),
    image: 'coordinateSystem',
    screen: 'coordinateSystemEditor',
  },
  { title: tr('Import', 'ورود داده'), image: 'import', screen: 'import' },
  { title: tr('Export', 'خروجی داده'), image: 'export', screen: 'projectExport' },
  { title: tr('Shamim Checker', 'بررسی شمیم'), image: 'shamimChecker', screen: 'shamimStationChecker' },
  {
    title: tr('Software Settings', 'تنظیمات نرم‌افزار'),
    image: 'softwareSettings',
    screen: 'softwareSettings',
  },
  { title: tr('About Software', 'درباره نرم‌افزار'), image: 'about', screen: 'about' },
]

/**
 * Every entry opens a screen except the last, whose action shows a message instead; as an action
 * takes precedence, a screen added beside it would not open. The curve drawing is marked as
 * mirrored, so it follows the reading direction, while the other drawings here look the same in
 * both languages.
 */
export const surveyMenu: readonly HomeMenuEntry[] = [
  { title: tr('Point Survey', 'برداشت نقطه'), image: 'pointSurvey', screen: 'pointSurvey' },
  {
    title: tr('Point Stake Out', 'پیاده‌سازی نقطه'),
    image: 'pointStakeout',
    screen: 'stakeOutPointPicker',
  },
  {
    title: tr('Line Stake Out', 'پیاده‌سازی خط'),
    image: 'lineStakeout',
    screen: 'lineStakeoutPointSelection',
  },
  {
    title: tr('Spiral Stakeout', 'پیاده سازی قوس'),
    image: 'curveStakeout',
    mirrored: true,
    screen: 'curveLibrary',
  },
  { title: tr('Surface Stakeout', 'پیاده‌سازی سطح'), image: 'surfaceStakeout', screen: 'surfaceLibrary' },
  { title: tr('Stake CAD', 'CAD پیاده‌سازی'), image: 'cadStakeout', screen: 'cadStakeout' },
  { title: tr('GIS Data Collection', 'برداشت داده GIS'), image: 'gisCollection', screen: 'gisCollection' },
  {
    title: tr('Localization', 'محلی‌سازی (Localization)'),
    image: 'localization',
    screen: 'localizationLibrary',
  },
  {
    title: tr('AR Measure', 'AR متر'),
    image: 'arMeasure',
    // Browsers have no view that measures in the camera picture.
    action: () =>
      showMessage(tr('AR Measure is not available on this device', '«AR متر» در این دستگاه در دسترس نیست')),
  },
]

/**
 * Post-Measure Correction has neither a screen nor an action, so a tap on it ends in the "coming
 * soon" notice. The other entries each name a screen, here always spelled like the image except
 * for the average, whose image is "average" and whose screen is "averageCalculation". A new tile
 * needs its drawing too: menus.test.ts looks up the image of every entry in these lists.
 */
export const toolsMenu: readonly HomeMenuEntry[] = [
  { title: tr('Angle Converter', 'مبدل زاویه'), image: 'angleConverter', screen: 'angleConverter' },
  {
    title: tr('Coordinate Converter', 'مبدل مختصات'),
    image: 'coordinateConverter',
    screen: 'coordinateConverter',
  },
  {
    title: tr('Circle Center Calculation', 'محاسبه مرکز دایره'),
    image: 'circleCenter',
    screen: 'circleCenter',
  },
  { title: tr('Average Calculation', 'محاسبه میانگین'), image: 'average', screen: 'averageCalculation' },
  { title: tr('Post-Measure Correction', 'تصحیح پس از برداشت'), image: 'postMeasureCorrection' },
  {
    title: tr('Coordinate Inverse Calculation', 'محاسبه معکوس مختصات'),
    image: 'coordinateInverse',
    screen: 'coordinateInverse',
  },
  { title: tr('Point Line Calculation', 'محاسبه نقطه و خط'), image: 'pointLine', screen: 'pointLine' },
  { title: tr('Vector', 'بردار'), image: 'vector', screen: 'vector' },
  {
    title: tr('Angle Calculation', 'محاسبه زاویه'),
    image: 'angleCalculation',
    screen: 'angleCalculation',
  },
  {
    title: tr('Intersection Calculation', 'محاسبه تقاطع'),
    image: 'lineIntersection',
    screen: 'lineIntersection',
  },
  { title: tr('Resection', 'ترفیع'), image: 'resection', screen: 'resection' },
  {
    title: tr('Forward Intersection', 'تقاطع مستقیم'),
    image: 'forwardIntersection',
    screen: 'forwardIntersection',
  },
  {
    title: tr('Offset Point Calculation', 'محاسبه نقطه آفست'),
    image: 'offsetPoint',
    screen: 'offsetPoint',
  },
  {
    title: tr('Extend Point Calculation', 'محاسبه نقطه امتدادی'),
    image: 'extendPoint',
    screen: 'extendPoint',
  },
  {
    title: tr('Equal Point Calculation', 'محاسبه نقاط مساوی'),
    image: 'equalPoints',
    screen: 'equalPoints',
  },
]

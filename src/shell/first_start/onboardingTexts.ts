/*
 * Holds the wording of the welcome slides and the permission page, mostly as English and Persian
 * pairs made by tr, along with the sample entries for the slides. Nothing is chosen here: a
 * component passes a pair to the function from useText when it draws. The permission texts are
 * keyed by the checklist's kinds, which ties this data to that type.
 */
import { tr } from '../../app/texts.ts'
import type { PermissionKind } from './permissionChecklist.ts'

/**
 * The number in formatsCaption is written out by hand in both languages and matches the ten
 * entries of sampleFormats, so change them together. The browser tests find the skip, next and
 * start buttons by their exact Persian labels; rewording those means changing the tests too.
 */
export const onboardingTexts = {
  skip: tr('Skip', 'رد شدن'),
  next: tr('Next', 'بعدی'),
  start: tr('Start surveying', 'شروع نقشه‌برداری'),
  formatsCaption: tr('10 formats · points · lines · surfaces', '۱۰ فرمت · نقاط · خطوط · سطوح'),
  receiversFootnote: tr(
    'Any NMEA-capable GNSS receiver will pair',
    'هر گیرنده GNSS با پشتیبانی NMEA جفت می‌شود',
  ),
  pair: tr('Pair', 'جفت‌سازی'),
  connected: tr('Connected', 'متصل'),
  allowed: tr('Allowed', 'داده شد'),
  denied: tr('Denied', 'رد شد'),
  missing: tr('Not available on this device', 'در این دستگاه در دسترس نیست'),
  permissions: tr('Permissions', 'دسترسی‌ها'),
  allowAll: tr('Allow all', 'اجازه به همه'),
  allow: tr('Allow', 'اجازه'),
  settings: tr('Settings', 'تنظیمات'),
  blocked: tr(
    'This is blocked in the browser. Allow it in the site settings beside the address, then come back here.',
    'این دسترسی در مرورگر مسدود است. آن را در تنظیمات سایت، کنار نشانی، مجاز کنید و به اینجا برگردید.',
  ),
}

/** What stands at the foot of each slide. */
export const slideTexts = {
  precision: {
    title: tr('Centimeter precision, live', 'دقت سانتی‌متری، به‌صورت زنده'),
    body: tr(
      'Pair your RTK receiver and reach a fixed solution in seconds — right where you stand.',
      'گیرنده RTK خود را جفت کنید و در چند ثانیه به جواب فیکس برسید — همان‌جا که ایستاده‌اید.',
    ),
  },
  cad: {
    title: tr('Your CAD drawings, on site', 'نقشه‌های CAD شما، در محل پروژه'),
    body: tr(
      'Open DWG and DXF files, snap to lines and points, and stake out straight from the drawing.',
      'فایل‌های DWG و DXF را باز کنید، روی خطوط و نقاط اسنپ کنید و مستقیم از روی نقشه پیاده‌سازی کنید.',
    ),
  },
  formats: {
    title: tr('Any format, in and out', 'هر فرمتی، ورودی و خروجی'),
    body: tr(
      'Points, lines and surfaces move freely between office and field — no conversions in between.',
      'نقاط، خطوط و سطوح آزادانه بین دفتر و محل جابه‌جا می‌شوند — بدون هیچ تبدیل واسطه‌ای.',
    ),
  },
  receivers: {
    title: tr('Works with your receiver', 'با گیرنده شما کار می‌کند'),
    body: tr(
      'Compatible with all popular RTK receivers — Trimble, Leica, South, CHCNAV, Emlid and more, over Bluetooth or serial.',
      'سازگار با همه گیرنده‌های RTK محبوب — تریمبل، لایکا، ساوت، CHCNAV، املید و بیشتر، از طریق بلوتوث یا سریال.',
    ),
  },
  ready: {
    title: tr('Ready to measure', 'آماده‌ی اندازه‌گیری'),
    body: tr(
      'Allow the essentials, connect your receiver, and start your first survey.',
      'دسترسی‌های لازم را فعال کنید، گیرنده را متصل کنید و اولین برداشت را شروع کنید.',
    ),
  },
}

/**
 * The Record type makes the compiler demand an entry for each kind, so a new kind can't be added
 * without its texts. Notifications need one even though they are listed from system level 33 only.
 * The order here has no effect, as the rows follow the checklist's list. A badge has to fit a
 * square of 34 pixels, hence four letters at most, and it is hidden from screen readers, so the
 * title must say everything. The description shows until there is an answer, whose text then takes
 * its place.
 */
export const permissionRows: Record<
  PermissionKind,
  { badge: string; title: ReturnType<typeof tr>; description: ReturnType<typeof tr> }
> = {
  location: {
    badge: 'GPS',
    title: tr('Location access', 'دسترسی موقعیت مکانی'),
    description: tr('Precise positioning on site', 'تعیین موقعیت دقیق در محل'),
  },
  bluetooth: {
    badge: 'BT',
    title: tr('Bluetooth receiver', 'گیرنده بلوتوث'),
    description: tr('Connect to your RTK rover', 'اتصال به روور RTK شما'),
  },
  files: {
    badge: 'FILE',
    title: tr('Files & storage', 'فایل‌ها و ذخیره‌سازی'),
    description: tr('Import and export project data', 'ورود و خروج داده‌های پروژه'),
  },
  notifications: {
    badge: 'BELL',
    title: tr('Notifications', 'اعلان‌ها'),
    description: tr('Survey and connection alerts', 'هشدارهای برداشت و اتصال'),
  },
  microphone: {
    badge: 'MIC',
    title: tr('Record audio', 'ضبط صدا'),
    description: tr('Voice notes on survey points', 'یادداشت صوتی روی نقاط برداشت'),
  },
  camera: {
    badge: 'CAM',
    title: tr('Camera', 'دوربین'),
    description: tr('Photos of survey points', 'عکس از نقاط برداشت'),
  },
}

/** What the slides show as an example; the same in both languages. */
export const sampleFormats = ['DXF', 'DWG', 'CSV', 'SHP', 'KML', 'KMZ', 'GPX', 'GeoJSON', 'LandXML', 'TXT']

/**
 * One entry is connected and the others are not, so the sample covers both states. The addresses
 * are for show: each has four pairs of digits where a real Bluetooth address has six, so none can
 * be used to connect.
 */
export const sampleReceivers = [
  { name: 'Trimble R12i', address: 'BT · 48:2C:A0:11', connected: true },
  { name: 'Leica GS18 T', address: 'BT · 9E:41:7B:D3', connected: false },
  { name: 'South Galaxy G7', address: 'BT · 5A:0F:C2:88', connected: false },
  { name: 'CHCNAV i93', address: 'BT · D1:66:3E:4A', connected: false },
  { name: 'Emlid Reach RS3', address: 'BT · 7C:B0:99:F5', connected: false },
]

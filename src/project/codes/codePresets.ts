import { type Text, tr } from '../../app/texts.ts'

/** The groups of quick codes. They are stored and exported as they stand, in both languages. */
export const codeGroups = [
  'Undefined',
  'Boundary',
  'Building',
  'Road',
  'Vegetation',
  'Utility',
  'Topo',
] as const

/** The colours that a quick code can have; the first is that of a new code. */
export const codeColors: readonly { argb: number; name: Text }[] = [
  { argb: 0xffe53935, name: tr('red', 'قرمز') },
  { argb: 0xffd81b60, name: tr('pink', 'صورتی') },
  { argb: 0xff8e24aa, name: tr('purple', 'بنفش') },
  { argb: 0xff5e35b1, name: tr('deep purple', 'بنفش تیره') },
  { argb: 0xff3949ab, name: tr('indigo', 'نیلی') },
  { argb: 0xff1e88e5, name: tr('blue', 'آبی') },
  { argb: 0xff039be5, name: tr('light blue', 'آبی روشن') },
  { argb: 0xff00acc1, name: tr('cyan', 'فیروزه‌ای') },
  { argb: 0xff00897b, name: tr('teal', 'سبزآبی') },
  { argb: 0xff43a047, name: tr('green', 'سبز') },
  { argb: 0xff7cb342, name: tr('light green', 'سبز روشن') },
  { argb: 0xfffdd835, name: tr('yellow', 'زرد') },
  { argb: 0xffffb300, name: tr('amber', 'کهربایی') },
  { argb: 0xfffb8c00, name: tr('orange', 'نارنجی') },
  { argb: 0xfff4511e, name: tr('deep orange', 'نارنجی تیره') },
  { argb: 0xff6d4c41, name: tr('brown', 'قهوه‌ای') },
  { argb: 0xff546e7a, name: tr('blue grey', 'خاکستری آبی') },
  { argb: 0xff000000, name: tr('black', 'سیاه') },
]

/*
 * Supplies the ellipsoids that an editor can offer, and makes and names the ones that a user
 * alters. A compact table of tuples is turned into definitions once, when the module loads. An
 * altered ellipsoid is a copy under one fixed English name, and that name is how the display
 * function recognises it and translates it.
 */
import { type Text, tr } from '../../app/texts.ts'
import type { EllipsoidDefinition } from '../../geodesy/coordinateSystem.ts'

/**
 * Each row holds the name, the semi-major axis in metres, the inverse flattening and a key, or
 * null where there is none. The key doesn't identify a row: CGCS2000 and GRS 1980 share `GRS80`
 * and both numbers. Nor do equal numbers mean equal keys: BeiJing54 has none, while Krassovsky has
 * `krass`. Only the names are distinct.
 */
const table: [name: string, a: number, rf: number, key: string | null][] = [
  ['BeiJing54', 6378245, 298.3, null],
  ['XiAn80', 6378140, 298.257, null],
  ['CGCS2000', 6378137, 298.257222101, 'GRS80'],
  ['MERIT 1983', 6378137, 298.257, 'MERIT'],
  ['Soviet Geodetic System 85', 6378136, 298.257, 'SGS85'],
  ['GRS 1980(IUGG, 1980)', 6378137, 298.257222101, 'GRS80'],
  ['IAU 1976', 6378140, 298.257, 'IAU76'],
  ['Airy 1830', 6377563.396, 299.3249646, 'airy'],
  ['Appl. Physics. 1965', 6378137, 298.25, 'APL4.9'],
  ['Naval Weapons Lab., 1965', 6378145, 298.25, 'NWL9D'],
  ['Modified Airy', 6377340.189, 299.3249646, 'mod_airy'],
  ['Andrae 1876 (Den., Iclnd.)', 6377104.43, 300, 'andrae'],
  ['Australian Natl & S. Amer. 1969', 6378160, 298.25, 'aust_SA'],
  ['Bessel 1841', 6377397.155, 299.1528128, 'bessel'],
  ['Bessel 1841 (Namibia)', 6377483.865, 299.1528128, 'bess_nam'],
  ['Clarke 1866', 6378206.4, 294.9786982, 'clrk66'],
  ['Clarke 1880 mod.', 6378249.145, 293.4663, 'clrk80'],
  ['Clarke 1880 (IGN).', 6378249.2, 293.4660212936269, 'clrk80ign'],
  ['Clarke 1880 (Benoit)', 6378300.789, 293.4663155, null],
  ['Clarke 1880 (RGS)', 6378249.145, 293.465, null],
  ['Clarke 1880 (Arc)', 6378249.145, 293.4663077, null],
  ['Clarke 1880 (SGA 1922)', 6378249.2, 293.46598, null],
  ['Comm. des Poids et Mesures 1799', 6375738.7, 334.29, 'CPM'],
  ['Delambre 1810 (Belgium)', 6376428, 311.5, 'delmbr'],
  ['Engelis 1985', 6378136.05, 298.2566, 'engelis'],
  ['Everest 1830', 6377276.345, 300.8017, 'evrst30'],
  ['Everest 1948', 6377304.063, 300.8017, 'evrst48'],
  ['Everest 1956', 6377301.243, 300.8017, 'evrst56'],
  ['Everest 1969', 6377295.664, 300.8017, 'evrst69'],
  ['Everest (Sabah & Sarawak)', 6377298.556, 300.8017, 'evrstSS'],
  ['Fischer (Mercury Datum) 1960', 6378166, 298.3, 'fschr60'],
  ['Fischer 1960', 6378155, 298.3, 'fschr60m'],
  ['Fischer 1968', 6378150, 298.3, 'fschr68'],
  ['Helmert 1906', 6378200, 298.3, 'helmert'],
  ['Hough', 6378270, 297, 'hough'],
  ['International 1909 (Hayford)', 6378388, 297, 'intl'],
  ['Krassovsky, 1942', 6378245, 298.3, 'krass'],
  ['Kaula 1961', 6378163, 298.24, 'kaula'],
  ['Lerch 1979', 6378139, 298.257, 'lerch'],
  ['Maupertius 1738', 6397300, 191, 'mprts'],
  ['New International 1967', 6378157.5, 298.24961539, 'new_intl'],
  ['Plessis 1817 (France)', 6376523, 308.64, 'plessis'],
  ['PZ-90', 6378136, 298.257839303, null],
  ['Southeast Asia', 6378155, 298.3000002, 'SEasia'],
  ['Walbeck', 6376896, 302.78, 'walbeck'],
  ['WGS 60', 6378165, 298.3, 'WGS60'],
  ['WGS 66', 6378145, 298.25, 'WGS66'],
  ['WGS 72', 6378135, 298.26, 'WGS72'],
  ['WGS 84', 6378137, 298.257223563, 'WGS84'],
]

/** The ellipsoids to choose from; WGS 84 is the last one. */
export const builtinEllipsoids: readonly EllipsoidDefinition[] = table.map(([name, a, rf, key]) => ({
  name,
  a,
  rf,
  key,
}))

/**
 * Stored in the definition as its name and compared with it later, so it is more than a label.
 * After a change of this text, definitions that carry the old one would be shown untranslated.
 */
const USER_DEFINED = 'User Defined'

/** An ellipsoid that has another axis or flattening than the one it begins with, and so no name of its own. */
export function userDefinedEllipsoid(
  from: EllipsoidDefinition,
  change: { a: number } | { rf: number },
): EllipsoidDefinition {
  // The order of the spreads matters: the change overrides the copied number, then name and key
  // override the copied ones. WGS 84 with `{ rf: 298 }` keeps 6378137 as its axis and loses the
  // key `WGS84`, which stands for other numbers. Altering the outcome again keeps the earlier
  // change.
  return { ...from, ...change, name: USER_DEFINED, key: null }
}

/**
 * Other names are returned as they are, the same in both languages.
 */
export function ellipsoidDisplayName({ name }: EllipsoidDefinition): Text {
  return name === USER_DEFINED ? tr(USER_DEFINED, 'تعریف‌شده توسط کاربر') : name
}

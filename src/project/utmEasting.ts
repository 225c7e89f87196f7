import { showConfirmDialog } from '../app/dialogs.ts'
import { tr } from '../app/texts.ts'

/**
 * Asks about a typed or imported UTM easting outside 100 to 900 km, which no place near its zone has: most often
 * easting and northing are swapped, and the point would lie near another continent. True when it is to be taken.
 */
export async function confirmUtmEasting(eastM: number): Promise<boolean> {
  if (eastM >= 100_000 && eastM <= 900_000) return true
  return showConfirmDialog({
    title: tr('Easting and northing swapped?', 'شرقی و شمالی جابه‌جا شده‌اند؟'),
    text: tr(
      `A UTM easting lies between 100000 and 900000 m. With ${eastM} this point would lie far away.`,
      `شرقی UTM بین 100000 و 900000 متر است. با \u200e${eastM} این نقطه بسیار دور خواهد بود.`,
    ),
    confirm: tr('Use it anyway', 'همین درست است'),
    cancel: tr('Correct it', 'اصلاح می‌کنم'),
    danger: true,
  })
}

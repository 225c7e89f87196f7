/*
 * Turns a caster's refusal into a text for the user by searching its status line for known
 * fragments.
 */
import { type Text, tr } from '../app/texts.ts'

/**
 * Fragments have to be in lower case, because the line is lowered before the search.
 */
const refusals: [fragment: string, text: Text][] = [
  ['401 unauthorized', tr('Wrong user name or password', 'نام کاربری یا رمز نادرست است')],
  ['404 not found', tr('Mount point not found on this caster', 'مانت‌پوینت در این کستر پیدا نشد')],
  ['409 conflict', tr('Account already in use elsewhere', 'این حساب جای دیگری در حال استفاده است')],
  ['500 internal server error', tr('Caster internal error', 'خطای داخلی کستر')],
  ['501 not implemented', tr('Caster does not support this request', 'کستر از این درخواست پشتیبانی نمی‌کند')],
  ['503 service unavailable', tr('Caster unavailable', 'کستر در دسترس نیست')],
]

/** A caster's status line in the user's words; undefined for one that is not known. */
export function casterRefusalText(statusLine: string): Text | undefined {
  // "HTTP/1.0 401 Unauthorized" becomes "http/1.0 401 unauthorized" and so contains the first
  // fragment.
  const line = statusLine.toLowerCase()
  return refusals.find(([fragment]) => line.includes(fragment))?.[1]
}

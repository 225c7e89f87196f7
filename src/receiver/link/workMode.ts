export type WorkMode = 'ROVER' | 'BASE' | 'STATIC'

/** The receiver's work mode from the families' different words for it; '' when it is none of the three. */
export function normaliseWorkMode(text: string): WorkMode | '' {
  const word = text.trim().toUpperCase()
  if (/^(ROV|MOBILE)/.test(word)) return 'ROVER'
  if (/^(BAS|REF)/.test(word)) return 'BASE'
  return word.startsWith('STA') ? 'STATIC' : ''
}

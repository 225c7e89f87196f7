import { numberFromText } from '../../app/numbers.ts'

/**
 * What the receiver holds is what was sent, as far as it tells: values between "|" or commas are compared one by one,
 * numbers as numbers and to the digits that were told, words without case unless they are names or passwords.
 * What it does not tell, as some keep their passwords to themselves, contradicts nothing.
 */
export function isHeldValue(wanted: string, held: string, isExact = false): boolean {
  const parts = held.split(/[|,]/)
  return wanted.split(/[|,]/).every((part, index) => {
    const told = parts[index] ?? ''
    return told === '' || (isExact ? told === part : isSame(part, told))
  })
}

/**
 * A setting that the receiver left without an answer is in force only if it tells the value. One part of several may be
 * missing: some keep the password to themselves.
 */
export function isToldValue(wanted: string, held: string): boolean {
  const told = held.split(/[|,]/)
  const parts = wanted.split(/[|,]/)
  const missing = parts.filter((part, index) => part !== '' && !told[index])
  return missing.length === 0 || (missing.length === 1 && parts.length > 1)
}

function isSame(wanted: string, held: string): boolean {
  const [a, b] = [numberFromText(wanted), numberFromText(held)]
  if (a === undefined || b === undefined) return wanted.trim().toUpperCase() === held.trim().toUpperCase()
  const decimals = held.split('.')[1]?.trim().length ?? 0
  // Three decimals are as fine as settings go; "460" is not 460.05.
  return Math.abs(a - b) <= (decimals >= 3 ? 0.5 * 10 ** -decimals : 0) + 1e-12
}

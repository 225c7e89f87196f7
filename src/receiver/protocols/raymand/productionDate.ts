const persianDate = new Intl.DateTimeFormat('en-u-ca-persian-nu-latn', {
  timeZone: 'UTC',
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
})

/** "14020101", a date of the Persian solar calendar, as "2023-03-21"; undefined when there is no such day. */
export function productionDate(text: string): string | undefined {
  const [, year, month, day] = /^\s*(\d{4})(\d\d)(\d\d)\s*$/.exec(text)?.map(Number) ?? []
  if (!(year >= 1200 && year <= 1600 && month >= 1 && month <= 12 && day >= 1 && day <= 31)) return undefined
  const dayOfYear = day + (month <= 7 ? (month - 1) * 31 : 186 + (month - 7) * 30)
  // The year begins on one of three days in March.
  for (const newYear of [20, 21, 22]) {
    const date = new Date(Date.UTC(year + 621, 2, newYear + dayOfYear - 1))
    if (isPersianDate(date, { year, month, day })) return date.toISOString().slice(0, 10)
  }
  return undefined
}

function isPersianDate(date: Date, wanted: Record<string, number>): boolean {
  return persianDate
    .formatToParts(date)
    .every(({ type, value }) => !(type in wanted) || Number(value) === wanted[type])
}

/** The name itself while no point has it, else "P2" and so on: two points of one name lead to the wrong stake. */
export function freeResultName(name: string, taken: ReadonlySet<string>): string {
  let free = name
  for (let number = 2; taken.has(free); number++) free = `${name}${number}`
  return free
}

/** So many names that go on behind the highest number in use: "P4", "P5". */
export function nextResultNames(beginning: string, count: number, taken: ReadonlySet<string>): string[] {
  let last = 0
  for (const name of taken) {
    const number = name.startsWith(beginning) ? name.slice(beginning.length) : ''
    if (/^\d{1,9}$/.test(number)) last = Math.max(last, Number(number))
  }
  return Array.from({ length: count }, (_, index) => `${beginning}${last + index + 1}`)
}

import { withNumberAdvanced } from '../app/numbers.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { codeTemplates } from '../project/codes/codeTemplates.ts'
import { surveyPointList } from '../project/pointStore.ts'
import { projectList } from '../project/projectList.ts'

/** What the next measured point is called. */
export const currentPointName = new ValueHolder('')

/** The code that the next measured point gets. */
export const currentPointCode = new ValueHolder('')

const defaultCodes = ['None', 'Tree', 'Pole', 'Building']

/** The codes of the active project's template, or a few common ones. */
export function codeSuggestions(): string[] {
  const template = codeTemplates.find(projectList.active?.code_template_id ?? '')
  const codes = new Set(template?.entries.map(({ code }) => code.trim()))
  codes.delete('')
  return codes.size > 0 ? [...codes] : defaultCodes
}

/** The names of the last points, at most ten, the newest first. */
export function recentPointNames(): string[] {
  const names = new Set<string>()
  for (const { name } of surveyPointList.value.toReversed()) {
    if (name !== '') names.add(name)
    if (names.size === 10) break
  }
  return [...names]
}

/** Counts a name up in its own digits: 009 becomes 010, A9 A10, ۱۲ ۱۳, and a name without a number gets a 1. */
export function nextPointName(name: string): string {
  return withNumberAdvanced(name, 1) ?? `${name}1`
}

/** So many free names: the numbers behind the largest one that is a point's whole name. */
export function nextNumericPointNames(count: number): string[] {
  const numbers = surveyPointList.value.map(({ name }) => (/^\s*\d{1,15}\s*$/.test(name) ? Number(name) : 0))
  const last = numbers.reduce((largest, number) => Math.max(largest, number), 0)
  return Array.from({ length: count }, (_, index) => String(last + index + 1))
}

/** Goes on from the project's last point: the next name that no point has, and its code if it has one. */
function updateNextPointNameFromLastPoint(): void {
  const last = surveyPointList.value.at(-1)
  if (!last) return
  const taken = new Set(surveyPointList.value.map(({ name }) => name))
  let next = nextPointName(last.name)
  while (taken.has(next)) next = nextPointName(next)
  currentPointName.value = next
  if (last.code !== '') currentPointCode.value = last.code
}

let openScreens = 0
let namedProject: string | undefined
let stopFollowing: (() => void) | undefined

/**
 * Gives the next point its name and code, and counts on with every point that joins the project. To be called by
 * each screen that measures when it opens; the answer is to be called when it closes.
 */
export function startSurveySession(): () => void {
  if (openScreens++ === 0) {
    beginNames()
    let length = surveyPointList.value.length
    stopFollowing = surveyPointList.addListener(() => {
      const before = length
      length = surveyPointList.value.length
      if (projectList.activeId !== namedProject) beginNames()
      else if (length > before) updateNextPointNameFromLastPoint()
    })
  }
  return () => {
    if (--openScreens === 0) stopFollowing?.()
  }
}

function beginNames(): void {
  if (namedProject !== projectList.activeId) {
    // The names of one project mean nothing in another.
    namedProject = projectList.activeId
    currentPointName.value = ''
    currentPointCode.value = ''
  }
  currentPointName.value ||= '1'
  currentPointCode.value ||= codeSuggestions()[0]
  updateNextPointNameFromLastPoint()
}

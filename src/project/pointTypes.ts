/** How points came about, as exports offer to choose them and maps tell them apart. */
export const pointTypeGroups = ['Survey', 'Input', 'Calculate', 'Import'] as const
export type PointTypeGroup = (typeof pointTypeGroups)[number]

const groups: Record<string, PointTypeGroup> = {
  import: 'Import',
  cogo: 'Calculate',
  calculate: 'Calculate',
  input: 'Input',
  manual: 'Input',
}

/** The group of a point's stored type; what no other group claims was surveyed. */
export function pointTypeGroup(type: string): PointTypeGroup {
  return groups[type.toLowerCase()] ?? 'Survey'
}

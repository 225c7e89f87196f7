/** What a picked point can lock onto in a drawing. */
export const snapKinds = [
  'endPoint',
  'midPoint',
  'center',
  'node',
  'intersection',
  'dropFoot',
  'nearest',
  'anyPoint',
] as const
export type SnapKind = (typeof snapKinds)[number]

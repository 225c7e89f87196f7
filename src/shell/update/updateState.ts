/** How far the installation of a new version has come. */
export type UpdateState = 'idle' | 'downloading' | 'installing' | 'installerDismissed' | 'error'

/** A running download is not left by accident, and a mandatory version not put off before it was fetched. */
export function mayLeaveUpdate(state: UpdateState, isMandatory: boolean): boolean {
  return state !== 'downloading' && !(state === 'idle' && isMandatory)
}

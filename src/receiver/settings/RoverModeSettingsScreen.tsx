/*
 * Shows the rover mode form on the shared settings page and hands `close` through.
 */
import type { ScreenProps } from '../../app/navigation.ts'
import { roverModeForm } from './roverModeForm.tsx'
import { SettingsFormScreen } from './SettingsFormScreen.tsx'

export default function RoverModeSettingsScreen({ close }: ScreenProps) {
  return <SettingsFormScreen form={roverModeForm} close={close} />
}

/*
 * Puts the settings form of dotted-key receivers on a page, leaving all the work to
 * SettingsFormScreen.
 */
import type { ScreenProps } from '../../app/navigation.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import { dottedDeviceForm } from './deviceSettingsForm.ts'

export default function EsuDeviceSettingsScreen({ close }: ScreenProps) {
  return <SettingsFormScreen form={dottedDeviceForm} close={close} />
}

/*
 * Puts the common device form into the shared form screen and hands on the close function.
 */
import type { ScreenProps } from '../../app/navigation.ts'
import { commonDeviceForm } from './commonDeviceForm.ts'
import { SettingsFormScreen } from './SettingsFormScreen.tsx'

export default function GenericDeviceSettingsScreen({ close }: ScreenProps) {
  return <SettingsFormScreen form={commonDeviceForm} close={close} />
}

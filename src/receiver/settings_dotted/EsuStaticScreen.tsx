import type { ScreenProps } from '../../app/navigation.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import { dottedStaticForm } from './staticForm.ts'

/** Prepares a static session of a dotted-key receiver. */
export default function EsuStaticScreen({ close }: ScreenProps) {
  return <SettingsFormScreen form={dottedStaticForm} close={close} />
}

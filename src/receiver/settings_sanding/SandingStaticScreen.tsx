import type { ScreenProps } from '../../app/navigation.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import { sandingStaticForm } from './staticForm.tsx'

/** Sets a SANDING receiver up for a static session, and ends its recording. */
export default function SandingStaticScreen({ close }: ScreenProps) {
  return <SettingsFormScreen form={sandingStaticForm} close={close} />
}

import type { ScreenProps } from '../../app/navigation.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import type { SandingRoverProfile } from '../settings/savedConfigurations.ts'
import { sandingRoverForm } from './roverForm.tsx'

/** Sets a SANDING receiver up as a rover that gets its corrections over `link`, or edits a saved configuration. */
export default function SandingRoverFormScreen({
  args: { link, edited },
  close,
}: ScreenProps<{ link?: string; edited?: SandingRoverProfile }>) {
  return (
    <SettingsFormScreen form={sandingRoverForm} start={link ? { link } : {}} edited={edited} close={close} />
  )
}

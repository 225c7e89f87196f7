import type { ScreenProps } from '../../app/navigation.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import type { EsuRoverProfile } from '../settings/savedConfigurations.ts'
import { dottedRoverForm } from './roverForm.tsx'

/** Sets a dotted-key receiver up as a rover that uses `link`, or edits a saved configuration. */
export default function EsuRoverFormScreen({
  args: { link, edited },
  close,
}: ScreenProps<{ link?: string; edited?: EsuRoverProfile }>) {
  return (
    <SettingsFormScreen form={dottedRoverForm} start={link ? { link } : {}} edited={edited} close={close} />
  )
}

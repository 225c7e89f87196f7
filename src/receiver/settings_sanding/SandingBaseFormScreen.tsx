import type { ScreenProps } from '../../app/navigation.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import type { SandingBaseProfile } from '../settings/savedConfigurations.ts'
import { sandingBaseForm } from './baseForm.tsx'

/** Sets a SANDING receiver up as a base that uses `link`, or edits a saved configuration. */
export default function SandingBaseFormScreen({
  args: { link, edited },
  close,
}: ScreenProps<{ link?: string; edited?: SandingBaseProfile }>) {
  return (
    <SettingsFormScreen form={sandingBaseForm} start={link ? { link } : {}} edited={edited} close={close} />
  )
}

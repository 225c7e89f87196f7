import type { ScreenProps } from '../../app/navigation.ts'
import { SettingsFormScreen } from '../settings/SettingsFormScreen.tsx'
import type { EsuBaseProfile } from '../settings/savedConfigurations.ts'
import { dottedBaseForm } from './baseForm.tsx'

/** Sets a dotted-key receiver up as a base that uses `link`, or edits a saved configuration. */
export default function EsuBaseFormScreen({
  args: { link, edited },
  close,
}: ScreenProps<{ link?: string; edited?: EsuBaseProfile }>) {
  return (
    <SettingsFormScreen form={dottedBaseForm} start={link ? { link } : {}} edited={edited} close={close} />
  )
}

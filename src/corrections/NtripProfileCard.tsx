/*
 * Sums up the active NTRIP profile in a card, or asks for a choice when there is none; a tap on
 * either form opens the profiles. The store is watched through useNotified, so the card follows a
 * change of the active profile.
 */
import CellTower from '@mui/icons-material/CellTower'
import { openScreen } from '../app/navigation.ts'
import { tr } from '../app/texts.ts'
import { SectionCard, SummaryCard } from '../app/ui/cards.tsx'
import { useNotified } from '../app/ui/hooks.tsx'
import { ValueRow } from '../app/ui/rows.tsx'
import {
  builtinProfileHasOwnCredentials,
  ntripProfileDisplayName,
  ntripProfileStore,
} from './ntripProfiles.ts'

/** The active caster, for pages that set up a rover; a tap opens all of them. */
export function NtripProfileCard() {
  const profile = useNotified(ntripProfileStore, () => ntripProfileStore.active)
  const choose = () => void openScreen('ntripProfiles')
  if (!profile) {
    return (
      <SectionCard>
        <ValueRow
          icon={CellTower}
          title={tr(
            'No NTRIP profile selected — tap to choose',
            'پروفایل NTRIP انتخاب نشده — برای انتخاب ضربه بزنید',
          )}
          onClick={choose}
        />
      </SectionCard>
    )
  }
  // The password appears as six stars whatever its length, and an empty one stays empty. For a
  // built-in profile with its own login the rows are left out, and the title alone names it.
  const { id, host, port, user, pass } = profile
  return (
    <SummaryCard
      label={tr('Connecting Mode: NTRIP', 'حالت اتصال: NTRIP')}
      title={ntripProfileDisplayName(profile)}
      rows={
        // Address and login of a caster that brings them are nobody's concern.
        builtinProfileHasOwnCredentials(id)
          ? []
          : [
              [tr('Host', 'هاست'), host],
              [tr('Port', 'پورت'), port],
              [tr('User', 'نام کاربری'), user],
              [tr('Password', 'رمز عبور'), pass && '******'],
            ]
      }
      onClick={choose}
    />
  )
}

/*
 * Shows the mount point of a rover's caster and lets the user fetch the caster's streams and pick
 * another. The button and the row start the same path: check the host, fetch the streams through
 * the datalink in force, let the user pick, then hand the choice to onPick or save it in the
 * profile. The busy state comes from useStreamPicker and blocks a second fetch.
 */
import CellTower from '@mui/icons-material/CellTower'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import { showMessage } from '../app/messages.ts'
import { tr } from '../app/texts.ts'
import { SectionCard } from '../app/ui/cards.tsx'
import { useNotified, useText } from '../app/ui/hooks.tsx'
import { ValueRow } from '../app/ui/rows.tsx'
import type { DatalinkKind } from '../receiver/protocols/capabilities.ts'
import { hostProblem } from './casterAddress.ts'
import { type NtripCasterEntry, ntripProfileStore, saveNtripProfile } from './ntripProfiles.ts'
import { fetchStreamsFor } from './receiverStreams.ts'
import { useStreamPicker } from './useStreamPicker.tsx'

/**
 * The mount point of a rover's caster, for pages that set one up: of the active profile, unless the page has a caster
 * of its own. `datalink` is the one that is in force on the page (`effectiveRoverDatalink`): a receiver that uses its own
 * modem asks the caster itself.
 */
export function MountpointSettings({
  datalink,
  caster,
  onPick,
}: {
  datalink: DatalinkKind
  caster?: Omit<NtripCasterEntry, 'id' | 'label'>
  /**
   * With onPick the page keeps the choice itself, and no profile is written here.
   */
  onPick?: (mountpoint: string) => void
}) {
  const t = useText()
  const active = useNotified(ntripProfileStore, () => ntripProfileStore.active)
  const profile = caster ?? active
  const { isFetching, pickStream } = useStreamPicker()

  async function fetchRoverMountpoints(): Promise<void> {
    // The row stays tappable while the button is disabled, so a second tap has to be stopped here.
    if (isFetching) return
    if (!profile || hostProblem(profile.host)) {
      showMessage(tr('Please enter Host and Port first', 'لطفاً ابتدا هاست و پورت را وارد کنید'), {
        kind: 'error',
      })
      return
    }
    const mountpoint = await pickStream(
      (signal) => fetchStreamsFor(datalink, profile, signal),
      profile.mountpoint,
    )
    if (mountpoint === undefined) return
    if (onPick) return onPick(mountpoint)
    // The profile is looked up again after the wait: edits made meanwhile are kept, since only the
    // mount point is replaced, and a profile deleted by then is not brought back.
    const latest = active && ntripProfileStore.find(active.id)
    if (latest) await saveNtripProfile({ ...latest, mountpoint })
  }

  return (
    <SectionCard
      title={tr('Mountpoint Settings', 'تنظیمات مانت‌پوینت')}
      action={
        <Button
          variant="outlined"
          disabled={isFetching}
          onClick={() => void fetchRoverMountpoints()}
          sx={{ minWidth: 88 }}
        >
          {isFetching ? (
            <CircularProgress size={18} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
          ) : (
            t(tr('Get', 'دریافت'))
          )}
        </Button>
      }
    >
      <ValueRow
        icon={CellTower}
        title={tr('Mountpoint', 'مانت‌پوینت')}
        value={profile?.mountpoint.trim() || tr('(not set)', '(تنظیم نشده)')}
        onClick={() => void fetchRoverMountpoints()}
      />
    </SectionCard>
  )
}

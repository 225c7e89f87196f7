/*
 * Lists the caster entries and lets the user choose, add, edit or delete them. The list and the
 * active entry are both read from ntripProfileStore through useNotified, so what the editor or the
 * delete dialog changes there comes back through the store rather than as a return value. A tap on
 * a row makes it active, but not while NTRIP is running. Edit and delete sit in the title bar and
 * act on the active entry, so another entry has to be made active first. Entries without a host
 * stay visible at the end, but cannot be chosen.
 */
import Add from '@mui/icons-material/Add'
import CellTower from '@mui/icons-material/CellTower'
import CheckCircle from '@mui/icons-material/CheckCircle'
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import EditOutlined from '@mui/icons-material/EditOutlined'
import NotificationsActive from '@mui/icons-material/NotificationsActiveOutlined'
import NotificationsOff from '@mui/icons-material/NotificationsOffOutlined'
import PersonOutlined from '@mui/icons-material/PersonOutlined'
import VerifiedOutlined from '@mui/icons-material/VerifiedOutlined'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { showConfirmDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen } from '../../app/navigation.ts'
import { textIn, tr } from '../../app/texts.ts'
import { ActiveCard } from '../../app/ui/ActiveCard.tsx'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useSetting, useText } from '../../app/ui/hooks.tsx'
import { SettingsIconBadge } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'
import { isNtripRunning } from '../correctionState.ts'
import {
  deleteNtripProfile,
  hasNoHost,
  isBuiltinCasterEntry,
  type NtripCasterEntry,
  ntripProfileDisplayName,
  ntripProfileRowSubtitle,
  ntripProfileStore,
  setActiveNtripProfile,
} from '../ntripProfiles.ts'
import { NtripErrorBanner } from '../status_panel/NtripErrorBanner.tsx'
import { NtripStatusPanel } from '../status_panel/NtripStatusPanel.tsx'

/** All casters; the active one feeds the receiver. */
export default function NtripProfilesScreen() {
  // Read through the hook, not straight from the store, so that the screen renders again when the
  // store notifies.
  const profiles = useNotified(ntripProfileStore, () => ntripProfileStore.records)
  // May be undefined; the edit and delete actions are then disabled.
  const active = useNotified(ntripProfileStore, () => ntripProfileStore.active)
  // A built-in caster that this installation does not know is of no use: the others come first.
  const shown = [...profiles.filter((profile) => !hasNoHost(profile)), ...profiles.filter(hasNoHost)]
  // For a built-in entry the editor locks name, host and port, hence the narrower wording.
  const editLabel =
    active && isBuiltinCasterEntry(active)
      ? tr('Edit credentials', 'ویرایش اطلاعات ورود')
      : tr('Edit', 'ویرایش')

  // Since every() is true for an empty list, the empty state appears both with no entries at all
  // and with only entries that lack a host; in the second case their rows still follow below it. A
  // row is active when it is the same object as the store's active record, so a copy of that
  // record would not match. Built-in entries cannot be deleted here.
  return (
    <Screen
      title={tr('NTRIP profiles', 'پروفایل‌های NTRIP')}
      titleFrame={NtripErrorBanner}
      actions={
        <>
          <CorrectionAlarmAction />
          <IconAction
            icon={EditOutlined}
            label={editLabel}
            disabled={!active}
            onClick={() => openNtripProfileEditor(active)}
          />
          <IconAction
            icon={DeleteOutlined}
            label={tr('Delete', 'حذف')}
            disabled={!active || isBuiltinCasterEntry(active)}
            onClick={() => active && void confirmDeleteNtripProfile(active)}
          />
        </>
      }
      footer={
        <ActionBar>
          <MainActionButton
            icon={Add}
            label={tr('Add new NTRIP', 'افزودن NTRIP جدید')}
            onClick={() => openNtripProfileEditor()}
          />
        </ActionBar>
      }
    >
      <NtripStatusPanel />
      {profiles.every(hasNoHost) && (
        <EmptyState
          icon={CellTower}
          title={tr('No NTRIP profiles yet', 'هنوز پروفایل NTRIP وجود ندارد')}
          text={tr(
            'Add an NTRIP caster (host, port, mount-point, credentials) and activate it to enable RTK corrections.',
            'یک کستر NTRIP (هاست، پورت، مانت‌پوینت، اطلاعات ورود) اضافه کرده و آن را فعال کنید تا تصحیحات RTK فعال شود.',
          )}
        />
      )}
      {shown.map((profile) => (
        <NtripProfileRow key={profile.id} profile={profile} isActive={profile === active} />
      ))}
    </Screen>
  )
}

/**
 * Without a profile the editor starts a new entry. Its answer is dropped, because the list learns
 * of a saved entry from the store.
 */
function openNtripProfileEditor(profile?: NtripCasterEntry): void {
  void openScreen('ntripProfileEditor', { profile })
}

/**
 * Takes the profile as an argument, so the one named in the question is also the one deleted, even
 * if another becomes active while the dialog is open.
 */
async function confirmDeleteNtripProfile(profile: NtripCasterEntry): Promise<void> {
  // Still a text in several languages; textIn picks the matching one for each half of the
  // question, so an English sentence does not get a Persian name.
  const name = ntripProfileDisplayName(profile)
  const isSure = await showConfirmDialog({
    title: tr('Delete NTRIP profile?', 'حذف پروفایل NTRIP؟'),
    text: tr(
      `"${textIn('en', name)}" will be permanently removed.`,
      `«${textIn('fa', name)}» برای همیشه حذف خواهد شد.`,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  // Any falsy answer leaves the entry alone.
  if (isSure) await deleteNtripProfile(profile.id)
}

/**
 * Switches the correction alarm setting from the title bar. It is independent of the entries and
 * works with none active.
 */
function CorrectionAlarmAction() {
  // A setting without a value counts as on, so the alarm is muted only after someone switched it
  // off.
  const [isOn = true, setIsOn] = useSetting('ntrip_alarm_enabled', 'flag')
  // Icon and label tell the present state, and a press flips it: with no value stored, isOn is
  // true and the first press writes false.
  return (
    <IconAction
      icon={isOn ? NotificationsActive : NotificationsOff}
      label={
        isOn
          ? tr('Correction alarm on', 'هشدار تصحیحات روشن است')
          : tr('Correction alarm muted', 'هشدار تصحیحات بی‌صدا است')
      }
      onClick={() => void setIsOn(!isOn)}
    />
  )
}

/**
 * Changes the active entry, or tells why it may not be changed now.
 */
function chooseNtripProfile(profile: NtripCasterEntry): void {
  // Asked before the ids are compared, so during a connection even a tap on the active row brings
  // the message. Without this check the active entry could change while the connection still uses
  // the earlier one.
  if (isNtripRunning()) {
    // Only informs; the connection is not ended from here, and the tap is not remembered for
    // later.
    showMessage(
      tr('Disconnect NTRIP to change the active profile', 'برای تغییر پروفایل فعال، اتصال NTRIP را قطع کنید'),
    )
  } else if (profile.id !== ntripProfileStore.activeId) void setActiveNtripProfile(profile.id)
}

/**
 * One entry of the list. Its whole surface is a single button, so editing and deleting have no
 * place in the row.
 */
function NtripProfileRow({ profile, isActive }: { profile: NtripCasterEntry; isActive: boolean }) {
  const t = useText()
  // Disables and dims the row, replaces its subtitle with the reason, and hides the user name.
  const isOff = hasNoHost(profile)
  // A user name of nothing but spaces becomes '', and its line is left out.
  const user = profile.user.trim()
  // The contents are spans because a button may not hold block elements. Names, addresses and user
  // names stand in bdi, so that left-to-right text does not disturb the order of a right-to-left
  // line, or the reverse.
  return (
    <ActiveCard isActive={isActive}>
      <ButtonBase
        disabled={isOff}
        onClick={() => chooseNtripProfile(profile)}
        aria-current={isActive}
        sx={{
          flex: 1,
          minWidth: 0,
          p: 1.25,
          gap: 1.5,
          justifyContent: 'flex-start',
          textAlign: 'start',
          '&.Mui-disabled': { opacity: 0.55 },
        }}
      >
        <SettingsIconBadge
          icon={isActive ? CheckCircle : CellTower}
          round
          {...(isActive && { color: '#fff', background: colors.primary })}
        />
        <Box component="span" sx={{ flex: 1, minWidth: 0, display: 'grid', gap: 0.25 }}>
          <Box component="span" sx={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 0.75 }}>
            <Typography component="span" variant="subtitle1" sx={atMostLines(2)}>
              <bdi>{t(ntripProfileDisplayName(profile))}</bdi>
            </Typography>
            {isActive && <Badge text={tr('ACTIVE', 'فعال')} color={colors.primary} />}
            {isBuiltinCasterEntry(profile) && (
              <Badge icon={VerifiedOutlined} text={tr('BUILT-IN', 'پیش‌ساخته')} />
            )}
          </Box>
          <Typography component="span" variant="body2" color="textSecondary" sx={atMostLines(2)}>
            <bdi>
              {t(
                isOff
                  ? tr('Its address is not set in this installation', 'نشانی آن در این نصب تنظیم نشده است')
                  : ntripProfileRowSubtitle(profile),
              )}
            </bdi>
          </Typography>
          {user && !isOff && (
            <Typography
              component="span"
              variant="body2"
              color="textSecondary"
              sx={{ display: 'flex', alignItems: 'center', gap: 0.5 }}
            >
              <PersonOutlined aria-hidden sx={{ fontSize: 16 }} />
              <bdi>{user}</bdi>
            </Typography>
          )}
        </Box>
      </ButtonBase>
    </ActiveCard>
  )
}

/*
 * Lists the TCP servers of tcpServerProfileStore and changes them there. A tap on a row makes that
 * server active, while each row has its own buttons for editing and deleting. Adding and editing
 * share one dialog, which keeps its input to itself until it passes the checks and then writes a
 * whole record to the store. The screen follows the store through useNotified, so neither the
 * dialog nor the rows report anything back to it.
 */
import Add from '@mui/icons-material/Add'
import CheckCircle from '@mui/icons-material/CheckCircle'
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import Dns from '@mui/icons-material/DnsOutlined'
import EditOutlined from '@mui/icons-material/EditOutlined'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { newTimestampId } from '../../app/ids.ts'
import { openDialog } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActiveCard } from '../../app/ui/ActiveCard.tsx'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { LtrField } from '../../app/ui/NumberField.tsx'
import { SettingsIconBadge } from '../../app/ui/rows.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'
import { addressText, hostProblem, portProblem, readHost, readPort } from '../casterAddress.ts'
import {
  setActiveTcpServerProfile,
  type TcpServerProfile,
  tcpServerProfileDisplayName,
  tcpServerProfileStore,
} from '../tcpServers.ts'

/** Servers that stream corrections without any request; the active one feeds the receiver. */
export default function TcpServersScreen() {
  // Records and active id are watched separately, so a change of either one redraws the list.
  const servers = useNotified(tcpServerProfileStore, () => tcpServerProfileStore.records)
  const activeId = useNotified(tcpServerProfileStore, () => tcpServerProfileStore.activeId)
  // Rows are matched by id rather than by object, so a record that was replaced under the same id
  // keeps its mark as the active one.
  return (
    <Screen
      title={tr('TCP servers', 'سرورهای TCP')}
      footer={
        <ActionBar>
          <MainActionButton
            icon={Add}
            label={tr('Add', 'افزودن')}
            onClick={() => showTcpServerEditDialog()}
          />
        </ActionBar>
      }
    >
      {servers.length === 0 && (
        <EmptyState icon={Dns} title={tr('No TCP servers yet', 'هنوز سرور TCP وجود ندارد')} />
      )}
      {servers.map((server) => (
        <TcpServerRow key={server.id} server={server} isActive={server.id === activeId} />
      ))}
    </Screen>
  )
}

/**
 * One server with its actions. The edit and delete buttons stand beside the large button and not
 * inside it: buttons must not be nested, and a tap on them would otherwise choose the server as
 * well.
 */
function TcpServerRow({ server, isActive }: { server: TcpServerProfile; isActive: boolean }) {
  const t = useText()
  // Also goes into the labels of both icon buttons, so that a screen reader can tell the rows'
  // buttons apart.
  const name = tcpServerProfileDisplayName(server)
  // Choosing a server here does not ask whether a connection is running, unlike the list of NTRIP
  // profiles. A server whose address text is empty shows a note in its place but can still be
  // tapped.
  return (
    <ActiveCard isActive={isActive}>
      <ButtonBase
        onClick={() => void setActiveTcpServerProfile(server.id)}
        aria-current={isActive}
        sx={{ flex: 1, minWidth: 0, p: 1.25, gap: 1.5, justifyContent: 'flex-start', textAlign: 'start' }}
      >
        <SettingsIconBadge
          icon={isActive ? CheckCircle : Dns}
          round
          {...(isActive && { color: '#fff', background: colors.primary })}
        />
        <Box component="span" sx={{ minWidth: 0 }}>
          <Typography component="span" variant="subtitle1" sx={atMostLines(2)}>
            <bdi>{t(name)}</bdi>
          </Typography>
          <Typography component="span" variant="body2" color="textSecondary" sx={atMostLines(2)}>
            <bdi>{addressText(server) || t(tr('(no address)', '(بدون نشانی)'))}</bdi>
          </Typography>
        </Box>
      </ButtonBase>
      <IconAction
        icon={EditOutlined}
        label={joinTexts(tr('Edit', 'ویرایش'), ': ', name)}
        onClick={() => showTcpServerEditDialog(server)}
      />
      <IconAction
        icon={DeleteOutlined}
        label={joinTexts(tr('Delete', 'حذف'), ': ', name)}
        onClick={() => void tcpServerProfileStore.delete(server.id)}
      />
    </ActiveCard>
  )
}

/** Adds a server, or changes one; either becomes the active one. */
export function showTcpServerEditDialog(server?: TcpServerProfile): void {
  // The dialog reads the server only when it is first drawn; later changes to the record do not
  // reach the open fields.
  void openDialog((close) => <TcpServerDialog server={server} close={close} />)
}

/**
 * Holds the input as plain strings until it is saved. Leaving by close alone writes nothing to the
 * store.
 */
function TcpServerDialog({ server, close }: { server?: TcpServerProfile; close: () => void }) {
  const t = useText()
  const [label, setLabel] = useState(server?.label ?? '')
  const [host, setHost] = useState(server?.host ?? '')
  const [port, setPort] = useState(server?.port ?? '')
  // Problems are worked out from the start but shown only after the first attempt to save. From
  // then on the marks follow each keystroke, so they vanish as soon as the input is right.
  const [isChecked, setIsChecked] = useState(false)

  // An empty host gets its own text here, so hostProblem sees only input with something in it.
  // Spaces alone count as empty: "  " leads to the request to enter an address.
  const isMissing = host.trim() === ''
  const wrongHost = isMissing ? tr('Enter an IP / host', 'یک IP یا هاست وارد کنید') : hostProblem(host)
  // Has to reject whatever readPort cannot read, because save() turns the result into a string
  // with no fallback.
  const wrongPort = portProblem(port)

  // Runs on each submit of the dialog. The label is not checked and may be empty.
  async function save(): Promise<void> {
    setIsChecked(true)
    // The dialog stays open, and the marks that were just switched on tell what is wrong.
    if (wrongHost || wrongPort) return
    // A known id replaces that server's record, a new one adds a record. Host and port are stored
    // as their read functions give them, not as typed.
    await tcpServerProfileStore.upsert({
      id: server?.id ?? newTimestampId(),
      label: label.trim(),
      host: readHost(host),
      port: String(readPort(port)),
    })
    // Comes after the await, so the dialog does not close before the store has finished.
    close()
  }

  // Each problem sets both the error mark and the text below its field. Before the first attempt
  // isChecked makes both false, and no text is drawn.
  return (
    <DialogFrame
      title={server ? tr('Edit TCP server', 'ویرایش سرور TCP') : tr('Add TCP server', 'افزودن سرور TCP')}
      onSubmit={() => void save()}
      buttons={<DialogButtons close={close} />}
    >
      <TextField
        autoFocus
        label={t(tr('Name', 'نام'))}
        value={label}
        onChange={(event) => setLabel(event.target.value)}
        slotProps={{ htmlInput: { dir: 'auto', autoComplete: 'off' } }}
      />
      <LtrField
        label={t(tr('IP / Host', 'IP / هاست'))}
        value={host}
        onChange={(event) => setHost(event.target.value)}
        error={isChecked && wrongHost !== undefined}
        helperText={isChecked && wrongHost && t(wrongHost)}
        slotProps={{
          htmlInput: { dir: 'ltr', inputMode: 'url', autoComplete: 'off', autoCapitalize: 'none' },
        }}
      />
      <LtrField
        label={t(tr('Port', 'پورت'))}
        value={port}
        onChange={(event) => setPort(event.target.value)}
        error={isChecked && wrongPort !== undefined}
        helperText={isChecked && wrongPort && t(wrongPort)}
        slotProps={{ htmlInput: { dir: 'ltr', inputMode: 'numeric', autoComplete: 'off' } }}
      />
    </DialogFrame>
  )
}

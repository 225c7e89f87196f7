/*
 * Shows what a dotted-key receiver reports about itself as a rover and leads to the form that
 * changes it. `readRoverState` gathers the receiver's values into one snapshot, and the data link
 * in it, translated by `roverLinkOf`, decides which card is drawn, which rows `linkRows` adds and
 * which tile is marked. When corrections come through the phone, `PhoneCorrectionsPanel` replaces
 * the card, because their state is known on this device. Tapping the card or a tile opens the form
 * with that link.
 */
import CloudDownload from '@mui/icons-material/CloudDownload'
import PhoneAndroid from '@mui/icons-material/PhoneAndroid'
import PortableWifiOff from '@mui/icons-material/PortableWifiOff'
import RadioRounded from '@mui/icons-material/RadioRounded'
import SettingsInputAntenna from '@mui/icons-material/SettingsInputAntenna'
import { openScreen } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SummaryCard } from '../../app/ui/cards.tsx'
import { useNotified, useValue } from '../../app/ui/hooks.tsx'
import {
  correctionProtocol,
  correctionStatusText,
  correctionsExpected,
} from '../../corrections/correctionState.ts'
import { ntripProfileStore } from '../../corrections/ntripProfiles.ts'
import { phoneCorrectionByteCount, phoneCorrectionLastDataMs } from '../../corrections/phoneCorrections.ts'
import { ReceiverStatusPanel } from '../../corrections/status_panel/ReceiverStatusPanel.tsx'
import { normaliseWorkMode } from '../link/workMode.ts'
import { ModeOverview } from '../settings/ModeOverview.tsx'
import { networkTexts } from '../settings/networkRows.ts'
import { esuRoverConfigurations, readReceiverNetwork } from '../settings/savedConfigurations.ts'
import { workModeText } from '../settings/workModeText.ts'
import { useDriverState } from '../status/useDriverState.tsx'
import { currentDottedValue } from './dottedReceiver.ts'
import { reportedRadio } from './dottedRows.ts'
import { offeredRoverLinks, roverLinkCodes, roverLinkOf } from './roverCommands.ts'
import { dottedRoverForm, roverLinkText } from './roverForm.tsx'
import { forgetRoverServer } from './roverServer.ts'

/**
 * Keyed by the link names that `offeredRoverLinks` returns. The cast where the tiles are built
 * hides a missing entry from the type checker: such a tile would have a title but no icon, colour
 * or description.
 */
const tiles = {
  deviceInternet: {
    icon: CloudDownload,
    color: '#1B7F3B',
    description: tr(
      'RTK receives differential data by RTK built-in network',
      'گیرنده تصحیحات را از طریق شبکه داخلی خود دریافت می‌کند',
    ),
  },
  phoneInternet: {
    icon: PhoneAndroid,
    color: '#6750A4',
    description: tr(
      'Receive differential data through the phone data connection',
      'دریافت تصحیحات از طریق اینترنت گوشی',
    ),
  },
  internalRadio: {
    icon: RadioRounded,
    color: '#3D6DEB',
    description: tr(
      'RTK receives differential data through the Internal Radio',
      'گیرنده تصحیحات را از طریق رادیو داخلی دریافت می‌کند',
    ),
  },
  externalRadio: {
    icon: SettingsInputAntenna,
    color: '#1976A8',
    description: tr(
      'RTK receives differential data through the External Radio',
      'گیرنده تصحیحات را از طریق رادیو خارجی دریافت می‌کند',
    ),
  },
  none: { icon: PortableWifiOff, color: '#5B6B78', description: tr('Other', 'سایر') },
}

/** What the receiver tells of itself as a rover. */
export function readRoverState() {
  // The raw mode serves twice: normalised for the decision, as text for the row. Of the login,
  // only the part before the first `|` is kept, so `M1|secret` gives `M1` and the password never
  // reaches the page.
  const mode = currentDottedValue('DEVICE.SYS_MODE')
  const value = (key: string) => currentDottedValue(key).trim()
  return {
    isRover: normaliseWorkMode(mode) === 'ROVER',
    mode: workModeText(mode),
    datalink: value('DEVICE.CUR_DATALINK'),
    available: value('DEVICE.AVAILABLE_DATALINK').toUpperCase(),
    caster: ['NETWORK.ADDR', 'NETWORK.PORT', 'NETWORK.MOUNTPOINT'].map(value),
    user: value('NETWORK.MOUNTPOINTUSERPASS').split('|')[0],
    network: value('DEVICE.CUR_NETWORK'),
    wifi: value('DEVICE.WIFI.SSID'),
    radio: reportedRadio(),
  }
}

/**
 * These two answers decide the card and the marked tile, so they are passed both as questions and
 * as polls.
 */
const stateQuestions = ['GET,DEVICE.SYS_MODE', 'GET,DEVICE.CUR_DATALINK']

/** The rover page of dotted-key receivers. */
export default function EsuRoverScreen() {
  const state = useDriverState(readRoverState)
  const current = useNotified(esuRoverConfigurations, () => esuRoverConfigurations.active)
  const { isRover, datalink } = state
  // An empty answer means that the link is not known yet. It stays undefined, so no tile is marked
  // and the card cannot be tapped.
  const link = datalink === '' ? undefined : roverLinkOf(datalink)
  // Both sides go through `roverLinkOf`, so a saved word and a reported one are compared as links,
  // not as spellings. Only mode and link are compared, not the caster or the radio channel.
  const isOwn = isRover && current !== undefined && roverLinkOf(current.datalink) === link
  const title = isOwn ? current.name : tr('Custom', 'سفارشی')
  const open = (chosen: string): void => void openScreen('esuRoverForm', { link: chosen })
  // A word of the receiver that is not in `roverLinkCodes` still gets its row, but the card then
  // has no click handler.
  return (
    <ModeOverview
      title={tr('Rover', 'روور')}
      form={dottedRoverForm}
      questions={stateQuestions}
      polls={stateQuestions}
      state={
        isRover && link === 'phoneInternet' ? (
          <PhoneCorrectionsPanel title={title} onClick={() => open(link)} />
        ) : (
          <SummaryCard
            title={title}
            rows={[[tr('Work mode', 'حالت کاری'), state.mode], ...linkRows(state, link)]}
            onClick={link !== undefined && link in roverLinkCodes ? () => open(link) : undefined}
          />
        )
      }
      tiles={offeredRoverLinks(state.available, datalink).map((key) => ({
        ...tiles[key as keyof typeof tiles],
        title: roverLinkText(key),
        selected: key === link,
        open: () => open(key),
      }))}
      onEdit={(edited) => void openScreen('esuRoverForm', { edited })}
      onDeleted={(record) => void forgetRoverServer(record)}
    />
  )
}

const relay = { count: phoneCorrectionByteCount, lastDataMs: phoneCorrectionLastDataMs }

/** Whether the corrections arrive that this device fetches for the receiver. */
function PhoneCorrectionsPanel({ title, onClick }: { title: Text; onClick: () => void }) {
  const profile = useNotified(ntripProfileStore, () => ntripProfileStore.active)
  // Over TCP the mount point is left out, even when an NTRIP profile is active.
  const viaTcp = useValue(correctionProtocol) === 'tcp'
  const isExpected = useValue(correctionsExpected)
  const status = useValue(correctionStatusText)
  return (
    <ReceiverStatusPanel
      workMode="roverPhoneInternet"
      title={title}
      mountpoint={viaTcp ? undefined : profile?.mountpoint.trim()}
      relay={relay}
      trouble={isExpected ? undefined : 'off'}
      problem={status}
      onClick={onClick}
    />
  )
}

/** The link, with the caster that the receiver itself has. */
function linkRows(
  { caster, user, network, wifi, radio }: ReturnType<typeof readRoverState>,
  link: string | undefined,
): [Text, Text][] {
  const rows: [Text, Text][] = [[tr('Data link', 'لینک داده'), link === undefined ? '' : roverLinkText(link)]]
  // An empty frequency stays empty instead of turning into a lone unit.
  if (link === 'internalRadio') {
    rows.push(
      [tr('Channel', 'کانال'), radio.channel],
      [tr('Frequency', 'فرکانس'), radio.frequencyMhz && `${radio.frequencyMhz} MHz`],
      [tr('Protocol', 'پروتکل'), radio.protocol],
    )
  }
  // Phone and external radio end here with the link row alone.
  if (link !== 'deviceInternet') return rows
  // `caster` keeps the order in which `readRoverState` reads it: address, port, mount point.
  const way = readReceiverNetwork(network)
  rows.push(
    ['IP', caster[0]],
    [tr('Port', 'پورت'), caster[1]],
    [tr('User', 'نام کاربری'), user],
    [tr('MountPoint', 'مانت‌پوینت'), caster[2]],
    [tr('Network', 'شبکه'), networkTexts[way]],
  )
  // The SSID is read whatever the network is, so it is shown only while Wi-Fi is the one in use.
  if (way === 'WIFI') rows.push([tr('WIFI SSID', 'نام وای‌فای'), wifi])
  return rows
}

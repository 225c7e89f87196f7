/*
 * Shows what a receiver is doing as a base and lets the user pick the link for its corrections.
 * ModeOverview gets the questions to ask and poll, readBaseState turns the driver's current values
 * into one object, and the screen derives from it the link that marks a tile and the state card to
 * draw. The receiver's data link alone does not settle the tile: the active saved configuration
 * also has a say. Choosing a tile, the card or a saved configuration only opens the esuBaseForm
 * screen; nothing is sent to the receiver here.
 */
import BluetoothRounded from '@mui/icons-material/BluetoothRounded'
import CellTower from '@mui/icons-material/CellTower'
import CloudUpload from '@mui/icons-material/CloudUpload'
import RadioRounded from '@mui/icons-material/RadioRounded'
import SettingsInputAntenna from '@mui/icons-material/SettingsInputAntenna'
import WifiRounded from '@mui/icons-material/WifiRounded'
import { openScreen } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SummaryCard } from '../../app/ui/cards.tsx'
import { useNotified } from '../../app/ui/hooks.tsx'
import { ReceiverStatusPanel } from '../../corrections/status_panel/ReceiverStatusPanel.tsx'
import { normaliseWorkMode } from '../link/workMode.ts'
import { integerField } from '../protocols/fields.ts'
import { ModeOverview } from '../settings/ModeOverview.tsx'
import { esuBaseConfigurations, readReceiverNetwork } from '../settings/savedConfigurations.ts'
import { knowsMakersCaster, noMakersCasterText } from '../settings/sharedBase.ts'
import { workModeText } from '../settings/workModeText.ts'
import { useDriverState } from '../status/useDriverState.tsx'
import { baseLinkCodes, baseLinkOf } from './baseCommands.ts'
import { baseLinkText, dottedBaseForm } from './baseForm.tsx'
import { currentDottedValue } from './dottedReceiver.ts'
import { reportedRadio } from './dottedRows.ts'

/**
 * The keys are link names: each one is compared with the link in use, given to baseLinkText for
 * the title and handed to the form as its starting link. Renaming a key therefore breaks more than
 * this table. The tiles appear in the order written here.
 */
const tiles = {
  orvaneCors: {
    icon: CellTower,
    color: '#6750A4',
    description: tr(
      'Upload to the Orvane caster over the RTK built-in network — server and login are built in',
      'ارسال به کستر Orvane از طریق شبکه داخلی گیرنده — سرور و اطلاعات ورود از پیش تعریف شده است',
    ),
  },
  deviceInternet: {
    icon: CloudUpload,
    color: '#1B7F3B',
    description: tr(
      'RTK send out differential data by RTK built-in network',
      'گیرنده تصحیحات را از طریق شبکه داخلی خود می‌فرستد',
    ),
  },
  externalRadio: {
    icon: SettingsInputAntenna,
    color: '#1976A8',
    description: tr(
      'RTK send out differential data through the External Radio',
      'گیرنده تصحیحات را از طریق رادیو خارجی می‌فرستد',
    ),
  },
  internalRadio: {
    icon: RadioRounded,
    color: '#3D6DEB',
    description: tr(
      'RTK send out differential data through the Internal Radio',
      'گیرنده تصحیحات را از طریق رادیو داخلی می‌فرستد',
    ),
  },
  bluetooth: { icon: BluetoothRounded, color: '#0B57D0', description: tr('Other', 'سایر') },
  wifi: { icon: WifiRounded, color: '#00696D', description: tr('WIFI', 'وای‌فای') },
}

/** What the receiver tells of itself as a base. */
export function readBaseState() {
  const mode = currentDottedValue('DEVICE.SYS_MODE')
  return {
    isBase: normaliseWorkMode(mode) === 'BASE',
    mode: workModeText(mode),
    datalink: currentDottedValue('DEVICE.CUR_DATALINK').trim(),
    status: integerField(currentDottedValue('DEVICE.RTK.STATUS')),
    mountpoint: currentDottedValue('NETWORK.MOUNTPOINT_BASE'),
    network: currentDottedValue('DEVICE.CUR_NETWORK'),
    wifi: currentDottedValue('DEVICE.WIFI.SSID'),
    radio: reportedRadio(),
  }
}

/**
 * Used both as the first questions and as the repeated ones, so mode, data link and status stay
 * current while the page is open. Mount point, network and SSID are read by readBaseState but are
 * not in this list.
 */
const stateQuestions = ['GET,DEVICE.SYS_MODE', 'GET,DEVICE.CUR_DATALINK', 'GET,DEVICE.RTK.STATUS']

/** The base page of dotted-key receivers. */
export default function EsuBaseScreen() {
  const state = useDriverState(readBaseState)
  const current = useNotified(esuBaseConfigurations, () => esuBaseConfigurations.active)
  const { isBase, datalink } = state
  // The active configuration supplies the orvCors flag, which the receiver's values read here do
  // not include; with no active configuration it counts as false. An empty data link gives
  // undefined, so no tile is marked.
  const link = datalink === '' ? undefined : baseLinkOf(datalink, current?.orvCors ?? false)
  // Compares links rather than names: if the active configuration uses the internal radio but the
  // receiver reports the external one, the card says Custom instead of the configuration's name.
  const isOwn = isBase && current !== undefined && baseLinkOf(current.datalink, current.orvCors) === link
  // The state card gets this only when its link is a key of baseLinkCodes, so a data link unknown
  // to the form leaves the card without a click.
  const open = (chosen: string): void => void openScreen('esuBaseForm', { link: chosen })
  return (
    <ModeOverview
      title={tr('Base', 'بیس')}
      form={dottedBaseForm}
      questions={stateQuestions}
      polls={stateQuestions}
      state={
        <BaseStateCard
          state={state}
          link={link}
          title={isOwn ? current.name : isBase ? tr('Custom', 'سفارشی') : tr('none', 'هیچ')}
          onClick={isBase && link !== undefined && link in baseLinkCodes ? () => open(link) : undefined}
        />
      }
      tiles={Object.entries(tiles).map(([key, tile]) => ({
        ...tile,
        title: baseLinkText(key),
        selected: isBase && key === link,
        whyNot: key === 'orvaneCors' && !knowsMakersCaster() ? noMakersCasterText : undefined,
        open: () => open(key),
      }))}
      onEdit={(edited) => void openScreen('esuBaseForm', { edited })}
    />
  )
}

/** With a link whose data the receiver counts, whether corrections really go out. */
function BaseStateCard({
  state,
  link,
  title,
  onClick,
}: {
  state: ReturnType<typeof readBaseState>
  link: string | undefined
  title: Text
  onClick?: () => void
}) {
  // Status 602 leaves problem undefined, which the branches below take as sending. Status 610
  // picks the PDOP text, while a missing status or an unlisted one such as 605 falls back to the
  // text of 0.
  const { isBase, mode, status, mountpoint, network, wifi, radio } = state
  // Only the receiver knows whether it sends: it waits for its delay, and for good satellites.
  const problem = status === SENDING ? undefined : (waitTexts[status ?? 0] ?? waitTexts[0])
  if (isBase && link === 'internalRadio') {
    return <ReceiverStatusPanel {...{ title, problem, radio, onClick }} workMode="baseRadio" />
  }
  if (isBase && (link === 'orvaneCors' || link === 'deviceInternet')) {
    // The SSID is passed on only while the receiver's network reads as WIFI; otherwise a stored
    // SSID would appear beside a connection that does not use it.
    const wifiSsid = readReceiverNetwork(network) === 'WIFI' ? wifi : undefined
    return (
      <ReceiverStatusPanel {...{ title, problem, mountpoint, wifiSsid, onClick }} workMode="baseInternet" />
    )
  }
  // Reached by a receiver that is no base, which gets this row alone, and by bases on the
  // remaining links, which get status and data link as well.
  const rows: [Text, Text][] = [[tr('Work mode', 'حالت کاری'), mode]]
  if (isBase) {
    rows.push(
      [tr('Status', 'وضعیت'), problem ?? tr('Sending corrections', 'در حال ارسال تصحیحات')],
      [tr('Data link', 'لینک داده'), link === undefined ? '' : baseLinkText(link)],
    )
  }
  return <SummaryCard title={title} rows={rows} onClick={onClick} />
}

/** DEVICE.RTK.STATUS of a base on the air. */
const SENDING = 602

/**
 * Entry 0 must stay, as it is the fallback for unlisted codes. 602 has no entry because SENDING is
 * tested before the lookup.
 */
const waitTexts: Record<number, Text> = {
  0: tr('The base is not sending', 'بیس در حال ارسال نیست'),
  601: tr('The base is waiting to start', 'بیس در انتظار شروع است'),
  603: tr('The base has stopped', 'بیس متوقف شده است'),
  610: tr(
    'The base waits for better satellites: PDOP is above its limit',
    'بیس در انتظار ماهواره‌های بهتر است: PDOP بالاتر از حد است',
  ),
}

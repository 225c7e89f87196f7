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
import { normaliseWorkMode } from '../link/workMode.ts'
import { integerField } from '../protocols/fields.ts'
import { ModeOverview } from '../settings/ModeOverview.tsx'
import { networkTexts } from '../settings/networkRows.ts'
import { esuBaseConfigurations, readReceiverNetwork } from '../settings/savedConfigurations.ts'
import { useDriverState } from '../status/useDriverState.tsx'
import { type BaseLink, baseLinkCodes, baseLinkOf } from './baseCommands.ts'
import { baseLinkText, dottedBaseForm, knowsMakersCaster, noMakersCasterText } from './baseForm.tsx'
import { dottedValue } from './dottedReceiver.ts'
import { reportedRadioRows, workModeText } from './dottedRows.ts'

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
function readBaseState() {
  const mode = dottedValue('DEVICE.SYS_MODE')
  return {
    isBase: normaliseWorkMode(mode) === 'BASE',
    mode: workModeText(mode),
    datalink: dottedValue('DEVICE.CUR_DATALINK').trim(),
    status: integerField(dottedValue('DEVICE.RTK.STATUS')),
    mountpoint: dottedValue('NETWORK.MOUNTPOINT_BASE'),
    network: dottedValue('DEVICE.CUR_NETWORK'),
    wifi: dottedValue('DEVICE.WIFI.SSID'),
    radio: reportedRadioRows(true),
  }
}

const stateQuestions = ['GET,DEVICE.SYS_MODE', 'GET,DEVICE.CUR_DATALINK', 'GET,DEVICE.RTK.STATUS']

/** The base page of dotted-key receivers. */
export default function EsuBaseScreen() {
  const state = useDriverState(readBaseState)
  const current = useNotified(esuBaseConfigurations, () => esuBaseConfigurations.active)
  const { isBase, datalink } = state
  const link = datalink === '' ? undefined : baseLinkOf(datalink, current?.orvCors ?? false)
  const isOwn = isBase && current !== undefined && baseLinkOf(current.datalink, current.orvCors) === link
  const open = (chosen: string): void => void openScreen('esuBaseForm', { link: chosen })
  return (
    <ModeOverview
      title={tr('Base', 'بیس')}
      form={dottedBaseForm}
      questions={stateQuestions}
      polls={stateQuestions}
      state={
        <SummaryCard
          title={isOwn ? current.name : isBase ? tr('Custom', 'سفارشی') : tr('none', 'هیچ')}
          rows={isBase ? baseRows(state, link) : [[tr('Work mode', 'حالت کاری'), state.mode]]}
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

function baseRows(state: ReturnType<typeof readBaseState>, link: string | undefined): [Text, Text][] {
  const { status, mountpoint, network, wifi, radio } = state
  const rows: [Text, Text][] = [
    [tr('Work mode', 'حالت کاری'), tr('Base', 'بیس')],
    [tr('Status', 'وضعیت'), statusText(status)],
    [tr('Data link', 'لینک داده'), link === undefined ? '' : baseLinkText(link)],
  ]
  const known = link as BaseLink
  if (known === 'internalRadio') rows.push(...radio)
  if (known !== 'orvaneCors' && known !== 'deviceInternet') return rows
  const way = readReceiverNetwork(network)
  rows.push([tr('Mount point', 'مانت‌پوینت'), mountpoint], [tr('Network', 'شبکه'), networkTexts[way]])
  if (way === 'WIFI') rows.push([tr('WIFI SSID', 'نام وای‌فای'), wifi])
  return rows
}

/** Only the receiver knows whether it sends: it waits for its delay, and for good satellites. */
function statusText(status: number | undefined): Text {
  switch (status) {
    case 602:
      return tr('Sending corrections', 'در حال ارسال تصحیحات')
    case 601:
      return tr('Waiting to start', 'در انتظار شروع')
    case 603:
      return tr('Stopped', 'متوقف')
    case 610:
      return tr('Waiting: PDOP is above its limit', 'در انتظار: PDOP بالاتر از حد است')
    default:
      return tr('Not sending', 'ارسال نمی‌کند')
  }
}

/*
 * Shows what a SANDING receiver reports about itself as a base, offers a tile for each data link
 * and starts or stops the corrections. The driver state feeds the summary, the selected tile and
 * the button, so all three follow the receiver and not what was last entered in the app. The
 * active saved configuration only adds what the receiver cannot tell: a name and whether the
 * makers' caster is in use. Tiles and saved configurations both lead to the same form, which does
 * the actual set-up.
 */
import CellTower from '@mui/icons-material/CellTower'
import PlayArrow from '@mui/icons-material/PlayArrow'
import PortableWifiOff from '@mui/icons-material/PortableWifiOff'
import RadioRounded from '@mui/icons-material/RadioRounded'
import SettingsInputAntenna from '@mui/icons-material/SettingsInputAntenna'
import Stop from '@mui/icons-material/Stop'
import WifiRounded from '@mui/icons-material/WifiRounded'
import { useState } from 'react'
import { openScreen } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { SummaryCard } from '../../app/ui/cards.tsx'
import { useNotified, useValue } from '../../app/ui/hooks.tsx'
import { normaliseWorkMode } from '../link/workMode.ts'
import { applyProgress } from '../settings/applySettings.ts'
import { ModeOverview } from '../settings/ModeOverview.tsx'
import { useTakesSettings } from '../settings/ReceiverPage.tsx'
import { sandingBaseConfigurations } from '../settings/savedConfigurations.ts'
import { knowsMakersCaster, noMakersCasterText } from '../settings/sharedBase.ts'
import { workModeText } from '../settings/workModeText.ts'
import { useDriverState } from '../status/useDriverState.tsx'
import { baseLinkCode } from './baseCommands.ts'
import { baseLinkText, sandingBaseForm } from './baseForm.tsx'
import { isBaseRunning, toggleBaseTransmission } from './baseTransmission.ts'
import { currentValue } from './sandingReceiver.ts'
import { datalinkText } from './sandingRows.ts'

/**
 * The keys are the form's links, not always the receiver's codes: `baseLinkCode` translates them
 * for comparison, and `openScreen` passes them on unchanged. Their order here is the order of the
 * tiles.
 */
const tiles = {
  UHF: {
    icon: RadioRounded,
    color: '#3D6DEB',
    description: tr(
      "Broadcast corrections over the receiver's built-in UHF radio",
      'پخش تصحیحات با رادیو UHF داخلی گیرنده',
    ),
  },
  EXT: {
    icon: SettingsInputAntenna,
    color: '#1976A8',
    description: tr(
      'Broadcast over a radio cabled to the receiver',
      'پخش با رادیویی که با کابل به گیرنده وصل است',
    ),
  },
  orvaneCors: {
    icon: CellTower,
    color: '#6750A4',
    description: tr(
      "Publish to the Orvane caster over the receiver's Wi-Fi — the mount point is this receiver's serial number",
      'انتشار در کستر Orvane از طریق وای‌فای گیرنده — مانت‌پوینت همان شماره سریال گیرنده است',
    ),
  },
  WIFI: {
    icon: WifiRounded,
    color: '#1B7F3B',
    description: tr(
      'The receiver uploads corrections over its own Wi-Fi to a caster you enter',
      'گیرنده تصحیحات را از طریق وای‌فای خود به کستری که وارد می‌کنید می‌فرستد',
    ),
  },
  NO_DATALINK: {
    icon: PortableWifiOff,
    color: '#5B6B78',
    description: tr('Compute a base position without transmitting', 'محاسبه موقعیت بیس بدون ارسال'),
  },
}

/** What the receiver tells of itself as a base. */
const readBaseState = () => ({
  mode: currentValue('DEVICE.CUR_SYSMODE'),
  code: currentValue('DEVICE.CUR_DATALINK').toUpperCase(),
  isRunning: isBaseRunning(),
  format: currentValue('GNSS.BASE.DIFFTYPE'),
  interval: currentValue('GNSS.BASE.INTERVAL'),
  startMode: currentValue('GNSS.BASE.START_MODE'),
})

/**
 * These three decide the status, the selected tile and the button. The values that `questions`
 * adds only fill rows of the summary.
 */
const polls = ['GET,DEVICE.CUR_SYSMODE', 'GET,DEVICE.CUR_DATALINK', 'GET,GNSS.BASE.STATUS']
const questions = [...polls, 'GET,GNSS.BASE.DIFFTYPE', 'GET,GNSS.BASE.INTERVAL', 'GET,GNSS.BASE.START_MODE']

/** The base page of SANDING receivers. Its form sets the base up; the corrections start here. */
export default function SandingBaseScreen() {
  const state = useDriverState(readBaseState)
  const current = useNotified(sandingBaseConfigurations, () => sandingBaseConfigurations.active)
  const { mode, code, isRunning, interval } = state
  const isBase = normaliseWorkMode(mode) === 'BASE'
  // The saved configuration is taken as the running one only while the receiver is in base mode on
  // the same data link. Otherwise its name would be shown for a set-up that was made elsewhere.
  const isOwn = isBase && current?.datalink === code
  // Tells apart the two tiles that use the receiver's Wi-Fi, which the code WIFI alone cannot do.
  // Without a matching configuration this is false, so the makers' tile compares true with false
  // and stays unselected, while the plain Wi-Fi tile compares false with false and is selected.
  const usesMakersCaster = isOwn && current.orvCors
  // An interval that has not been reported stays empty instead of showing a lone "s".
  const rows: [Text, Text][] = [
    [tr('Work mode', 'حالت کاری'), workModeText(mode)],
    [tr('Data link', 'لینک داده'), datalinkText(code)],
    [tr('Format', 'قالب'), state.format],
    [tr('Interval', 'فاصله ارسال'), interval && `${interval}s`],
    [tr('Start mode', 'روش شروع'), state.startMode],
    [tr('Status', 'وضعیت'), statusTexts[isRunning ? 'running' : isBase ? 'waiting' : 'noBase']],
  ]
  // The button is disabled only when the receiver is neither in base mode nor transmitting, so a
  // running transmission can still be stopped if the reported mode is something else.
  return (
    <ModeOverview
      title={tr('Base', 'بیس')}
      form={sandingBaseForm}
      questions={questions}
      polls={polls}
      tap="nothing"
      state={
        <SummaryCard
          title={isOwn ? current.name : tr('Custom', 'سفارشی')}
          rows={rows}
          actions={<TransmissionButton isRunning={isRunning} disabled={!isBase && !isRunning} />}
        />
      }
      tiles={Object.entries(tiles).map(([key, tile]) => ({
        ...tile,
        title: baseLinkText(key),
        selected:
          isBase &&
          baseLinkCode(key) === code &&
          (code !== 'WIFI' || (key === 'orvaneCors') === usesMakersCaster),
        whyNot: key === 'orvaneCors' && !knowsMakersCaster() ? noMakersCasterText : undefined,
        open: () => void openScreen('sandingBaseForm', { link: key }),
      }))}
      onEdit={(edited) => void openScreen('sandingBaseForm', { edited })}
    />
  )
}

/**
 * A running transmission wins over the reported mode; only without one does the mode decide
 * between waiting and no base.
 */
const statusTexts = {
  running: tr('Base is transmitting corrections', 'بیس در حال ارسال تصحیحات است'),
  waiting: tr('In base mode, not transmitting', 'در حالت بیس، بدون ارسال'),
  noBase: tr('Receiver is not in base mode', 'گیرنده در حالت بیس نیست'),
}

function TransmissionButton({ isRunning, disabled }: { isRunning: boolean; disabled: boolean }) {
  const [busy, setBusy] = useState(false)
  const ready = useTakesSettings('sanding')
  // Progress is undefined while nothing is being applied. Blocking the button in the meantime
  // keeps a start or stop from falling between the lines of a set-up.
  const isApplying = useValue(applyProgress) !== undefined
  return (
    <MainActionButton
      label={isRunning ? tr('Stop', 'توقف') : tr('Start', 'شروع')}
      icon={isRunning ? Stop : PlayArrow}
      color={isRunning ? 'error' : 'primary'}
      busy={busy}
      disabled={!ready || isApplying || disabled}
      onClick={() => {
        setBusy(true)
        // Busy ends when the request settles, whether it succeeded or not; the label changes only
        // once the driver state says so.
        void toggleBaseTransmission().finally(() => setBusy(false))
      }}
    />
  )
}

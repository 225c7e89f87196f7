/*
 * Shows how a SANDING receiver works at the moment and offers one tile for each data link.
 * `readRoverState` gathers the receiver's answers, and the summary card combines them with the
 * active saved configuration and the active NTRIP profile of the app. A tile opens the rover form
 * with its link chosen, and editing a saved configuration opens the same form with that record.
 */
import PhoneAndroid from '@mui/icons-material/PhoneAndroid'
import PortableWifiOff from '@mui/icons-material/PortableWifiOff'
import RadioRounded from '@mui/icons-material/RadioRounded'
import SettingsInputAntenna from '@mui/icons-material/SettingsInputAntenna'
import WifiRounded from '@mui/icons-material/WifiRounded'
import { openScreen } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SummaryCard } from '../../app/ui/cards.tsx'
import { useNotified } from '../../app/ui/hooks.tsx'
import { ntripProfileStore } from '../../corrections/ntripProfiles.ts'
import { normaliseWorkMode } from '../link/workMode.ts'
import { ModeOverview } from '../settings/ModeOverview.tsx'
import { type Caster, casterOf } from '../settings/roverCaster.ts'
import { sandingRoverConfigurations } from '../settings/savedConfigurations.ts'
import { workModeText } from '../settings/workModeText.ts'
import { useDriverState } from '../status/useDriverState.tsx'
import { casterSummary, sandingRoverForm } from './roverForm.tsx'
import { currentValue } from './sandingReceiver.ts'
import { datalinkText, datalinkTexts } from './sandingRows.ts'

const tiles = {
  BLUETOOTH: {
    icon: PhoneAndroid,
    color: '#6750A4',
    description: tr(
      'Corrections come from this phone over the Bluetooth link',
      'تصحیحات از همین گوشی و از طریق بلوتوث می‌رسد',
    ),
  },
  WIFI: {
    icon: WifiRounded,
    color: '#1B7F3B',
    description: tr(
      'The receiver connects to the caster itself over its own Wi-Fi',
      'گیرنده خودش از طریق وای‌فای به کستر وصل می‌شود',
    ),
  },
  UHF: {
    icon: RadioRounded,
    color: '#3D6DEB',
    description: tr(
      "Corrections arrive over the receiver's built-in UHF radio",
      'تصحیحات از طریق رادیو UHF داخلی گیرنده می‌رسد',
    ),
  },
  EXT: {
    icon: SettingsInputAntenna,
    color: '#1976A8',
    description: tr(
      'Corrections arrive over a radio cabled to the receiver',
      'تصحیحات از رادیویی می‌رسد که با کابل به گیرنده وصل است',
    ),
  },
  NO_DATALINK: {
    icon: PortableWifiOff,
    color: '#5B6B78',
    description: tr(
      'No corrections — autonomous (single-point) position only',
      'بدون تصحیحات — فقط موقعیت مستقل (تک‌نقطه‌ای)',
    ),
  },
}

/** The caster that the receiver itself calls, once it has told one. */
function reportedCaster(): Caster | undefined {
  // The first field is the kind of connection and is skipped: `NTRIP|host|2101|user|pass|MP` gives
  // host to mount point in that order. Without an answer the split yields a single empty string,
  // so `host` is undefined and no caster is returned.
  const [, host, port, user, pass, mountpoint = ''] = currentValue('TRANSPORTATION.NTRIP.WORKPARA').split('|')
  return host ? { host, port, user, pass, mountpoint } : undefined
}

/**
 * The link is put in upper case because it is compared with the keys of `tiles` and with the
 * `datalink` of saved configurations.
 */
const readRoverState = () => ({
  mode: currentValue('DEVICE.CUR_SYSMODE'),
  link: currentValue('DEVICE.CUR_DATALINK').toUpperCase(),
  cutoff: currentValue('GNSS.CUTANGLE'),
  caster: reportedCaster(),
})

/**
 * These are polled as well as asked. The question about the caster is added to `questions` alone,
 * so it is not part of the polling.
 */
const stateQuestions = ['GET,DEVICE.CUR_SYSMODE', 'GET,DEVICE.CUR_DATALINK', 'GET,GNSS.CUTANGLE']

/** The rover page of SANDING receivers. */
export default function SandingRoverScreen() {
  const { mode, link, cutoff, caster } = useDriverState(readRoverState)
  const current = useNotified(sandingRoverConfigurations, () => sandingRoverConfigurations.active)
  const profile = useNotified(ntripProfileStore, () => ntripProfileStore.active)
  // The card bears the name of the active configuration if the receiver works as a rover over that
  // configuration's link. Other settings are not compared: a different mask angle still shows the
  // name.
  const isOwn = normaliseWorkMode(mode) === 'ROVER' && current?.datalink === link
  // Serves the tiles and the summary card. The card can be tapped when its link is in
  // `datalinkTexts`, so an unknown or unreported link opens no form.
  const open = (chosen: string): void => void openScreen('sandingRoverForm', { link: chosen })
  // The caster rows belong to Wi-Fi, where the receiver dials by itself. Until it has told its
  // caster, they show the one from the app's active profile.
  const rows: [Text, Text][] = [
    [tr('Work mode', 'حالت کاری'), workModeText(mode)],
    [tr('Data link', 'لینک داده'), datalinkText(link)],
    [tr('Mask angle', 'زاویه قطع'), cutoff && `${cutoff}°`],
    ...(link === 'WIFI' ? casterSummary(caster ?? casterOf(profile)) : []),
  ]
  return (
    <ModeOverview
      title={tr('Rover', 'روور')}
      form={sandingRoverForm}
      questions={[...stateQuestions, 'GET,TRANSPORTATION.NTRIP.WORKPARA']}
      polls={stateQuestions}
      state={
        <SummaryCard
          title={isOwn ? current.name : tr('Custom', 'سفارشی')}
          rows={rows}
          onClick={link in datalinkTexts ? () => open(link) : undefined}
        />
      }
      tiles={Object.entries(tiles).map(([key, tile]) => ({
        ...tile,
        title: datalinkText(key),
        selected: key === link,
        open: () => open(key),
      }))}
      tap="nothing"
      onEdit={(edited) => void openScreen('sandingRoverForm', { edited })}
    />
  )
}

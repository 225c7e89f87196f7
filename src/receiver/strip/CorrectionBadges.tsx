import type { SvgIconComponent } from '@mui/icons-material'
import Bolt from '@mui/icons-material/Bolt'
import CellTower from '@mui/icons-material/CellTower'
import North from '@mui/icons-material/North'
import Radio from '@mui/icons-material/Radio'
import SettingsInputAntenna from '@mui/icons-material/SettingsInputAntenna'
import SimCard from '@mui/icons-material/SimCard'
import Smartphone from '@mui/icons-material/Smartphone'
import South from '@mui/icons-material/South'
import Wifi from '@mui/icons-material/Wifi'
import { useEffect, useRef, useState } from 'react'
import { useEverySecond } from '../../app/ui/hooks.tsx'
import { phoneCorrectionLastDataMs } from '../../corrections/phoneCorrections.ts'
import { correctionAckTime, correctionRxTime, correctionTxTime } from '../link/correctionTimes.ts'
import { activeDriver } from '../link/receiver.ts'
import { useLiveNumber, useLiveText } from '../link/useLiveValue.tsx'
import { baseBadgeColor, correctionAgeLook } from './correctionAge.ts'
import { type DatalinkIconName, datalinkIcon } from './datalink.ts'
import { StripBadge } from './StripBadge.tsx'

const FLASH_MS = 200

/** True for a moment after each event; events that follow closely make one long flash. */
function useFlash(listen: (flash: () => void) => () => void): boolean {
  const [lit, setLit] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => {
    const stop = listen(() => {
      clearTimeout(timer.current)
      setLit(true)
      timer.current = setTimeout(() => setLit(false), FLASH_MS)
    })
    return () => {
      stop()
      clearTimeout(timer.current)
    }
  }, [listen])
  return lit
}

/** Corrections on their way into a rover. Where the receiver confirms them, that counts, not what was sent to it. */
function listenForRoverCorrections(flash: () => void): () => void {
  const acknowledges = (): boolean => activeDriver.value.reportsCorrectionAcks()
  const stops = [
    phoneCorrectionLastDataMs.addListener(
      () => phoneCorrectionLastDataMs.value > 0 && !acknowledges() && flash(),
    ),
    correctionAckTime.addListener(() => acknowledges() && flash()),
    correctionRxTime.addListener(flash),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}

const listenForBaseCorrections = (flash: () => void) => correctionTxTime.addListener(flash)

/** How old the corrections are that the rover uses; flashes when new ones arrive. */
export function CorrectionAgeBadge() {
  const { text, color } = correctionAgeLook(useLiveNumber('ANY_dgps_age_s'))
  const flash = useFlash(listenForRoverCorrections)
  return (
    <StripBadge color={color} inverted={flash} text={text}>
      <South aria-hidden />
      <DatalinkIcon />
    </StripBadge>
  )
}

/** Whether the base sends corrections; flashes when it does. */
export function BaseStatusBadge() {
  const flash = useFlash(listenForBaseCorrections)
  // It turns grey by itself.
  useEverySecond()
  return (
    <StripBadge color={baseBadgeColor(correctionTxTime.value, Date.now())} inverted={flash} text="Base">
      <North aria-hidden />
      <DatalinkIcon forBase />
    </StripBadge>
  )
}

const icons: Record<DatalinkIconName, SvgIconComponent> = {
  wifi: Wifi,
  sim: SimCard,
  phone: Smartphone,
  radio: Radio,
  external: SettingsInputAntenna,
  direct: Bolt,
  tower: CellTower,
}

/** The road that the corrections take. */
export function DatalinkIcon({ forBase = false }: { forBase?: boolean }) {
  const Icon =
    icons[datalinkIcon(useLiveText('device_datalink'), useLiveText('device_network_mode'), forBase)]
  return <Icon aria-hidden />
}

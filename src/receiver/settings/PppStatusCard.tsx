/*
 * Shows the latest PPP solution that the receiver reported, or a single disabled row until one has
 * come. It sends nothing itself and is redrawn as the live value changes.
 */
import CheckCircle from '@mui/icons-material/CheckCircle'
import HourglassEmpty from '@mui/icons-material/HourglassEmpty'
import { fixedOrDash } from '../../app/numbers.ts'
import { ltrText, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { ValueRow } from '../../app/ui/rows.tsx'
import { useLiveValue } from '../link/useLiveValue.tsx'
import type { PppNav } from '../protocols/flat/pppNav.ts'

/** The receiver's own solution from the corrections of satellites. */
export function PppStatusCard() {
  // An empty string stands for no report yet, which is why it is tested before any field is read.
  const nav = useLiveValue('device_ppp_nav') as PppNav | ''
  const title = tr('PPP Status', 'وضعیت PPP')
  if (nav === '') {
    return (
      <SectionCard title={title}>
        <ValueRow title={tr('No PPP data received yet', 'هنوز داده‌ای از PPP دریافت نشده')} disabled />
      </SectionCard>
    )
  }
  const { solutionStatus, positionType } = nav
  // Both must hold: a status of SOL_COMPUTED with the position type NONE still shows the hourglass
  // and a row that is off.
  const isValid = solutionStatus === 'SOL_COMPUTED' && positionType !== 'NONE'
  // Kept in the order that the row's title names: latitude, longitude, height, each with three
  // decimals.
  const sigmas = [nav.latSigmaM, nav.lonSigmaM, nav.heightSigmaM].map((sigma) => fixedOrDash(sigma, 3))
  return (
    <SectionCard title={title}>
      <ValueRow
        icon={isValid ? CheckCircle : HourglassEmpty}
        title={ltrText(`${solutionStatus} · ${positionType}`)}
        isOff={!isValid}
      />
      <ValueRow
        title={tr('σ Lat/Lon/Hgt (m)', 'انحراف معیار φ/λ/h (متر)')}
        value={ltrText(sigmas.join(' / '))}
      />
      <ValueRow
        title={tr('Satellites used/tracked', 'ماهواره‌های استفاده‌شده/ردیابی‌شده')}
        value={ltrText(`${nav.satellitesUsed} / ${nav.satellitesTracked}`)}
      />
      <ValueRow
        title={tr('Correction age (s)', 'عمر تصحیحات (ثانیه)')}
        value={fixedOrDash(nav.correctionAgeS, 0)}
      />
    </SectionCard>
  )
}

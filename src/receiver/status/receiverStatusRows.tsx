/*
 * Turns what the receiver reports about itself into rows of a status list. Two of the rows read
 * live text values and pick label, icon and colour from them; the third takes ready texts from its
 * caller. The caster row leaves wording and error rules to describeRoverNtripState, while the
 * radio row looks its code up in a map kept here. ValueRow draws them all.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CellTowerRounded from '@mui/icons-material/CellTowerRounded'
import CloudDoneRounded from '@mui/icons-material/CloudDoneRounded'
import CloudOffRounded from '@mui/icons-material/CloudOffRounded'
import PortableWifiOffRounded from '@mui/icons-material/PortableWifiOffRounded'
import { type Text, tr } from '../../app/texts.ts'
import { ValueRow } from '../../app/ui/rows.tsx'
import { useLiveText } from '../link/useLiveValue.tsx'
import { describeRoverNtripState } from './roverNtripState.ts'

/** How a receiver's own caster connection, over its own modem, is doing. */
export function CasterConnectionRow() {
  const state = describeRoverNtripState(
    useLiveText('device_rover_ntrip_state'),
    useLiveText('device_rover_ntrip_error'),
  )
  return (
    <ValueRow
      icon={state.isReceiving ? CloudDoneRounded : CloudOffRounded}
      title={tr('Caster connection', 'اتصال به کستر')}
      subtitle={state.detail || undefined}
      value={state.label}
      valueColor={state.isReceiving ? 'primary.main' : state.isError ? 'error.main' : 'text.secondary'}
    />
  )
}

/**
 * A code without an entry here, the empty text included, is shown as Off.
 */
const radioActivities = new Map<string, Text>([
  ['RECEIVING', tr('Receiving', 'در حال دریافت')],
  ['SENDING', tr('Sending', 'در حال ارسال')],
  ['WAITING', tr('Waiting for data', 'در انتظار داده')],
])

/** Whether corrections come or go over the receiver's radio. */
export function RadioActivityRow() {
  const activity = useLiveText('device_radio_activity')
  // WAITING has a label but keeps the "off" icon: the icon tells whether data flows, not whether
  // the radio is on.
  const isActive = activity === 'RECEIVING' || activity === 'SENDING'
  return (
    <ValueRow
      icon={isActive ? CellTowerRounded : PortableWifiOffRounded}
      title={tr('Radio', 'رادیو')}
      value={radioActivities.get(activity) ?? tr('Off', 'خاموش')}
    />
  )
}

/** A state of the receiver; in red when it needs attention. */
export function ReceiverStatusValueRow({
  alert,
  ...row
}: {
  icon: SvgIconComponent
  title: Text
  value: Text
  alert?: boolean
}) {
  // The colour comes after the spread, so it wins over one carried in `row`.
  return <ValueRow {...row} valueColor={alert ? 'error.main' : 'text.secondary'} />
}

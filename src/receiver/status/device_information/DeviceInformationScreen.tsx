/*
 * Shows the information page and runs the queries that fill it. The queries write no result into
 * this component; the page reads groups from the driver state, and the cards read live values by
 * themselves. If there is at least one group the page shows tabs, otherwise a column of cards, and
 * it can change over while open. The refresh button and the pull gesture of both layouts call the
 * same function, which lets only one run of queries go on at a time.
 */
import CalendarMonthRounded from '@mui/icons-material/CalendarMonthRounded'
import HubRounded from '@mui/icons-material/HubRounded'
import RefreshRounded from '@mui/icons-material/RefreshRounded'
import SystemUpdateRounded from '@mui/icons-material/SystemUpdateRounded'
import WorkOutlineRounded from '@mui/icons-material/WorkOutlineRounded'
import Box from '@mui/material/Box'
import { useCallback, useEffect, useRef, useState } from 'react'
import { tr } from '../../../app/texts.ts'
import { useValue } from '../../../app/ui/hooks.tsx'
import { PullToRefresh } from '../../../app/ui/PullToRefresh.tsx'
import { IconAction, Screen } from '../../../app/ui/Screen.tsx'
import { activeDriver, receiverConnected } from '../../link/receiver.ts'
import type { DeviceInfoSection } from '../../protocols/driver.ts'
import { useDriverState } from '../useDriverState.tsx'
import { AntennaParametersCard } from './AntennaParametersCard.tsx'
import { DeviceInfoGroupCard, DeviceInfoGroupTabBar } from './DeviceInfoGroups.tsx'
import { DeviceInfoValueRow } from './infoBlocks.tsx'
import { deviceInformation, queryDeviceInformation } from './information.ts'
import { ReceiverBatteryCard } from './ReceiverBatteryCard.tsx'
import { ReceiverFaultsCard } from './ReceiverFaultsCard.tsx'
import { ReceiverHealthCard } from './ReceiverHealthCard.tsx'
import { ReceiverModulesCard } from './ReceiverModulesCard.tsx'
import { ReceiverSummaryCard } from './ReceiverSummaryCard.tsx'

/** What the connected receiver tells about itself: in groups where its driver has them, else in cards. */
export default function DeviceInformationScreen() {
  const groups = useDriverState(deviceInformation)
  const connected = useValue(receiverConnected)
  const { refresh, busy } = useQueries(connected)
  return (
    <Screen
      title={tr('Device Information', 'اطلاعات دستگاه')}
      subtitle={connected ? undefined : tr('Receiver not connected', 'گیرنده متصل نیست')}
      fill
      actions={
        <IconAction
          icon={RefreshRounded}
          label={tr('Refresh', 'تازه‌سازی')}
          disabled={busy}
          onClick={() => void refresh()}
        />
      }
    >
      {groups.length > 0 ? (
        <GroupedInformation groups={groups} onRefresh={refresh} />
      ) : (
        <CardColumn onRefresh={refresh} />
      )}
    </Screen>
  )
}

/** The questions to the receiver: asked at once, after each connect while the page is open, and on request. */
function useQueries(connected: boolean): { refresh: () => Promise<void>; busy: boolean } {
  // Drives only the look of the button. The promise kept in running is what prevents a second run,
  // because a ref changes at once while state waits for the next render.
  const [busy, setBusy] = useState(false)
  // Its signal goes to each run of queries, so that leaving the page can cancel one under way.
  const open = useRef(new AbortController())
  const running = useRef<Promise<void>>(undefined)
  // Reads nothing but refs and the state setter, so it needs no dependencies and keeps its
  // identity; otherwise the effect below would ask again after renders.
  const refresh = useCallback((): Promise<void> => {
    setBusy(true)
    // Starts a run only if none is under way; a pull during the first automatic run gets the
    // promise of that run and ends with it. The finally step also runs on failure, so a failed run
    // does not block the next one.
    running.current ??= queryDeviceInformation(open.current.signal).finally(() => {
      running.current = undefined
      setBusy(false)
    })
    return running.current
  }, [])
  // Has to stand before the effect that asks, since effects run in the order they are written and
  // the first query needs the new signal. Making the controller here and not only in the ref
  // matters when React runs the effects again with the refs kept: the old signal would already be
  // aborted.
  useEffect(() => {
    open.current = new AbortController()
    return () => open.current.abort()
  }, [])
  // Runs on opening if the receiver is connected, and again each time connected turns from false
  // to true. A lost connection starts nothing.
  useEffect(() => {
    if (connected) void refresh()
  }, [connected, refresh])
  return { refresh, busy }
}

const column = { width: '100%', maxWidth: 720, mx: 'auto' }

/**
 * Needs at least one group, which the page checks before it chooses this layout.
 */
function GroupedInformation({
  groups,
  onRefresh,
}: {
  groups: DeviceInfoSection[]
  onRefresh: () => Promise<void>
}) {
  const [tab, setTab] = useState(0)
  // The groups can become fewer while the page is open: with tab 4 chosen and three groups left,
  // index 2 is shown. The stored choice stays as it was, so the earlier tab comes back if the
  // groups do.
  const selected = Math.min(tab, groups.length - 1)
  // The key on the pull area builds it anew for each tab, so nothing it holds carries over from
  // one group to the next.
  return (
    <>
      <Box sx={{ ...column, px: 2, pt: 1.5, pb: 0.25 }}>
        <ReceiverSummaryCard />
      </Box>
      <Box sx={column}>
        <DeviceInfoGroupTabBar groups={groups} selected={selected} onSelect={setTab} />
      </Box>
      <PullToRefresh key={selected} onRefresh={onRefresh}>
        <Box role="tabpanel" sx={{ ...column, px: 2, pt: 1.5, pb: 3 }}>
          <DeviceInfoGroupCard group={groups[selected]} />
        </Box>
      </PullToRefresh>
    </>
  )
}

/**
 * The small value cards share a grid of two columns, where one fixed aspect ratio gives them equal
 * height. The list of faults is offered for one driver family only.
 */
function CardColumn({ onRefresh }: { onRefresh: () => Promise<void> }) {
  const { family } = useValue(activeDriver)
  return (
    <PullToRefresh onRefresh={onRefresh}>
      <Box sx={{ ...column, p: 2, pb: 4, display: 'grid', gap: '12px' }}>
        <ReceiverSummaryCard />
        <ReceiverBatteryCard />
        <Box
          sx={{
            display: 'grid',
            gridTemplateColumns: 'repeat(2, minmax(0, 1fr))',
            gap: '12px',
            '& > *': { aspectRatio: '1.9' },
          }}
        >
          <DeviceInfoValueRow
            icon={WorkOutlineRounded}
            label={tr('Work Mode', 'حالت کاری')}
            liveKey="device_work_mode"
            narrow
          />
          <DeviceInfoValueRow
            icon={HubRounded}
            label={tr('Current Datalink', 'لینک داده فعلی')}
            liveKey="device_datalink"
            narrow
          />
          <DeviceInfoValueRow
            icon={CalendarMonthRounded}
            label={tr('Manufacture Date', 'تاریخ ساخت')}
            liveKey="device_manufacture_date"
            narrow
          />
        </Box>
        <DeviceInfoValueRow
          icon={SystemUpdateRounded}
          label={tr('Device Firmware', 'میان‌افزار دستگاه')}
          liveKey="device_firmware"
        />
        <ReceiverModulesCard />
        <ReceiverHealthCard />
        <AntennaParametersCard />
        {family === 'raymand' && <ReceiverFaultsCard />}
      </Box>
    </PullToRefresh>
  )
}

/*
 * Puts the home page together: status strip on top, swipeable menus in the middle, project line
 * and tab bar at the foot. The selected tab lives here and is changed by both the pager and the
 * bar.
 */
import { useState } from 'react'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { SwipePager } from '../../app/ui/SwipePager.tsx'
import { ValueHolder } from '../../app/valueHolder.ts'
import { DashboardStatus } from '../../receiver/strip/DashboardStatus.tsx'
import { DeviceMenu } from '../menus/DeviceMenu.tsx'
import { HomeMenuGrid } from '../menus/HomeMenuGrid.tsx'
import { projectMenu, surveyMenu, toolsMenu } from '../menus/menus.ts'
import { ConnectButton } from './ConnectButton.tsx'
import { askToDisconnect } from './DisconnectDialog.tsx'
import { HomeBottomNavBar, TAB_MOTION } from './HomeBottomNavBar.tsx'
import { handleHomeBack } from './leaveApp.ts'
import { PositionLine } from './PositionLine.tsx'
import { ProjectSummaryBar } from './ProjectSummaryBar.tsx'

/**
 * Same order as the tabs of the bar. The pager's page numbers are tested against this list, so a
 * swipe to -1 or 4 is ignored.
 */
const menus = [
  <HomeMenuGrid key="project" entries={projectMenu} />,
  <DeviceMenu key="device" />,
  <HomeMenuGrid key="survey" entries={surveyMenu} />,
  <HomeMenuGrid key="tools" entries={toolsMenu} />,
]

/** Below all other screens: the receiver at a glance and the way to everything else. */
export default function HomeScreen() {
  const [tab, setTab] = useState(0)
  // Created once and kept outside React's state: a drag changes the value many times, and only the
  // bar that subscribes to it renders again, not this whole screen.
  const [draggedPages] = useState(() => new ValueHolder(0))
  useBackGuard(() => {
    // Runs on its own, since the guard has to answer at once and cannot wait for a dialog.
    void handleHomeBack(askToDisconnect)
    return false
  })
  return (
    <Screen
      strip={
        <>
          <DashboardStatus />
          <PositionLine />
        </>
      }
      fill
      footer={
        <>
          <ProjectSummaryBar />
          <HomeBottomNavBar selected={tab} draggedPages={draggedPages} onSelect={setTab} />
        </>
      }
    >
      <SwipePager
        page={tab}
        onPage={(next) => next in menus && setTab(next)}
        onDrag={(pages) => {
          draggedPages.value = pages
        }}
        motion={TAB_MOTION}
      >
        {menus}
      </SwipePager>
      <ConnectButton />
    </Screen>
  )
}

import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { followBackButton, nameScreens, replaceAllScreens } from './app/navigation.ts'
import { Dialogs } from './app/ui/Dialogs.tsx'
import { Layers, preloadScreen } from './app/ui/Layers.tsx'
import { MessageBar } from './app/ui/MessageBar.tsx'
import { AppTheme } from './app/ui/theme.tsx'
import { setEngineLink } from './platform/engine.ts'
import { connectEngineSocket } from './platform/socket.ts'
import { screens } from './screens.ts'
import { EngineStateNotice, showEngineState } from './shell/EngineStateNotice.tsx'
import { startUp } from './shell/startUp.ts'
import { tellUncaughtFailures } from './shell/uncaughtFailures.ts'

setEngineLink(connectEngineSocket(showEngineState))
followBackButton()
tellUncaughtFailures()
nameScreens(screens)
createRoot(document.getElementById('root') as HTMLElement).render(
  <StrictMode>
    <AppTheme>
      <Layers screens={screens} dialog={Dialogs} />
      <MessageBar />
      <EngineStateNotice />
    </AppTheme>
  </StrictMode>,
)
startUp().then(async () => {
  replaceAllScreens(location.hash === '#building-blocks' ? 'buildingBlocks' : 'splash')
  // What comes next is loaded while the splash is shown; the survey screen is large and wanted soon.
  for (const name of ['splash', 'home', 'pointSurvey'] as const) await preloadScreen(screens, name)
})

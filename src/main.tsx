/*
 * Boots the app: it runs the app-wide set-up, draws the React tree and then decides which screen
 * comes first. Both ways in share one start-up promise: the one by hash waits for it, the one by
 * splash hands it on as an argument.
 */
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { expectAppLanguage } from './app/language.ts'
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

expectAppLanguage()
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
const started = startUp()
// With this hash the splash is skipped, and the screen opens only once start-up has resolved.
if (location.hash === '#building-blocks') void started.then(() => replaceAllScreens('buildingBlocks'))
else void showSplash()

/**
 * The splash gets the promise itself, not its result, so it can be opened while start-up still
 * runs.
 */
async function showSplash(): Promise<void> {
  await preloadScreen(screens, 'splash')
  replaceAllScreens('splash', { started })
  // What comes next is loaded meanwhile; the survey screen is large and wanted soon.
  await preloadScreen(screens, 'home')
  await started
  await preloadScreen(screens, 'pointSurvey')
}

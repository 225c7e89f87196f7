import { replaceAllScreens } from '../../app/navigation.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { browserPermissions } from '../../platform/permissions.ts'
import { requestStartupPermissions } from './startupPermissions.ts'

/** A question that the user overlooks must not keep the app on its splash. */
const LONGEST_WAIT_MS = 15_000

/** Shows the welcome to a new user, and the home screen to everyone else. */
export async function continueAfterSplash(): Promise<void> {
  if (!settingGet('onboarding_done', 'flag')) {
    replaceAllScreens('onboarding')
    return
  }
  await Promise.race([
    requestStartupPermissions(browserPermissions),
    new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT_MS)),
  ])
  replaceAllScreens('home')
}

export async function finishOnboarding(): Promise<void> {
  await settingSet('onboarding_done', true)
  replaceAllScreens('home')
}

import { isScreenName, openScreen, type ScreenName } from './navigation.ts'
import { joinTexts, type Text, tr } from './texts.ts'

/** Opens a screen by its name, or says that it is coming soon as long as there is none of this name. */
export function openPlannedScreen(name: string, title: Text, args?: unknown): Promise<unknown> {
  if (!isScreenName(name)) {
    return openScreen('comingSoon', { title, text: joinTexts(title, '\n', tr('coming soon', 'به‌زودی')) })
  }
  return (openScreen as (name: ScreenName, args?: unknown) => Promise<unknown>)(name, args)
}

import { isScreenName, openScreen, type ScreenName } from './navigation.ts'
import { joinTexts, type Text, tr } from './texts.ts'

export const comingSoon = tr('coming soon', 'به‌زودی')

/** Opens a screen by its name, or says that it is coming soon as long as there is none of this name. */
export function openPlannedScreen(
  name: string | undefined,
  title: Text,
  {
    args,
    comingSoonText = joinTexts(title, '\n', comingSoon),
  }: { args?: unknown; comingSoonText?: Text } = {},
): Promise<unknown> {
  if (name === undefined || !isScreenName(name)) {
    return openScreen('comingSoon', { title, text: comingSoonText })
  }
  return (openScreen as (name: ScreenName, args?: unknown) => Promise<unknown>)(name, args)
}

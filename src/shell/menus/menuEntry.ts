import { openPlannedScreen } from '../../app/plannedScreens.ts'
import type { Text } from '../../app/texts.ts'

/** A tile of the home menus. */
export interface HomeMenuEntry {
  title: Text
  /** Name of its drawing in `../images`. */
  image: string
  /** Drawings that show a direction turn with the reading direction. */
  mirrored?: boolean
  /** The screen that it opens; without one (or until there is one of this name) it says "coming soon". */
  screen?: string
  /** Runs in place of opening a screen. */
  action?: () => unknown
  comingSoonText?: Text
  /** For the work modes of the receiver. */
  mode?: 'current' | 'other'
}

export function openHomeMenuEntry({ title, screen, action, comingSoonText }: HomeMenuEntry): void {
  if (action) action()
  else void openPlannedScreen(screen, title, { comingSoonText })
}

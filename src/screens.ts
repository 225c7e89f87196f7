import type { ScreenProps } from './app/navigation.ts'

/** Every screen with its arguments and its result; `openScreen` checks them. */
export interface ScreenTypes {
  home: ScreenProps
  buildingBlocks: ScreenProps
}

type Loader<P> = () => Promise<{ default: (props: P) => unknown }>

/** Each screen is loaded when it is first opened. */
export const screens: { [N in keyof ScreenTypes]: Loader<ScreenTypes[N]> } = {
  home: () => import('./shell/HomeScreen.tsx'),
  buildingBlocks: () => import('./shell/dev/BuildingBlocksScreen.tsx'),
}

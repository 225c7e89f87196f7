import type { ScreenProps } from './app/navigation.ts'
import type { Text } from './app/texts.ts'
import type { LatLon } from './geodesy/coordinates.ts'
import type { PickedToolPoint } from './map/pointPickers.tsx'

/** Every screen with its arguments and its result; `openScreen` checks them. */
export interface ScreenTypes {
  splash: ScreenProps
  onboarding: ScreenProps
  home: ScreenProps
  comingSoon: ScreenProps<{ title: Text; text: Text }>
  skyPlot: ScreenProps
  mapPointPicker: ScreenProps<{ title: Text; start?: LatLon }, PickedToolPoint>
  buildingBlocks: ScreenProps
  mapBlocks: ScreenProps
}

type Loader<P> = () => Promise<{ default: (props: P) => unknown }>

/** Each screen is loaded when it is first opened. */
export const screens: { [N in keyof ScreenTypes]: Loader<ScreenTypes[N]> } = {
  splash: () => import('./shell/first_start/SplashScreen.tsx'),
  onboarding: () => import('./shell/first_start/OnboardingScreen.tsx'),
  home: () => import('./shell/home/HomeScreen.tsx'),
  comingSoon: () => import('./shell/ComingSoonScreen.tsx'),
  skyPlot: () => import('./receiver/status/SkyPlotScreen.tsx'),
  mapPointPicker: () => import('./map/MapPointPickerScreen.tsx'),
  buildingBlocks: () => import('./shell/dev/BuildingBlocksScreen.tsx'),
  mapBlocks: () => import('./shell/dev/MapBlocksScreen.tsx'),
}

/*
 * Ties each screen name to the arguments it takes, the result it gives back and the function that
 * loads it. ScreenTypes is the type side and screens the runtime side; since the table is mapped
 * over the keys of the interface, a name present in one and absent from the other does not
 * compile. Opening a screen runs its loader, which imports a module and yields an object with the
 * component as its default; the coordinate tools get theirs through cogoTool. The imports at the
 * top are types only and vanish at runtime, so they load no screen early.
 */
import type { ScreenProps } from './app/navigation.ts'
import type { Text } from './app/texts.ts'
import type { SaveRequest } from './cogo/SaveCalculatedPointScreen.tsx'
import type { CogoToolName } from './cogo/tools.ts'
import type { CoordinateSystemPage } from './coordinate_systems/editor/CoordinateSystemPageScreen.tsx'
import type { Draft } from './coordinate_systems/editor/editorRows.tsx'
import type { NtripCasterEntry } from './corrections/ntripProfiles.ts'
import type { LatLon } from './geodesy/coordinates.ts'
import type { SiteCalibrationPoint } from './geodesy/siteCalibration.ts'
import type { AttributeFormArgs } from './gis/attributeForm.ts'
import type { EditedField, FieldEditorArgs } from './gis/library/FieldEditorScreen.tsx'
import type { PhotoViewerArgs } from './import_media/photos/PhotoViewerScreen.tsx'
import type { PickedToolPoint } from './map/pointPickers.tsx'
import type { CodeTemplateEntry, CodeTemplateEntryKind } from './project/codes/codeTemplates.ts'
import type { SurveyPointListEntry } from './project/pointStore.ts'
import type { ProjectRecord } from './project/projectList.ts'
import type {
  EsuBaseProfile,
  EsuRoverProfile,
  SandingBaseProfile,
  SandingRoverProfile,
} from './receiver/settings/savedConfigurations.ts'
import type { CurveDefinition } from './stakeout/curves/curveDefinition.ts'
import type { StakeoutLine } from './stakeout/guidance.ts'
import type { SavedSurface } from './stakeout/surfaces/surfaceLibrary.ts'
import type { PointSurveyMode } from './survey/toleranceTable.ts'
import type { ObservedPosition } from './survey/topo/topoPoint.ts'

/** Every screen with its arguments and its result; `openScreen` checks them. */
export interface ScreenTypes extends Record<CogoToolName, ScreenProps> {
  /**
   * Takes a promise, so the screen can be opened before the work behind that promise has ended.
   */
  splash: ScreenProps<{ started: Promise<void> }>
  onboarding: ScreenProps
  home: ScreenProps
  communication: ScreenProps
  /**
   * Both texts come from the caller, as the screen has no wording of its own.
   */
  comingSoon: ScreenProps<{ title: Text; text: Text }>
  skyPlot: ScreenProps
  deviceInformation: ScreenProps
  receiverFaults: ScreenProps
  esuLinkHealth: ScreenProps
  roverModeSettings: ScreenProps
  genericDeviceSettings: ScreenProps
  esuBase: ScreenProps
  /**
   * Either argument, both or neither may be given. The other three profile forms have the same
   * shape, but each names its own profile type, so a change to this shape usually belongs in all
   * four.
   */
  esuBaseForm: ScreenProps<{ link?: string; edited?: EsuBaseProfile }>
  esuRover: ScreenProps
  esuRoverForm: ScreenProps<{ link?: string; edited?: EsuRoverProfile }>
  sandingBase: ScreenProps
  sandingBaseForm: ScreenProps<{ link?: string; edited?: SandingBaseProfile }>
  sandingDeviceSettings: ScreenProps
  esuStatic: ScreenProps
  esuDeviceSettings: ScreenProps
  esuPoleCalibration: ScreenProps
  sandingPpkMarker: ScreenProps
  sandingRover: ScreenProps
  sandingStatic: ScreenProps
  sandingRoverForm: ScreenProps<{ link?: string; edited?: SandingRoverProfile }>
  softwareSettings: ScreenProps
  displaySettings: ScreenProps
  pointSurvey: ScreenProps
  /**
   * One screen serves the different survey modes, so the caller has to say which one is meant.
   */
  surveyModeSettings: ScreenProps<{ mode: PointSurveyMode }>
  /**
   * The second type parameter is the result that the caller of openScreen gets. The building
   * blocks page passes pickMode to receive a position, and shows a dash when none comes back;
   * other callers have to be ready for that too.
   */
  topoPoint: ScreenProps<{ pickMode?: boolean; withinLimits?: boolean }, ObservedPosition>
  controlPoint: ScreenProps
  /**
   * The result is the picture's raw data as a Blob, not a name or a path.
   */
  pointPhoto: ScreenProps<{ name: string }, Blob>
  projectList: ScreenProps
  /**
   * The result is a plain boolean, so it does not carry the edited project itself.
   */
  projectEditor: ScreenProps<{ project?: ProjectRecord }, boolean>
  projectRestore: ScreenProps
  pointDatabase: ScreenProps
  /**
   * void fills the argument slot of a screen that takes nothing. It can't be left out here,
   * because the result type is the second parameter.
   */
  addPoint: ScreenProps<void, SurveyPointListEntry>
  codeTemplates: ScreenProps
  codeTemplateEditor: ScreenProps<{ id: string }>
  /**
   * The kind is required even when an entry is given. What comes back is again a kind, not the
   * entry.
   */
  codeEntry: ScreenProps<
    { templateId: string; entry?: CodeTemplateEntry; kind: CodeTemplateEntryKind },
    CodeTemplateEntryKind
  >
  projectExport: ScreenProps
  exportFields: ScreenProps<void, string[]>
  /**
   * A reserved word is allowed as a property name, both here and in the loader table.
   */
  import: ScreenProps
  photoGallery: ScreenProps
  photoViewer: ScreenProps<PhotoViewerArgs>
  mapPointPicker: ScreenProps<{ title: Text; start?: LatLon }, PickedToolPoint>
  stakeOutPointPicker: ScreenProps
  /**
   * The target is a whole entry rather than an id. The list is readonly, so the screen can't sort
   * or change the caller's array through this type.
   */
  pointStakeout: ScreenProps<{ target: SurveyPointListEntry; points: readonly SurveyPointListEntry[] }>
  gisCollection: ScreenProps
  gisAttributeForm: ScreenProps<AttributeFormArgs>
  gisCollectionSettings: ScreenProps
  featureLibrary: ScreenProps<void, string>
  /**
   * The id is optional going in, but the result is a string whenever there is one.
   */
  gisLayerEditor: ScreenProps<{ id?: string }, string>
  gisFieldEditor: ScreenProps<FieldEditorArgs, EditedField>
  networkStandard: ScreenProps<void, number>
  collectedFeatures: ScreenProps
  codeScan: ScreenProps<void, string>
  lineStakeoutPointSelection: ScreenProps
  /**
   * The line itself is the argument, without a wrapping object such as the one curveStakeout
   * takes.
   */
  lineStakeout: ScreenProps<StakeoutLine>
  stakeoutSettings: ScreenProps
  beeperTest: ScreenProps
  angleConverter: ScreenProps
  coordinateConverter: ScreenProps
  averageCalculation: ScreenProps
  saveCalculatedPoint: ScreenProps<SaveRequest>
  ntripProfiles: ScreenProps
  /**
   * As with projectEditor, the boolean result does not contain the edited profile.
   */
  ntripProfileEditor: ScreenProps<{ profile?: NtripCasterEntry }, boolean>
  tcpServers: ScreenProps
  coordinateSystemEditor: ScreenProps
  /**
   * One entry serves several pages of the editor: the page argument selects one, and the draft
   * comes from the caller.
   */
  coordinateSystemPage: ScreenProps<{ page: CoordinateSystemPage; draft: Draft }>
  curveLibrary: ScreenProps
  /**
   * The editor can be opened without a curve, whereas curveStakeout requires one.
   */
  curveEditor: ScreenProps<{ curve?: CurveDefinition }>
  curveStakeSettings: ScreenProps
  curveStakeout: ScreenProps<{ curve: CurveDefinition }>
  /**
   * undefined is part of the argument type, so the library can be opened with no arguments at all.
   * The result type is the same with and without isPicker.
   */
  surfaceLibrary: ScreenProps<{ isPicker?: boolean } | undefined, SavedSurface>
  /**
   * The point count is required even when a saved surface is passed along.
   */
  surfacePlaneEditor: ScreenProps<{ pointCount: number; surface?: SavedSurface }>
  surfaceStakeout: ScreenProps<{ surface: SavedSurface }>
  localizationLibrary: ScreenProps
  localizationWorkingSet: ScreenProps
  /**
   * The same type goes in and comes out, but only the way in is optional.
   */
  localizationPoint: ScreenProps<{ point?: SiteCalibrationPoint }, SiteCalibrationPoint>
  /**
   * This page opens the three entries that follow it.
   */
  buildingBlocks: ScreenProps
  mapBlocks: ScreenProps
  surveyBlocks: ScreenProps
  correctionBlocks: ScreenProps
}

/**
 * The component must accept exactly the props that ScreenTypes promises for its name, so a screen
 * whose arguments have drifted apart from the interface fails to compile here. Its return type is
 * unknown because the table doesn't care what a component renders.
 */
type Loader<P> = () => Promise<{ default: (props: P) => unknown }>

/** The coordinate tools share one screen. */
const cogoTool = (name: CogoToolName) => async () =>
  (await import('./cogo/CogoToolScreen.tsx')).cogoToolScreen(name)

/** Each screen is loaded when it is first opened. */
export const screens: { [N in keyof ScreenTypes]: Loader<ScreenTypes[N]> } = {
  // The paths are written out as literals so that a bundler can find the modules and split them
  // into chunks. A path put together from the key at runtime would defeat that. A second call of a
  // loader gets the same module from the module cache.
  splash: () => import('./shell/first_start/SplashScreen.tsx'),
  onboarding: () => import('./shell/first_start/OnboardingScreen.tsx'),
  home: () => import('./shell/home/HomeScreen.tsx'),
  communication: () => import('./receiver/link/communication/CommunicationScreen.tsx'),
  comingSoon: () => import('./shell/ComingSoonScreen.tsx'),
  skyPlot: () => import('./receiver/status/SkyPlotScreen.tsx'),
  deviceInformation: () => import('./receiver/status/device_information/DeviceInformationScreen.tsx'),
  receiverFaults: () => import('./receiver/status/device_information/ReceiverFaultsScreen.tsx'),
  esuLinkHealth: () => import('./receiver/status/link_health/LinkHealthScreen.tsx'),
  roverModeSettings: () => import('./receiver/settings/RoverModeSettingsScreen.tsx'),
  genericDeviceSettings: () => import('./receiver/settings/GenericDeviceSettingsScreen.tsx'),
  // The key prefix and the folder differ: the esu settings screens lie in settings_dotted, the
  // sanding ones in settings_sanding.
  esuBase: () => import('./receiver/settings_dotted/EsuBaseScreen.tsx'),
  esuBaseForm: () => import('./receiver/settings_dotted/EsuBaseFormScreen.tsx'),
  esuRover: () => import('./receiver/settings_dotted/EsuRoverScreen.tsx'),
  esuRoverForm: () => import('./receiver/settings_dotted/EsuRoverFormScreen.tsx'),
  sandingBase: () => import('./receiver/settings_sanding/SandingBaseScreen.tsx'),
  sandingBaseForm: () => import('./receiver/settings_sanding/SandingBaseFormScreen.tsx'),
  sandingDeviceSettings: () => import('./receiver/settings_sanding/SandingDeviceSettingsScreen.tsx'),
  esuStatic: () => import('./receiver/settings_dotted/EsuStaticScreen.tsx'),
  esuDeviceSettings: () => import('./receiver/settings_dotted/EsuDeviceSettingsScreen.tsx'),
  esuPoleCalibration: () => import('./receiver/settings_dotted/EsuPoleCalibrationScreen.tsx'),
  sandingPpkMarker: () => import('./receiver/settings_sanding/SandingPpkMarkerScreen.tsx'),
  sandingRover: () => import('./receiver/settings_sanding/SandingRoverScreen.tsx'),
  sandingStatic: () => import('./receiver/settings_sanding/SandingStaticScreen.tsx'),
  sandingRoverForm: () => import('./receiver/settings_sanding/SandingRoverFormScreen.tsx'),
  softwareSettings: () => import('./shell/settings/SoftwareSettingsScreen.tsx'),
  displaySettings: () => import('./shell/settings/DisplaySettingsScreen.tsx'),
  pointSurvey: () => import('./survey/PointSurveyScreen.tsx'),
  surveyModeSettings: () => import('./survey/mode_settings/SurveyModeSettingsScreen.tsx'),
  topoPoint: () => import('./survey/topo/TopoPointScreen.tsx'),
  controlPoint: () => import('./survey/occupation/ControlPointScreen.tsx'),
  pointPhoto: () => import('./survey/photos/PointPhotoScreen.tsx'),
  projectList: () => import('./project/screens/ProjectListScreen.tsx'),
  projectEditor: () => import('./project/screens/ProjectEditorScreen.tsx'),
  projectRestore: () => import('./project/screens/ProjectRestoreScreen.tsx'),
  pointDatabase: () => import('./project/screens/PointDatabaseScreen.tsx'),
  addPoint: () => import('./project/screens/AddPointScreen.tsx'),
  codeTemplates: () => import('./project/codes/CodeTemplatesScreen.tsx'),
  codeTemplateEditor: () => import('./project/codes/CodeTemplateEditorScreen.tsx'),
  codeEntry: () => import('./project/codes/CodeEntryScreen.tsx'),
  projectExport: () => import('./project/export/ProjectExportScreen.tsx'),
  exportFields: () => import('./project/export/ExportFieldsScreen.tsx'),
  photoGallery: () => import('./import_media/photos/PhotoGalleryScreen.tsx'),
  photoViewer: () => import('./import_media/photos/PhotoViewerScreen.tsx'),
  import: () => import('./import_media/point_import/ImportScreen.tsx'),
  mapPointPicker: () => import('./map/MapPointPickerScreen.tsx'),
  stakeOutPointPicker: () => import('./stakeout/StakeOutPointPickerScreen.tsx'),
  pointStakeout: () => import('./stakeout/PointStakeoutScreen.tsx'),
  // Here the key and the file name differ. Callers of openScreen know only the key, so a module
  // can be moved or renamed by changing its path in this table alone.
  gisCollection: () => import('./gis/GisMapScreen.tsx'),
  gisAttributeForm: () => import('./gis/AttributeFormScreen.tsx'),
  gisCollectionSettings: () => import('./gis/CollectionSettingsScreen.tsx'),
  codeScan: () => import('./gis/code_scan/CodeScanScreen.tsx'),
  featureLibrary: () => import('./gis/library/FeatureLibraryScreen.tsx'),
  gisLayerEditor: () => import('./gis/library/LayerEditorScreen.tsx'),
  gisFieldEditor: () => import('./gis/library/FieldEditorScreen.tsx'),
  networkStandard: () => import('./gis/library/NetworkStandardScreen.tsx'),
  collectedFeatures: () => import('./gis/CollectedFeaturesScreen.tsx'),
  lineStakeoutPointSelection: () => import('./stakeout/LinePointSelectionScreen.tsx'),
  lineStakeout: () => import('./stakeout/LineStakeoutScreen.tsx'),
  stakeoutSettings: () => import('./stakeout/StakeoutSettingsScreen.tsx'),
  beeperTest: () => import('./stakeout/BeeperTestScreen.tsx'),
  angleCalculation: cogoTool('angleCalculation'),
  coordinateInverse: cogoTool('coordinateInverse'),
  vector: cogoTool('vector'),
  pointLine: cogoTool('pointLine'),
  circleCenter: cogoTool('circleCenter'),
  lineIntersection: cogoTool('lineIntersection'),
  forwardIntersection: cogoTool('forwardIntersection'),
  resection: cogoTool('resection'),
  offsetPoint: cogoTool('offsetPoint'),
  extendPoint: cogoTool('extendPoint'),
  equalPoints: cogoTool('equalPoints'),
  // Has a module of its own, unlike the eleven entries above it, which pass their name to
  // cogoTool.
  angleConverter: () => import('./cogo/AngleConverterScreen.tsx'),
  coordinateConverter: () => import('./cogo/CoordinateConverterScreen.tsx'),
  averageCalculation: () => import('./cogo/AverageCalculationScreen.tsx'),
  saveCalculatedPoint: () => import('./cogo/SaveCalculatedPointScreen.tsx'),
  ntripProfiles: () => import('./corrections/screens/NtripProfilesScreen.tsx'),
  ntripProfileEditor: () => import('./corrections/screens/NtripProfileEditorScreen.tsx'),
  tcpServers: () => import('./corrections/screens/TcpServersScreen.tsx'),
  coordinateSystemEditor: () => import('./coordinate_systems/editor/CoordinateSystemEditorScreen.tsx'),
  coordinateSystemPage: () => import('./coordinate_systems/editor/CoordinateSystemPageScreen.tsx'),
  curveLibrary: () => import('./stakeout/curves/CurveLibraryScreen.tsx'),
  curveEditor: () => import('./stakeout/curves/CurveEditorScreen.tsx'),
  curveStakeSettings: () => import('./stakeout/curves/CurveStakeSettingsScreen.tsx'),
  curveStakeout: () => import('./stakeout/curves/CurveStakeoutScreen.tsx'),
  surfaceLibrary: () => import('./stakeout/surfaces/SurfaceLibraryScreen.tsx'),
  surfacePlaneEditor: () => import('./stakeout/surfaces/SurfacePlaneEditorScreen.tsx'),
  surfaceStakeout: () => import('./stakeout/surfaces/SurfaceStakeoutScreen.tsx'),
  // Another key that does not match its file: the library of localizations is the
  // SavedLocalizationsScreen module.
  localizationLibrary: () => import('./coordinate_systems/localization/SavedLocalizationsScreen.tsx'),
  localizationWorkingSet: () => import('./coordinate_systems/localization/LocalizationWorkingSetScreen.tsx'),
  localizationPoint: () => import('./coordinate_systems/localization/LocalizationPointScreen.tsx'),
  // The block pages are imported on demand like the others, so they add nothing to the first load.
  buildingBlocks: () => import('./shell/dev/BuildingBlocksScreen.tsx'),
  mapBlocks: () => import('./shell/dev/MapBlocksScreen.tsx'),
  surveyBlocks: () => import('./shell/dev/SurveyBlocksScreen.tsx'),
  correctionBlocks: () => import('./shell/dev/CorrectionBlocksScreen.tsx'),
}

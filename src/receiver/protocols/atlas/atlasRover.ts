/*
 * Holds the choices that the rover page offers for ATLAS receivers and turns the chosen settings
 * into command lines.
 */
import type { RoverDatalinkOptions } from '../capabilities.ts'
import type { RoverSetupSettings } from '../driver.ts'
import { flatRoverModeCommands } from '../flat/flatRover.ts'

export const atlasRoverOptions: RoverDatalinkOptions = {
  datalinks: ['phoneInternet', 'deviceInternet'],
  cutoffChoicesDeg: [0, 5, 10, 15, 20],
  diffDelayChoicesS: [5, 10, 20, 30, 60],
  ppkRecordingOffered: true,
  radioFrequenciesMhz: [],
  customFrequencyAllowed: false,
  radioProtocols: [],
  channelSpacings: [],
  pppTypes: [],
}

/**
 * Has to cover the `datalinks` offered above; a kind without a word here yields no commands.
 */
const datalinkWords = new Map([
  ['phoneInternet', 'BLUETOOTH'],
  ['deviceInternet', 'NETWORK'],
])

/** The lines that make an ATLAS receiver a rover; none for a datalink that it doesn't have. */
export function atlasRoverCommands(settings: RoverSetupSettings, roverId: string): string[] {
  const datalink = datalinkWords.get(settings.datalink)
  if (!datalink) return []
  const { ntripHost, ntripPort, ntripMountpoint = '', ntripUser = '', ntripPassword = '' } = settings
  // A missing port or 0 becomes 2101, the usual NTRIP port: host "h" and mount point "M" alone
  // give "h,2101,M,,". The empty places keep later fields in position.
  const caster = [ntripHost, ntripPort || 2101, ntripMountpoint, ntripUser, ntripPassword].join(',')
  // The GET lines behind the settings bring the new state back into the live values.
  return [
    ...flatRoverModeCommands(settings, roverId),
    'SET,SCHEME,',
    ...(ntripHost ? [`SET,NETWORK,NTRIP,${caster},,,`] : []),
    'GET,NETWORK',
    `SET,DATALINK,${datalink}`,
    'GET,DATALINK',
    'GET,MOBILE',
  ]
}

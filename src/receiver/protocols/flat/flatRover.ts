/*
 * Builds the command lines that set up a rover and lists the choices offered for it. The lines for
 * the chosen datalink are worked out first, because an empty list there cancels the whole setup.
 * Otherwise the mode lines come first, then the datalink, then queries that read the result back.
 */
import type { RoverDatalinkOptions } from '../capabilities.ts'
import type { RoverSetupSettings } from '../driver.ts'

/** The first frequencies of the channel groups, four channels of 1 MHz steps each. */
const channelGroupsMhz = [450.125, 450.625, 450.025, 450.875, 454.125, 454.625, 454.025, 454.875]

/**
 * Each group start yields four frequencies, 450.125 giving 450.125 to 453.125, so eight groups
 * make 32 in group order.
 */
export const flatRoverOptions: RoverDatalinkOptions = {
  datalinks: ['phoneInternet', 'deviceInternet', 'internalRadio', 'ppp'],
  cutoffChoicesDeg: [0, 5, 10, 15, 20, 25, 30, 40, 45],
  diffDelayChoicesS: [5, 10, 15, 30, 60, 120],
  ppkRecordingOffered: true,
  radioFrequenciesMhz: channelGroupsMhz.flatMap((first) => [first, first + 1, first + 2, first + 3]),
  customFrequencyAllowed: false,
  radioProtocols: [
    { name: 'TrimTalk 450S(9600)', code: 3 },
    { name: 'South(9600)', code: 4 },
    { name: 'TrimMask III(19200)', code: 9 },
    { name: 'South(19200)', code: 10 },
    { name: 'Lora(11000)', code: 80 },
  ],
  channelSpacings: [],
  pppTypes: ['BDS', 'HAS', 'RXN'],
}

/** The lines that make a VOREV receiver a rover; none while the caster's address is incomplete. */
export function flatRoverCommands(settings: RoverSetupSettings, roverId: string): string[] {
  const datalink = datalinkCommands(settings)
  // Checked before anything is put together, so a receiver never gets the mode without its
  // datalink.
  if (datalink.length === 0) return []
  return [...flatRoverModeCommands(settings, roverId), ...datalink, 'GET,DATALINK', 'GET,PPP']
}

/** What all rovers of the dialect begin with. */
export function flatRoverModeCommands(settings: RoverSetupSettings, roverId: string): string[] {
  return [
    'SET,MODE,ROVER',
    `SET,ROVER,${settings.cutoffDeg},${settings.diffDelayS},${roverId}`,
    `SET,PPK,${settings.ppkRecording ? 'ENABLE' : 'DISABLE'}`,
    'GET,PPK',
    'GET,MODE',
    'GET,ROVER',
  ]
}

function datalinkCommands(settings: RoverSetupSettings): string[] {
  switch (settings.datalink) {
    case 'phoneInternet':
      return ['SET,DATALINK,BLUETOOTH', 'SET,PPP,DISABLE']
    case 'deviceInternet': {
      const { ntripHost, ntripPort = 0, ntripMountpoint, ntripUser = '', ntripPassword = '' } = settings
      // A missing port defaults to 0 and fails here too. User and password may be empty.
      if (!ntripHost || !(ntripPort > 0) || !ntripMountpoint) return []
      // Empty credentials still keep their commas, so the fields behind them stay in place.
      const caster = [ntripHost, ntripPort, ntripMountpoint, ntripUser, ntripPassword].join(',')
      return [
        'SET,WLAN1,AP',
        `SET,NETWORK,NTRIP,${caster},CMNET,card,card`,
        'GET,NETWORK',
        'SET,DATALINK,NETWORK',
        'SET,PPP,DISABLE',
      ]
    }
    case 'internalRadio': {
      const radio = `SET,RADIO,${settings.radioChannel ?? 30},${settings.radioProtocol ?? 3}`
      // The receiver wants the line twice.
      return [radio, radio, 'GET,RADIO', 'SET,DATALINK,RADIO', 'SET,PPP,DISABLE']
    }
    case 'ppp':
      // An empty type also means "HAS", hence "||". This is the only datalink that enables PPP;
      // the others switch it off.
      return [
        `SET,PPP.TYPE,${settings.pppType || 'HAS'}`,
        'GET,PPP.TYPE',
        'SET,DATALINK,BLUETOOTH',
        'SET,PPP,ENABLE',
      ]
  }
}

/*
 * Maps the fitted radio module to the protocols and channel spacings that can be offered for it.
 * Codes belong to one module's list: TrimTalk is 1 in the list that the two GEO modules share and
 * 4 in the one for HARXON, so a code must be read together with its module.
 */
import type { RadioProtocolOption } from '../capabilities.ts'
import { RadioModule } from './raymand_pb.ts'

interface RadioOptions {
  radioProtocols: RadioProtocolOption[]
  channelSpacings: number[]
}

const geo: RadioOptions = {
  radioProtocols: [
    { name: 'TrimTalk', code: 1 },
    { name: 'TrimMarkIII', code: 2 },
    { name: 'SOUTH', code: 3 },
    { name: 'Trans EOT', code: 4 },
    { name: 'Satel', code: 7 },
    { name: 'HiTarget', code: 8 },
  ],
  channelSpacings: [2500],
}

const optionsOfModule: Record<number, RadioOptions> = {
  [RadioModule.SATEL]: {
    radioProtocols: [
      { name: 'SATEL 3AS', code: 1 },
      { name: 'PacCrest 4FSK', code: 2 },
      { name: 'PacCrest GMSK (Trans EOT)', code: 3 },
      { name: 'TrimTalk 450S (P)', code: 4 },
      { name: 'TrimTalk 450S (T)', code: 5 },
    ],
    channelSpacings: [1250, 2500],
  },
  [RadioModule.GEO_TRM201]: geo,
  [RadioModule.GEO_TRM230]: geo,
  [RadioModule.HARXON]: {
    radioProtocols: [
      { name: 'TT450S', code: 1 },
      { name: 'Trans EOT', code: 2 },
      { name: 'TrimMarkIII', code: 3 },
      { name: 'TrimTalk', code: 4 },
      { name: 'SOUTH', code: 5 },
      { name: 'Satel', code: 6 },
    ],
    channelSpacings: [],
  },
}

/** What the fitted radio offers; nothing without one. */
export function radioOptions(module: RadioModule): RadioOptions {
  // Modules without an entry get fresh empty lists; the entries above are shared objects, so
  // callers must not change them.
  return optionsOfModule[module] ?? { radioProtocols: [], channelSpacings: [] }
}

/** Names of the radio protocols, by their code in the dotted-key dialect. */
const radioProtocolNames = [
  'Satel',
  'PCC-4FSK',
  'PCC-GMSK',
  'TrimTalk 450S',
  'South 9600',
  'TrimTalk 450S(T)',
  'HiTarget(9600)',
  'HiTarget(19200)',
  'Trimmark II',
  'Trimmark III',
  'South 19200',
  'TrimTalk(4800)',
  'PCC-GMSK(4800)',
  'GEOTALK',
  'GEOMARK',
  '900M Hopping',
  'HZSZ',
  'GEO FHSS',
  'Freewave-900M',
  'Satel_ADL',
  'PCCFST',
  'PCCFST_ADL',
  'Satel 16FSK',
]

export function radioProtocolName(code: number): string {
  return radioProtocolNames[code] ?? `Protocol ${code}`
}

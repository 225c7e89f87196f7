const MASK = '•••'

/**
 * Command lines and replies that carry credentials, with the number of leading fields that are safe.
 * The rest of the line is masked: a password may itself hold the separator.
 */
const credentialLines: [start: RegExp, safeFields: number][] = [
  [/[#$@]?(SET|GET),NETWORK,/i, 3],
  [/[#$@]?(SET|GET),NTRIP(SERVER|CLIENT)?,/i, 3],
  [/[#$@]?(SET|GET),MOUNTPOINTLIST,/i, 2],
  [/[#$@]?(SET|GET),WLAN\d?,/i, 4],
  [/[#$@]?(SET|GET),WIFI,/i, 3],
  [/[#$@]?(SET|GET),FTP,/i, 2],
  [/(SET|GET),[\w.]*PASS(WORD)?,/i, 2],
  [/(SET|GET),[\w.]*WORKPARA,/i, 2],
]

/** Names of credentials, wherever "NAME,value" or "NAME=value" stands in a line. */
const credentialNames: [name: string, flags: string][] = [
  [
    String.raw`(?:[\w.]*(?:PASSWORD|PASSWD|USERPASS|APNPASS|PWD|PSK|TOKEN|SECRET|APIKEY|API_KEY)|(?:\b|_)PASS)`,
    'gi',
  ],
  // Names like "casterPass"; "compass" is none.
  [String.raw`\b[a-z]\w*Pass`, 'g'],
]

/** A quoted value reaches to its closing quote, also inside a quoted text, where both are escaped. */
const credentialPairs = credentialNames.map(
  ([name, flags]) =>
    new RegExp(String.raw`(${name}\\*["']?\s*[=:,]\s*)(?:(\\*["']).*?(?:(?<!\\)\2|$)|[^"',\s*&|}]+)`, flags),
)

/** `caster:host:port|mount|user|password` and the like: everything behind the name is masked. */
const credentialColonLines = /\b((?:dev)?(?:caster|ntrip|apn|wifi|ftplog)s?:)(?!off\b)\S.*$/i

/** "http://user:password@host". */
const addressCredentials = /(\/\/[^\s/:@]*:)[^\s/@]+(?=@)/g

const basicAuthorization = /(Authorization:\s*Basic\s+)\S+/gi

/** Masks passwords and tokens; every text that reaches a log or a "these commands were sent" dialog goes through it. */
export function redact(text: string): string {
  return text.split('\n').map(redactLine).join('\n')
}

function redactLine(line: string): string {
  for (const [start, safeFields] of credentialLines) {
    const match = start.exec(line)
    if (!match) continue
    const head = line.slice(0, match.index)
    const fields = line.slice(match.index).split(',')
    if (fields.length > safeFields) return `${head}${fields.slice(0, safeFields).join(',')},${MASK}`
  }
  const masked = line
    .replace(credentialColonLines, `$1${MASK}`)
    .replace(basicAuthorization, `$1${MASK}`)
    .replace(addressCredentials, `$1${MASK}`)
  return credentialPairs.reduce((text, pair) => text.replace(pair, `$1$2${MASK}$2`), masked)
}

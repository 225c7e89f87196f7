import { execFile } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { networkInterfaces } from 'node:os'
import { MethodError } from './errors.ts'

export interface WifiNetworkEntry {
  ssid: string
  /** Hardware address of the access point; '' when unknown. */
  bssid: string
  /** dBm; -127 when unknown. */
  rssi: number
  /** MHz; 0 when unknown. */
  frequency: number
  secured: boolean
}

/** Whether this device can list and join Wi-Fi networks for the app: NetworkManager does it on Linux. */
export async function canJoinWifi(): Promise<boolean> {
  const devices = await nmcli(['-t', '-f', 'TYPE,STATE', 'device']).catch(() => '')
  return devices
    .split('\n')
    .map(terseFields)
    .some(([type, state]) => type === 'wifi' && state !== 'unmanaged')
}

export async function isWifiOn(): Promise<boolean> {
  return (await nmcli(['radio', 'wifi'])).trim() === 'enabled'
}

export async function currentWifiNetwork(): Promise<string | undefined> {
  const list = await nmcli(['-t', '-f', 'ACTIVE,SSID', 'device', 'wifi', 'list', '--rescan', 'no'])
  return list
    .split('\n')
    .map(terseFields)
    .find(([active]) => active === 'yes')?.[1]
}

/** Each network once, with its strongest access point. */
export async function scanWifiNetworks(): Promise<WifiNetworkEntry[]> {
  const fields = 'SSID,BSSID,SIGNAL,FREQ,SECURITY'
  const list = await nmcli(['-t', '-f', fields, 'device', 'wifi', 'list', '--rescan', 'yes'])
  const networks = new Map<string, WifiNetworkEntry>()
  for (const line of list.split('\n')) {
    const [ssid, bssid, quality, frequency, security] = terseFields(line)
    // It gives the signal as a share of the range from -100 to -50 dBm.
    const rssi = Math.round(Number(quality) / 2) - 100
    if (!ssid || rssi <= (networks.get(ssid)?.rssi ?? -1000)) continue
    const secured = security !== '' && security !== '--'
    networks.set(ssid, { ssid, bssid, rssi, frequency: Number.parseInt(frequency, 10) || 0, secured })
  }
  return [...networks.values()].sort((a, b) => b.rssi - a.rssi)
}

export async function joinWifiNetwork(
  ssid: string,
  password: string | null,
  timeoutMs: number,
  signal: AbortSignal,
): Promise<void> {
  const wait = ['--wait', String(Math.ceil(timeoutMs / 1000))]
  const connect = [...wait, 'device', 'wifi', 'connect', ssid]
  // Other programs can read a command's arguments: the password is typed in when it is asked for.
  if (password) await nmcli(['--ask', ...connect], timeoutMs + 5000, signal, `${password}\n`)
  else await nmcli(connect, timeoutMs + 5000, signal)
}

export async function leaveWifiNetwork(ssid: string): Promise<void> {
  await nmcli(['connection', 'down', 'id', ssid])
}

/** Fields of one line of `nmcli -t`: colons between them, colons and backslashes inside them escaped. */
function terseFields(line: string): string[] {
  return [...line.matchAll(/((?:\\.|[^\\:])*)(?::|$)/g)].map(([, field]) => field.replace(/\\(.)/g, '$1'))
}

function nmcli(args: string[], timeout = 20_000, signal?: AbortSignal, input = ''): Promise<string> {
  const env = { ...process.env, LC_ALL: 'C' }
  return new Promise((resolve, reject) => {
    const program = execFile('nmcli', args, { timeout, signal, env }, (error, output, problem) => {
      if (!error) resolve(output)
      else if (signal?.aborted) reject(new MethodError('cancelled', 'given up'))
      else if (error.code === 'ENOENT') reject(new MethodError('missing', 'there is no NetworkManager'))
      else reject(nmcliError(problem.trim() || 'NetworkManager gave no reason'))
    })
    // It may end before it reads.
    program.stdin?.on('error', () => {})
    program.stdin?.end(input)
  })
}

function nmcliError(text: string): MethodError {
  if (/not authorized|insufficient privileges/i.test(text)) return new MethodError('refused', text)
  return new MethodError(/no network with ssid/i.test(text) ? 'not-found' : 'failed', text)
}

/**
 * Where a receiver may answer on the networks that this device is on: their gateways, wireless ones first. Where
 * the system hides its routes, the first address of each private network: hotspots take it for themselves.
 */
export function gatewayAddresses(): string[] {
  const routes = existsSync('/proc/net/route') ? readRoutes() : ''
  return [...new Set([...parseGateways(routes, isWireless), ...firstAddresses()])]
}

function readRoutes(): string {
  try {
    return readFileSync('/proc/net/route', 'latin1')
  } catch {
    return ''
  }
}

const isWireless = (device: string) => existsSync(`/sys/class/net/${device}/wireless`)

/** The gateways of Linux's route table, whose addresses are hexadecimal with the last byte first. */
export function parseGateways(table: string, isWireless: (device: string) => boolean): string[] {
  const routes = table
    .split('\n')
    .slice(1)
    .map((line) => line.split(/\s+/))
    .filter(([, destination, gateway]) => destination === '00000000' && gateway !== '00000000')
    .map(([device, , gateway]) => ({
      wireless: isWireless(device),
      address: Buffer.from(gateway, 'hex').reverse().join('.'),
    }))
  return routes.sort((a, b) => Number(b.wireless) - Number(a.wireless)).map(({ address }) => address)
}

function firstAddresses(): string[] {
  try {
    return Object.values(networkInterfaces())
      .flatMap((addresses) => addresses ?? [])
      .filter(({ family, address }) => family === 'IPv4' && /^(10|172|192\.168)\./.test(address))
      .map(({ address }) => address.replace(/\d+$/, '1'))
  } catch {
    return []
  }
}

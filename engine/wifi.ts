import { createSocket, type Socket as UdpSocket } from 'node:dgram'
import { connect, isIPv4, type Socket } from 'node:net'
import { openWithSystem } from './device.ts'
import { MethodError } from './errors.ts'
import {
  canJoinWifi,
  currentWifiNetwork,
  gatewayAddresses,
  isWifiOn,
  joinWifiNetwork,
  leaveWifiNetwork,
  scanWifiNetworks,
  type WifiNetworkEntry,
} from './wifiNetworks.ts'

/** What comes from the receiver without being asked for. */
export type RtkWifiEvent = { type: 'tcp' | 'udp'; data: Uint8Array } | { type: 'tcpclosed' }

export interface RtkWifiStatus {
  /** The TCP link to the receiver is open. */
  connected: boolean
  /** The network that this device is on, as far as it tells. */
  ssid: string | null
  /** This device can list and join networks for the app. */
  supported: boolean
  wifiEnabled: boolean | null
}

/**
 * The way to receivers with a Wi-Fi of their own. A network may also be named by the receiver's address ("192.168.1.1",
 * with a port where it is not the usual one): then the user has joined it in the system's settings.
 */
export interface WifiMethods {
  /** The networks in range; where the device does not list them, the receivers that answer on those it has joined. */
  scan(): Promise<WifiNetworkEntry[]>
  /**
   * Joins a network, unless the device is on it already. Fails with 'missing' where the user has to join it by hand,
   * and with 'refused' where the system does not let the app.
   */
  connect(args: {
    ssid: string
    password: string | null
    bssid: null
    timeoutMs: number
  }): Promise<{ ssid: string }>
  /** Ends all links and leaves the network that `connect` has joined. */
  disconnect(): Promise<void>
  status(): Promise<RtkWifiStatus>
  /** Opens the system's Wi-Fi settings; false where the app cannot. */
  openWifiSettings(): Promise<boolean>
  /** The address of the receiver: the gateway of its network. */
  gateway(): string
  /** Opens the receiver's data port, or goes on with it when it is open already; no host: the receiver. */
  tcpOpen(args: { port: number; host: string | null }): Promise<void>
  tcpIsOpen(): boolean
  tcpWrite(args: { data: Uint8Array }): Promise<boolean>
  /** Which of these ports are open. */
  tcpProbe(args: { ports: number[]; host: string | null; timeoutMs: number }): Promise<number[]>
  /** Sends the heartbeat now and in every interval; datagrams come as events. */
  udpStart(args: {
    port: number
    heartbeat: Uint8Array
    intervalMs: number
    host: string | null
  }): Promise<void>
  udpStop(): void
}

/** Where receivers serve their data. */
const RECEIVER_PORT = 1212
const TCP_OPEN_MS = 10_000
/** Receivers send every second; one that is silent for so long has gone out of range. */
const SILENT_MS = 30_000
const PROBES_AT_ONCE = 200

export function openWifi(emit: (event: RtkWifiEvent) => void): WifiMethods {
  /** Where the receiver is, when it is not simply the gateway. */
  let receiver: Address | undefined
  let joined: string | undefined
  let joining: AbortController | undefined
  let tcp: { socket: Socket; host: string; port: number } | undefined
  /** Counts how often all links were ended: what was on its way then comes too late. */
  let ends = 0
  let udp: { socket: UdpSocket; heartbeat: NodeJS.Timeout } | undefined

  function gateway(): string {
    const address = receiver?.host ?? gatewayAddresses()[0]
    if (!address) throw new MethodError('not-found', 'this device is on no network')
    return address
  }

  function closeTcp(): void {
    const last = tcp
    tcp = undefined
    last?.socket.destroy()
  }

  function udpStop(): void {
    clearInterval(udp?.heartbeat)
    udp?.socket.close()
    udp = undefined
  }

  return {
    async scan() {
      if (await canJoinWifi()) return scanWifiNetworks()
      const unknown = { bssid: '', rssi: -127, frequency: 0, secured: false }
      return (await answeringReceivers()).map((ssid) => ({ ssid, ...unknown }))
    },
    async connect({ ssid, password, timeoutMs }) {
      receiver = addressIn(ssid)
      if (receiver) return { ssid }
      if (!(await canJoinWifi())) {
        const [host] = await answeringReceivers()
        if (!host) throw new MethodError('missing', 'this device joins no networks for the app')
        receiver = { host }
      } else if ((await currentWifiNetwork()) !== ssid) {
        joining?.abort()
        joining = new AbortController()
        await joinWifiNetwork(ssid, password, timeoutMs, joining.signal)
        joined = ssid
      }
      return { ssid }
    },
    async disconnect() {
      ends++
      joining?.abort()
      closeTcp()
      udpStop()
      receiver = undefined
      const left = joined
      joined = undefined
      if (left !== undefined) await leaveWifiNetwork(left)
    },
    async status() {
      const supported = await canJoinWifi()
      const ssid = supported ? ((await currentWifiNetwork()) ?? null) : null
      return {
        connected: tcp !== undefined,
        ssid,
        supported,
        wifiEnabled: supported ? await isWifiOn() : null,
      }
    },
    openWifiSettings: () => openWithSystem(wifiSettings[process.platform]),
    gateway,
    async tcpOpen(args) {
      const host = args.host ?? gateway()
      const port = receiver?.port ?? args.port
      if (tcp?.host === host && tcp.port === port) return
      closeTcp()
      const endsBefore = ends
      const socket = await openTcp(host, port)
      if (ends !== endsBefore) {
        socket.destroy()
        throw new MethodError('cancelled', 'disconnected meanwhile')
      }
      const mine = { socket, host, port }
      tcp = mine
      // The socket's own timer counts what is sent too, and to a dead receiver that goes on for minutes.
      const silence = setTimeout(() => socket.destroy(), SILENT_MS)
      socket.setTimeout(0)
      socket.on('data', (data: Buffer) => {
        silence.refresh()
        if (tcp === mine) emit({ type: 'tcp', data })
      })
      socket.on('close', () => {
        clearTimeout(silence)
        if (tcp !== mine) return
        tcp = undefined
        emit({ type: 'tcpclosed' })
      })
    },
    tcpIsOpen: () => tcp !== undefined,
    async tcpWrite({ data }) {
      const socket = tcp?.socket
      if (!socket?.writable) return false
      return new Promise((resolve) => socket.write(data, (error) => resolve(!error)))
    },
    async tcpProbe({ ports, host, timeoutMs }) {
      const address = host ?? gateway()
      const open: number[] = []
      for (let start = 0; start < ports.length; start += PROBES_AT_ONCE) {
        const some = ports.slice(start, start + PROBES_AT_ONCE)
        const answers = await Promise.all(some.map((port) => isPortOpen(address, port, timeoutMs)))
        open.push(...some.filter((_, index) => answers[index]))
      }
      return open
    },
    async udpStart({ port, heartbeat, intervalMs, host }) {
      const address = host ?? gateway()
      udpStop()
      const socket = createSocket('udp4')
      await new Promise<void>((resolve, reject) => {
        socket.once('error', reject)
        socket.bind(0, resolve)
      })
      const beat = () => socket.send(heartbeat, port, address, () => undefined)
      udp = { socket, heartbeat: setInterval(beat, intervalMs) }
      socket.on('error', udpStop)
      socket.on('message', (data) => emit({ type: 'udp', data }))
      beat()
    },
    udpStop,
  }
}

interface Address {
  host: string
  port?: number
}

/** "192.168.1.1" or "192.168.1.1:1212"; undefined for the name of a network. */
function addressIn(network: string): Address | undefined {
  const [, host, port] = /^([\d.]+)(?::(\d{1,5}))?$/.exec(network) ?? []
  if (!isIPv4(host ?? '')) return undefined
  return port === undefined ? { host } : { host, port: Number(port) }
}

/** The receivers that serve their data on the networks that this device has joined. */
async function answeringReceivers(): Promise<string[]> {
  const hosts = gatewayAddresses()
  const answers = await Promise.all(hosts.map((host) => isPortOpen(host, RECEIVER_PORT, 1500)))
  return hosts.filter((_, index) => answers[index])
}

function openTcp(host: string, port: number): Promise<Socket> {
  return new Promise((resolve, reject) => {
    const socket = connect({ host, port, noDelay: true, timeout: TCP_OPEN_MS }, () => resolve(socket))
    socket.once('timeout', () => socket.destroy(new Error('no answer')))
    socket.on('error', (error) => reject(new MethodError('failed', `${host}:${port}: ${error.message}`)))
  })
}

function isPortOpen(host: string, port: number, timeout: number): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect({ host, port, timeout })
    const end = (open: boolean) => {
      socket.destroy()
      resolve(open)
    }
    socket.on('connect', () => end(true))
    socket.on('timeout', () => end(false))
    socket.on('error', () => end(false))
  })
}

const wifiSettings: Partial<Record<NodeJS.Platform, string[]>> = {
  android: ['am', 'start', '-a', 'android.settings.WIFI_SETTINGS'],
  darwin: ['open', 'x-apple.systempreferences:com.apple.wifi-settings-extension'],
  linux: ['nm-connection-editor'],
  win32: ['explorer', 'ms-settings:network-wifi'],
}

/*
 * Checks the links to a receiver over a serial port, over the network and through gpsd, without
 * any hardware. Pseudo-terminals, servers on the loopback interface and a small shell script take
 * the other side. Each case starts with its own temporary folder and an echoing receiver, and what
 * it sends comes back as events. These arrive at some later moment, so the cases poll with
 * `vi.waitFor` instead of checking at once. A case that closes the shared server and goes on must
 * put a new one in its place.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  type FakeReceiver,
  linkSerialPort,
  openPseudoTerminal,
  serveFakeReceiver,
} from '../scripts/fake/fakeReceiver.ts'
import { openGpsd, type PhoneNmeaEvent } from './gpsd.ts'
import { openSerial } from './serial.ts'
import { openWifi, type RtkWifiEvent } from './wifi.ts'
import { parseGateways } from './wifiNetworks.ts'

/**
 * A terminal in its usual mode acts on such bytes or changes them, for example 13 into 10. Only a
 * link in raw mode brings all eight back unchanged.
 */
const CTRL_BYTES = Uint8Array.of(0, 3, 10, 13, 17, 19, 26, 255)
let folder: string
let receiver: FakeReceiver & { taken: number[] }
let served: Awaited<ReturnType<typeof serveFakeReceiver>>

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'orvane-links-'))
  mkdirSync(join(folder, 'support'))
  const taken: number[] = []
  receiver = {
    name: 'echo',
    taken,
    // Notes the bytes and sends them back, so one write can be checked at both ends.
    onCommand(bytes) {
      taken.push(...bytes)
      return [bytes]
    },
    // Nothing is sent unasked, so whatever arrives is an echo.
    everySecond: () => [],
  }
  served = await serveFakeReceiver(receiver)
})
afterEach(async () => {
  vi.unstubAllEnvs()
  // Closes the server that `served` holds at the end of the case, which need not be the one opened
  // before it.
  await served.close()
  rmSync(folder, { recursive: true })
})

test('a serial port is found, paired, opened, and carries every byte as it is; a pulled cable is noticed', async () => {
  const received: number[] = []
  const serial = openSerial(
    folder,
    (event) => received.push(...event.raw_bytes),
    () => {},
  )
  // Joins the terminal to the receiver's TCP port: what is written to the serial side reaches
  // `onCommand`, and its answer comes back the same way.
  const cable = await openPseudoTerminal(served.port)
  const address = linkSerialPort(folder, 'test cable', cable.path)

  expect(await serial.bt_classic_scan_start()).toBe(true)
  expect(await serial.bt_classic_get_scan_results()).toMatchObject({
    scanning: true,
    devices: { [address]: 'test cable' },
  })
  // The scan alone pairs nothing: the map is still empty, and 10 is the state of a port that is
  // not paired.
  expect([serial.get_bd_map(), serial.bt_classic_bond_state({ bdaddr: address })]).toEqual([{}, 10])
  expect(await serial.bt_classic_pair({ bdaddr: '/dev/none' })).toBe(false)
  expect(await serial.bt_classic_pair({ bdaddr: address })).toBe(true)
  // A second instance on the same folder knows the pairing, so it does not live in the first
  // instance alone.
  expect(openSerial(folder, vi.fn(), vi.fn()).get_bd_map()).toEqual({ [address]: 'test cable' })

  await serial.connect({ bdaddr: address })
  // Connecting again to the open port must do no harm: the exact comparison below would show bytes
  // that arrive twice.
  await serial.connect({ bdaddr: address })
  expect(await serial.send_raw_to_device({ bytes: CTRL_BYTES })).toBe(true)
  await vi.waitFor(() => expect(received).toEqual([...CTRL_BYTES]))
  // Needs no waiting, since the echo can only have come back after the receiver took the bytes.
  expect(receiver.taken).toEqual([...CTRL_BYTES])

  cable.close()
  await vi.waitFor(() => expect(serial.is_bt_connected()).toBe(false))
  // Writing to a lost link answers false instead of throwing.
  expect(await serial.send_raw_to_device({ bytes: CTRL_BYTES })).toBe(false)
  // The system soon gives the terminal's path to another one.
  rmSync(address)
  await expect(serial.connect({ bdaddr: address })).rejects.toMatchObject({ kind: 'not-found' })
  // This path exists but is no listed serial port. Connecting must not open just any device it is
  // given.
  await expect(serial.connect({ bdaddr: '/dev/zero' })).rejects.toMatchObject({ kind: 'not-found' })
})

test('a system without the program that lists serial ports has none', async () => {
  // With only the temporary folder on the path, the listing program cannot be found. The scan
  // still starts and simply finds nothing.
  vi.stubEnv('PATH', folder)
  const serial = openSerial(folder, vi.fn(), vi.fn())
  expect(await serial.bt_classic_scan_start()).toBe(true)
  expect(await serial.bt_classic_get_scan_results()).toMatchObject({ devices: {} })
  await expect(serial.connect({ bdaddr: '/dev/none' })).rejects.toMatchObject({ kind: 'not-found' })
})

test('a cable that is pulled in the middle of a read is noticed too', async () => {
  const flood = createServer((link) => {
    // 80,000 bytes each millisecond keep the reader busy, so that the cable goes while a read is
    // under way.
    const timer = setInterval(() => link.write(new Uint8Array(80_000)), 1)
    // The link may break during a write, and an `error` event without a listener would end the
    // process.
    link.on('close', () => clearInterval(timer)).on('error', () => {})
  })
  await new Promise<void>((resolve) => flood.listen(0, '127.0.0.1', resolve))
  const onBytes = vi.fn()
  const serial = openSerial(folder, onBytes, vi.fn())
  // Whether the cut falls into a read is a matter of timing, hence several rounds with the same
  // instance.
  for (let round = 0; round < 4; round++) {
    const cable = await openPseudoTerminal((flood.address() as AddressInfo).port)
    // Forgets the earlier rounds, so that the wait below is for bytes of this cable.
    onBytes.mockClear()
    await serial.connect({ bdaddr: linkSerialPort(folder, 'test cable', cable.path) })
    await vi.waitFor(() => expect(onBytes).toHaveBeenCalled())
    cable.close()
    // Allows 5 s in place of the usual 1 s.
    await vi.waitFor(() => expect(serial.is_bt_connected()).toBe(false), 5000)
  }
  flood.close()
})

test('a receiver on the network: bytes both ways, a link that outlives the page, and its end', async () => {
  const events: RtkWifiEvent[] = []
  const wifi = openWifi((event) => events.push(event))
  // A name of the form host:port leads straight to a receiver on the network, without joining a
  // wireless one.
  const ssid = `127.0.0.1:${served.port}`
  const join = { ssid, password: null, bssid: null, timeoutMs: 1000 }
  // Nothing listens on 1212 here. The port in the name above has to win over this one, or no echo
  // would come.
  const open = { port: 1212, host: null }
  expect(await wifi.connect(join)).toEqual({ ssid })
  await wifi.tcpOpen(open)
  // What a reloaded page does: it joins and opens once more. The link must stay the same, so the
  // events below hold one echo and no `tcpclosed`.
  await wifi.connect(join)
  await wifi.tcpOpen(open)
  expect(await wifi.tcpWrite({ data: CTRL_BYTES })).toBe(true)
  await vi.waitFor(() => expect(events).toEqual([{ type: 'tcp', data: Buffer.from(CTRL_BYTES) }]))
  // Of the two ports only the receiver's answers; port 1 has no listener and is left out.
  expect(await wifi.tcpProbe({ ports: [1, served.port], host: null, timeoutMs: 400 })).toEqual([served.port])

  await served.close()
  await vi.waitFor(() => expect(events.at(-1)).toEqual({ type: 'tcpclosed' }))
  expect(await wifi.tcpWrite({ data: CTRL_BYTES })).toBe(false)
  await expect(wifi.tcpOpen(open)).rejects.toThrow('ECONNREFUSED')
  // The rest of the case and the cleanup after it need an open server. Its port may differ, so the
  // name is put together anew below.
  served = await serveFakeReceiver(receiver)

  await wifi.connect({ ...join, ssid: `127.0.0.1:${served.port}` })
  // Deliberately not awaited: the disconnect has to come while the link is still being opened, and
  // must end the attempt as cancelled.
  const late = wifi.tcpOpen(open)
  await wifi.disconnect()
  await expect(late).rejects.toMatchObject({ kind: 'cancelled' })
  expect(await wifi.status()).toMatchObject({ connected: false })
})

test('a receiver on the network that falls silent is given up, whatever is sent to it', async () => {
  receiver.onCommand = () => []
  // Only these two are faked, so sockets go on working. It has to happen before the link is
  // opened, or its timers would run on the real clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const emit = vi.fn()
  const wifi = openWifi(emit)
  await wifi.connect({ ssid: `127.0.0.1:${served.port}`, password: null, bssid: null, timeoutMs: 1000 })
  await wifi.tcpOpen({ port: 1212, host: null })
  // Three rounds of 10 s, each with a write before it. If writing counted as a sign of life, the
  // 30 s of silence would never add up.
  for (let second = 0; second < 30; second += 10) {
    expect(await wifi.tcpWrite({ data: CTRL_BYTES })).toBe(true)
    vi.advanceTimersByTime(10_000)
  }
  // With a faked clock `vi.waitFor` would move the time on by itself, and more than the 30 s would
  // pass.
  vi.useRealTimers()
  await vi.waitFor(() => expect(emit).toHaveBeenCalledWith({ type: 'tcpclosed' }))
})

test('NetworkManager lists and joins networks; without the right to join, the failure says so', async () => {
  // Stands in for the program: prints what it prints, and writes down how it was called.
  const program = join(folder, 'nmcli')
  writeFileSync(
    program,
    `#!/bin/sh
echo "$*" >> ${folder}/calls
case "$*" in
  "-t -f TYPE,STATE device") printf 'ethernet:connected\\nwifi:disconnected\\n' ;;
  *"wifi list --rescan no") printf 'no:GNSS-123\\nyes:Office\\n' ;;
  *"wifi list --rescan yes") printf '%s\\n' 'GNSS-123:AA\\:BB\\:CC\\:00\\:11\\:22:72:2437 MHz:WPA2' \\
    'GNSS-123:AA\\:BB\\:CC\\:00\\:11\\:23:90:5180 MHz:WPA2' ':AA\\:BB\\:CC\\:00\\:11\\:24:99:2412 MHz:' 'a\\:b\\\\c:AA\\:00\\:00\\:00\\:00\\:01:40:2412 MHz:' ;;
  *"connect Locked"*) echo 'Error: Not authorized to control networking.' >&2; exit 4 ;;
  *"connect Mute"*) exit 1 ;;
  "--ask "*) read -r word && echo "typed $word" >> ${folder}/calls ;;
esac
`,
  )
  chmodSync(program, 0o700)
  // The folder comes first, so the script is found before an installed `nmcli`, while other
  // programs stay within reach.
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`)
  const wifi = openWifi(() => {})
  // Two access points share the first name and the stronger one stays. Signal 90 becomes 90 / 2 -
  // 100 = -55, and 40 becomes -80. The entry without a name is dropped although it is the
  // strongest, and the backslashes that shield colons are taken out.
  expect(await wifi.scan()).toEqual([
    { ssid: 'GNSS-123', bssid: 'AA:BB:CC:00:11:23', rssi: -55, frequency: 5180, secured: true },
    { ssid: 'a:b\\c', bssid: 'AA:00:00:00:00:01', rssi: -80, frequency: 2412, secured: false },
  ])
  const args = { password: 'its word', bssid: null, timeoutMs: 45_000 }
  // Both programs fail, but only this one says that the right is missing. The silent failure after
  // it stays a general one.
  await expect(wifi.connect({ ...args, ssid: 'Locked' })).rejects.toMatchObject({ kind: 'refused' })
  await expect(wifi.connect({ ...args, ssid: 'Mute' })).rejects.toMatchObject({ kind: 'failed' })
  // The list shows this network as the active one, so no call to join it may follow.
  await wifi.connect({ ...args, ssid: 'Office' })
  await wifi.connect({ ...args, ssid: 'GNSS-123' })
  await wifi.disconnect()
  const calls = readFileSync(join(folder, 'calls'), 'utf8')
  expect(calls).not.toContain('connect Office')
  // 45,000 ms become 45 s. The password goes in as typed input and is not among the logged
  // arguments, where other processes could read it.
  expect(calls).toContain('--ask --wait 45 device wifi connect GNSS-123\ntyped its word\n')
  // Without the `m` flag `$` matches only at the very end, so taking the connection down must be
  // the last call.
  expect(calls).toMatch(/connection down id GNSS-123\n$/)
})

test('the gateway of the wireless network comes first', () => {
  // Only rows with destination 00000000 lead to a gateway for everything else, so the third is
  // skipped. The gateway's bytes stand in reverse: in 0101A8C0 the last pair, C0, is the first
  // number, 192.
  const table = [
    'Iface\tDestination\tGateway \tFlags',
    'eth0\t00000000\t010200C0\t0003',
    'eth0\t000200C0\t00000000\t0001',
    'wlan0\t00000000\t0101A8C0\t0003',
  ].join('\n')
  // The wired row stands first in the table, yet the wireless gateway has to lead.
  expect(parseGateways(table, (device) => device === 'wlan0')).toEqual(['192.168.1.1', '192.0.2.1'])
})

test('sentences of gpsd, cut anywhere; a gpsd without a receiver is none', async () => {
  // One answer for each connection: the first has a receiver, the second has none.
  const devices = ['[{"path":"/dev/gnss0"}]', '[]']
  const gpsd = createServer((link) => {
    link.write('{"class":"VERSION","release":"3.25"}\r\n')
    link.once('data', (request) => {
      expect(String(request)).toContain('"nmea":true')
      // The write ends in the middle of a sentence and the rest follows 50 ms later, so the reader
      // has to keep the unfinished piece. The JSON lines must not come out as sentences.
      link.write(`{"class":"DEVICES","devices":${devices.shift()}}\r\n$GPGGA,1*00\r\n$GP`)
      setTimeout(() => link.end('RMC,2*00\r\n'), 50)
    })
    link.on('error', () => {})
  })
  await new Promise<void>((resolve) => gpsd.listen(0, '127.0.0.1', resolve))
  const events: PhoneNmeaEvent[] = []
  const phone = openGpsd((event) => events.push(event), (gpsd.address() as AddressInfo).port)
  await phone.start()
  expect(phone.isRunning()).toBe(true)
  await vi.waitFor(() =>
    expect(events).toEqual([{ nmea: '$GPGGA,1*00' }, { nmea: '$GPRMC,2*00' }, { ended: true }]),
  )
  expect(phone.isRunning()).toBe(false)
  // gpsd answers here, but with an empty list of devices. That counts the same as no gpsd at all,
  // which the last call checks after the server has closed.
  await expect(phone.start()).rejects.toMatchObject({ kind: 'missing' })
  gpsd.close()
  await expect(phone.start()).rejects.toMatchObject({ kind: 'missing' })
})

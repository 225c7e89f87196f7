import { existsSync, readdirSync, realpathSync } from 'node:fs'
import { basename, join } from 'node:path'

/**
 * The serial ports of this device, with a name for people, by path. Ports that the system does not list
 * (a pseudo-terminal, for one) can be linked into `linkedFolder`; the link's name is theirs.
 */
export async function listSerialPorts(linkedFolder: string): Promise<Map<string, string>> {
  const ports = linkedPorts(linkedFolder)
  try {
    const { SerialPort } = await import('serialport')
    for (const port of await SerialPort.list()) {
      if (hasHardware(port.path)) ports.set(port.path, portName(port))
    }
  } catch (error) {
    // Phones do not tell their ports. Small Linux systems lack the program that does (udevadm): they list none.
    if (ports.size === 0 && (error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
  }
  return ports
}

function linkedPorts(folder: string): Map<string, string> {
  try {
    const names = readdirSync(folder).filter((name) => existsSync(join(folder, name)))
    return new Map(names.map((name) => [join(folder, name), name]))
  } catch {
    return new Map()
  }
}

function portName(port: { path: string; manufacturer?: string; friendlyName?: string }): string {
  return port.friendlyName ?? port.manufacturer ?? basename(port.path).replace(/^(tty|cu)\./, '')
}

/** Linux's own places for ports that a computer may have, and those of the virtual machine on Android devices. */
const emptyPlaces = /\/platform\/(serial8250|3f8\.[^/]*)\//

/** Linux keeps places for serial ports that a computer may have; most of them are empty. */
function hasHardware(path: string): boolean {
  if (process.platform !== 'linux' || !path.startsWith('/dev/ttyS')) return true
  try {
    return !emptyPlaces.test(realpathSync(`/sys/class/tty/${basename(path)}`))
  } catch {
    return false
  }
}

import { type DriverHost, type EncodedCommand, ReceiverDriver } from './driver.ts'
import { lineFramer } from './lineFramer.ts'

/** Any receiver that sends standard sentences, and the base of the families whose stream is lines of text. */
export class TextLineReceiverAdapter extends ReceiverDriver {
  protected readonly name: string
  readonly #lines = lineFramer()

  constructor(name = 'Generic NMEA') {
    super()
    this.name = name
  }

  displayName(): string {
    return this.name
  }

  reset(): void {
    this.#lines.reset()
  }

  feedBytes(bytes: Uint8Array, host: DriverHost): void {
    for (const line of this.#lines.push(bytes)) this.handleLine(line, host)
  }

  handleLine(line: string, host: DriverHost): void {
    if (line.startsWith('$') || line.startsWith('!')) host.forwardNmeaLine(line)
  }

  encodeCommand(line: string): EncodedCommand {
    return { outcome: 'send', bytes: new TextEncoder().encode(`${line}\r\n`) }
  }
}

/*
 * Checks that a driver understands a stream the same way however it is cut and whatever lies
 * between its lines. The output of a fake receiver is recorded once and fed in three forms: whole,
 * byte by byte, and with noise between the parts.
 */
import { expect, test } from 'vitest'
import { createReceiver as createAtlas } from '../../../scripts/fake/atlas.ts'
import { outputBytes } from '../../../scripts/fake/fakeReceiver.ts'
import { createReceiver as createFlat } from '../../../scripts/fake/flat.ts'
import { createReceiver as createSic } from '../../../scripts/fake/sic.ts'
import { noiseBytes, recordingHost } from '../../../test/recordingHost.ts'
import { createReceiverDriver } from './createDriver.ts'
import { latin1, toBytes } from './lineFramer.ts'

test.each([
  { brand: 'ATLAS', model: 'Generic', receiver: createAtlas(), queries: ['GET,ALL'] },
  { brand: 'VOREV', model: 'AP10', receiver: createFlat(), queries: ['GET,ALL', 'INPUT,DIFFERENCE,D3*77'] },
  {
    brand: 'SANDING',
    model: 'T7',
    receiver: createSic(),
    queries: ['#SIC,,GET,DEVICE.INFO', '#SIC,,GET,ANTENNA.INFO'],
  },
])(
  '$brand $model: any bytes, in pieces of any size, between the same lines: the same values',
  async ({ brand, model, receiver, queries }) => {
    const stream = [
      ...queries.flatMap((line) => receiver.onCommand(toBytes(`${line}\r\n`))),
      ...receiver.everySecond(),
    ]
    // Each run gets a new driver and host, so nothing learned from one form helps with the next.
    const understood = async (pieces: Uint8Array[]) => {
      const [driver, host] = [await createReceiverDriver(brand, model), recordingHost()]
      for (const piece of pieces) driver.feedBytes(piece, host)
      // The time of reception differs from run to run, so it is levelled before the comparison.
      Object.assign(host.values.device_snr_table!, { receivedMs: 0 })
      return host
    }
    const whole = await understood([outputBytes(stream)])
    expect(whole.lines.length).toBeGreaterThan(5)
    const slow = await understood([...outputBytes(stream)].map((byte) => Uint8Array.of(byte)))
    expect(slow).toMatchObject({ values: whole.values, lines: whole.lines })
    // The line feed after the noise ends it as a line of its own; without it, the noise would run
    // into the receiver's next line and spoil it.
    const noisy = await understood(
      stream.flatMap((part, i) => [noiseBytes(i * 500, i), toBytes(`\n${latin1(outputBytes([part]))}`)]),
    )
    expect(noisy.values).toEqual(whole.values)
  },
)

/*
 * Simulates a receiver that is spoken to in lines of text. Commands pass through answer, which
 * handles marker starts and the list of mount points itself, notes the start or end of a
 * calibration, and leaves the remaining replies to the flat dialect. Commands only set the state
 * of a marker or a calibration; everySecond moves both on and reports their progress.
 */
import { wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'
import { type FakeReceiver, type Output, onLines } from './fakeReceiver.ts'
import { flatDialect, flatReply, refuseFlat } from './flat.ts'

const POINTS_PER_DIRECTION = 50

/** An ATLAS rover that knows PPK markers, the mount points of a caster and the pole calibration. */
export function createReceiver(): FakeReceiver {
  const registers = new Map([
    ['SERIAL', 'AT11223344'],
    ['VERSION', 'A2,3.1.4,1.6'],
    ['MANUFACTUREDATE', '2025-09-01'],
    ['BLUETOOTH_NAME', 'ATLAS-3344'],
    ['MODE', 'ROVER'],
    ['DATALINK', 'BLUETOOTH'],
    ['POWER.SOURCE', 'BATTERY'],
    ['POWER.BATTERYLEVEL', '64%'],
    ['ANTENNA', 'ATANT,70.0,40.0,62.0,70.0'],
    ['FEATURES', 'RTK,TILT'],
    ['GNSS.INFO', 'UM980,5566,7,R4.10'],
    ['INS.INFO', 'HZMX,99,2.0'],
    ['CUTOFF', '10'],
    ['SATELLITESYSTEM', 'ENABLE,ENABLE,ENABLE,ENABLE,DISABLE'],
    ['ROVER', '10,30,AT01'],
    ['PPK', 'DISABLE'],
    ['STATIC_STATE', 'DISABLED'],
    ['STATIC', '5,3.0000,1000,1234,PHASE,0.0620,GNSS'],
    ['BASE', '0,5,3.0000,51.3381|35.6997|1170.5,RTCM32,AUTO,RTCM32|RTCM30'],
    ['NETWORK', 'NTRIP,caster.example,2101,MOUNT,user,secret,,,'],
    ['MOBILE', 'ENABLE'],
    ['WLAN0', 'AP,ATLAS-3344,secret,0,192.168.10.1'],
  ])
  // The dialect is given the same map that the functions below read for PPK and POWEROFF.
  const dialect = flatDialect(registers)
  let marker: { fields: string[]; sample: number; total: number } | undefined
  let calibrationPoints: number | undefined

  function answer(line: string): Output[] {
    if (registers.has('POWEROFF')) return []
    if (line.startsWith('GET,MOUNTPOINTLIST,'))
      return [flatReply('GET,MOUNTPOINTLIST,NEAREST|TEHRAN|KARAJ,OK')]
    // Zero means started and undefined means idle, so the checks compare with undefined. The line
    // still goes on to the dialect for its reply.
    if (line === 'SET,INS.INSTALLANGLE,CALIBRATE') calibrationPoints = 0
    if (line === 'SET,INS.INSTALLANGLE,CANCLE') calibrationPoints = undefined
    if (line.startsWith('PPK,MARKER-START,')) return [startMarker(line.split(',').slice(2))]
    return dialect.answer(line)
  }

  /** Name, number, height type, height, epochs, interval. */
  function startMarker(fields: string[]): string {
    // PPK is DISABLE in the starting registers, so a marker is refused until that register reads
    // ENABLE.
    if (registers.get('PPK') !== 'ENABLE') return flatReply('PPK,MARKER-START,ERROR')
    // Keeps the name and number to repeat in each sample, and takes the epochs as the count of
    // samples. A new start replaces a marker that is still running.
    marker = { fields: fields.slice(0, 2), sample: 0, total: Number(fields[4]) }
    return flatReply('PPK,MARKER-START,OK')
  }

  function markerSample(): Output[] {
    if (!marker) return []
    const { fields, total } = marker
    const sample = ++marker.sample
    // Samples count from 1, and the last one is still reported: with a total of 5, the fifth reply
    // carries 5,5 and later calls give nothing.
    if (sample >= total) marker = undefined
    return [flatReply(`PPK,MARKER-SAMPLE,${fields.join(',')},${sample},${total}`)]
  }

  function calibrationProgress(): Output[] {
    if (calibrationPoints === undefined) return []
    calibrationPoints += 10
    const done = calibrationPoints
    // Fills the directions one after another: 70 points give 50, 20, 0, 0.
    const counts = [0, 1, 2, 3].map((direction) =>
      Math.min(POINTS_PER_DIRECTION, Math.max(0, done - direction * POINTS_PER_DIRECTION)),
    )
    // At exactly 200 points the full counts are still reported; the next call reaches 210, sends
    // the result and ends the calibration.
    if (done > 4 * POINTS_PER_DIRECTION) {
      calibrationPoints = undefined
      return [`${wrapNmeaSentence('INS.CAL,OK 0.012 -0.034 1.570')}\r\n`]
    }
    // Subtracting 1 keeps a direction current until its last point: 50 points still give direction
    // 0, and 60 give 1.
    const direction = Math.min(3, Math.floor((done - 1) / POINTS_PER_DIRECTION))
    const fields = [90, direction, ...counts, (direction * 90).toFixed(1), '12.5', 'F'.repeat(32)]
    return [`${wrapNmeaSentence(`INS.CAL,${fields.join(',')}`)}\r\n`]
  }

  return {
    name: 'ATLAS',
    onCommand: onLines(answer),
    refuse: refuseFlat,
    // While POWEROFF is set the counters stand still too, since the functions that advance them
    // are not called.
    everySecond: () =>
      registers.has('POWEROFF')
        ? []
        : [...dialect.everySecond(), ...markerSample(), ...calibrationProgress()],
  }
}

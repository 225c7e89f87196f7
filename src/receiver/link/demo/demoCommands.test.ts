/*
 * Sends command lines to `answerDemoCommand` and checks the answer text, the changed state and the
 * reported effect. Each case starts from a newly reset state, and the lines of one case share it,
 * so a later line sees what an earlier one set. The instant passed is 0 throughout, since no
 * expectation here depends on time.
 */
import { expect, test } from 'vitest'
import { answerDemoCommand } from './demoCommands.ts'
import { resetSimulatedReceiverState } from './receiverState.ts'

/** Answers without their frame; the first of them with it is checked on its own. */
function answers(...lines: string[]): string[] {
  const receiver = resetSimulatedReceiverState()
  return lines.flatMap((line) =>
    answerDemoCommand(receiver, line, 0).lines.map((answer) => answer.slice(1, answer.lastIndexOf('*'))),
  )
}

// A GET is answered with its key in upper case, a SET with its value as typed. The refused mode
// FLY leaves BASE in place, which is why STARTBASE succeeds behind it but gives error 4 in a fresh
// receiver.
test.each<[lines: string[], answers: string[]]>([
  [['GET,device.info.pn'], ['GNSS,GET,DEVICE.INFO.PN,OK']],
  [['get,GPS.BASE.LAT'], ['GNSS,GET,GPS.BASE.LAT,OK,35.715200000']],
  [['GET,NO.SUCH'], ['GNSS,GET,NO.SUCH,ERROR,2']],
  [['GET'], ['GNSS,GET,ERROR,2']],
  [['bestpos,on'], ['GNSS,bestpos,on,ERROR,2']],
  [['log,GESNR,ONTIME,5S'], ['GNSS,log,GESNR,ONTIME,5S,OK']],
  [['  '], []],
  [
    ['SET,DEVICE.SYS_MODE,base', 'GET,DEVICE.SYS_MODE', 'SET,DEVICE.SYS_MODE,FLY', 'SET,DEVICE.STARTBASE'],
    [
      'GNSS,SET,DEVICE.SYS_MODE,base,OK',
      'GNSS,GET,DEVICE.SYS_MODE,OK,BASE',
      'GNSS,SET,DEVICE.SYS_MODE,FLY,ERROR,2',
      'GNSS,SET,DEVICE.STARTBASE,OK',
    ],
  ],
  [['SET,DEVICE.STARTBASE'], ['GNSS,SET,DEVICE.STARTBASE,ERROR,4']],
  [['SET,DEVICE.RECORD.MARKER_START'], ['GNSS,SET,DEVICE.RECORD.MARKER_START,ERROR,4']],
  [
    ['SET,NETWORK.PING,a,b', 'GET,NETWORK.PING'],
    ['GNSS,SET,NETWORK.PING,a,b,OK', 'GNSS,GET,NETWORK.PING,OK,a,b'],
  ],
])('%j', (lines, expected) => {
  expect(answers(...lines)).toEqual(expected)
})

test('the antenna height is taken in whole millimetres only, and a new one restarts the tilt filter', () => {
  const receiver = resetSimulatedReceiverState()
  // An arbitrary defined instant: the refused command must leave it, the accepted one must clear
  // it.
  receiver.tiltReadySinceMs = 5
  expect(answerDemoCommand(receiver, 'SET,DEVICE.ANT_HEIGHT,1.8', 0).lines[0]).toContain(',ERROR,2*')
  expect(receiver).toMatchObject({ antennaHeightM: 0, tiltReadySinceMs: 5 })
  expect(answerDemoCommand(receiver, 'SET,DEVICE.ANT_HEIGHT,1800', 0).lines[0]).toContain(',1800,OK*')
  expect(receiver).toMatchObject({ antennaHeightM: 1.8, tiltReadySinceMs: undefined })
})

test('GETALL lists every register, a new one last', () => {
  // Drops the answer to the SET; 303 registers of a reset receiver and MY.KEY remain.
  const all = answers('SET,MY.KEY,1', 'getall').slice(1)
  expect(all).toHaveLength(304)
  expect(all.at(-1)).toBe('GNSS,GET,MY.KEY,OK,1')
})

test('answers carry the CRC-8 of all before the star', () => {
  const receiver = resetSimulatedReceiverState()
  expect(answerDemoCommand(receiver, 'LOGALL', 0).lines).toEqual(['@GNSS,LOGALL,OK*06'])
})

test('a reset is a command only without a value', () => {
  const receiver = resetSimulatedReceiverState()
  expect(answerDemoCommand(receiver, 'Set,Device.Reset', 0)).toEqual({ lines: [], effect: 'reboot' })
  // With a value it is an ordinary SET that stores a register.
  expect(answerDemoCommand(receiver, 'SET,DEVICE.RESET,1', 0).effect).toBeUndefined()
  expect(answerDemoCommand(receiver, 'SET,DEVICE.POWEROFF', 0).effect).toBe('powerOff')
})

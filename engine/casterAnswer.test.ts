/*
 * Checks how the reader of caster answers parts header from data, accepts a caster or names its
 * fault. Each case goes through one helper, which feeds the same bytes to two fresh readers, whole
 * and one by one, and demands the same outcome, since a socket may cut an answer anywhere. The
 * cases cover accepted streams, chunked bodies, refusals and source tables.
 */
import { expect, test } from 'vitest'
import { casterAnswer } from './casterAnswer.ts'

/**
 * Holds a line end and a colon, which a careless reader could take for a header line; its first
 * byte rules that out.
 */
const FRAME = '\xd3\x00\x04\r\n: \x01\x02\x03'
const OK = 'HTTP/1.1 200 OK\r\n'

/** Two answers to the same bytes: whole, and cut behind every byte. */
function read(answer: string, wanted: 'stream' | 'table' = 'stream') {
  // The characters used all lie below 256, so in Latin-1 each one becomes exactly one byte.
  const results = [[answer], [...answer]].map((pieces) => {
    const reader = casterAnswer(wanted)
    const data = pieces.flatMap((piece) => reader.push(Buffer.from(piece, 'latin1')))
    return {
      data: Buffer.concat(data).toString('latin1'),
      isAccepted: reader.isAccepted,
      isComplete: reader.isComplete,
      fault: reader.fault?.reason,
    }
  })
  // Only the fault's reason is compared, as its detail can depend on the cut: a binary answer read
  // whole gives its first line, but an empty detail when its first byte comes alone.
  expect(results[1]).toEqual(results[0])
  return results[0]
}

test.each([
  ['a blank line', 'ICY 200 OK\r\n\r\n', FRAME],
  ['no blank line', 'ICY 200 OK\r\n', FRAME],
  ['headers of NTRIP 1', 'ICY 200 OK\r\nServer: NTRIP Caster/2.0\r\nDate: now\r\n\r\n', FRAME],
  ['headers without a blank line', 'ICY 200 OK\r\nServer: x\r\n', FRAME],
  ['line ends of LF alone', 'HTTP/1.0 200 Fine\nServer: x\n\n', FRAME],
  ['HTTP without a blank line', OK, FRAME],
  ['a first block that looks like a header', 'ICY 200 OK\r\n\r\n', 'Date: now\r\n'],
  ['RTCM 2, whose bytes are letters and signs', 'ICY 200 OK\r\n', 'YfB~S@x_Qt\x7fYfAAAA[w'],
])('corrections behind %s', (_, header, data) => {
  // Bytes held back as a possible header must come out again: fed singly, "YfB" could still be a
  // header's name until "~" follows, then all four are data.
  expect(read(header + data)).toEqual({ data, isAccepted: true, isComplete: false, fault: undefined })
})

test('chunks: their sizes are no corrections, a frame may lie in two of them, the empty one is the end', () => {
  const header = `${OK}Transfer-Encoding: Chunked\r\nContent-Type: gnss/data\r\n\r\n`
  const half = FRAME.slice(0, 4)
  // Doubled to 12 bytes, so that the size is the hexadecimal letter C and not a digit. The first
  // chunk ends between the frame's CR and LF.
  const rest = FRAME.slice(4).repeat(2)
  const body = `4\r\n${half}\r\n${rest.length.toString(16).toUpperCase()};x=1\r\n${rest}\r\n`
  expect(read(header + body)).toMatchObject({ data: half + rest, isComplete: false })
  expect(read(`${header}${body}0\r\n\r\n`)).toMatchObject({ data: half + rest, isComplete: true })
  // Announced, but not kept.
  expect(read(header + FRAME)).toMatchObject({ data: FRAME, isComplete: false })
})

test.each([
  ['HTTP/1.0 401 Unauthorized\r\n', 'wrong-login'],
  ['HTTP/1.1 403 200 OK\r\n', 'wrong-login'],
  ['ICY 401 Unauthorized\r\n', 'wrong-login'],
  ['ERROR - Bad Password\r\n', 'wrong-login'],
  ['HTTP/1.0 409 Conflict\r\n', 'account-in-use'],
  ['ERROR - Too many connections\r\n', 'account-in-use'],
  ['HTTP/1.1 404 Not Found\r\n', 'unknown-mountpoint'],
  ['SOURCETABLE 200 OK\r\nServer: x\r\n\r\nSTR;A;B\r\n', 'unknown-mountpoint'],
  [`${OK}Content-Type: gnss/sourcetable\r\n\r\nSTR;A;B\r\n`, 'unknown-mountpoint'],
  ['HTTP/1.1 503 Service Unavailable\r\n', 'refused'],
  ['SSH-2.0-OpenSSH_9.2\r\n', 'no-caster'],
  [FRAME, 'no-caster'],
  [`${OK}Content-Type: text/html\r\n\r\n<html>`, 'no-caster'],
])('%j is no stream: %s', (answer, fault) => {
  // A good status is not enough: a fault found in a later header line takes the acceptance back.
  expect(read(answer)).toEqual({ data: '', isAccepted: false, isComplete: false, fault })
})

test('a source table is a good answer to who asked for one', () => {
  const table = 'STR;A;B\r\nENDSOURCETABLE\r\n'
  // The same kinds of answer count as an unknown mount point above, where a stream was wanted.
  expect(read(`SOURCETABLE 200 OK\r\nServer: x\r\n\r\n${table}`, 'table').data).toBe(table)
  expect(read(`${OK}Content-Type: gnss/sourcetable\r\n\r\n${table}`, 'table').data).toBe(table)
})

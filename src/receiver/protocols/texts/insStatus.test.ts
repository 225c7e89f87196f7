/*
 * Checks how status words and codes of several receiver dialects become a text and an initialised
 * flag.
 */
import { expect, test } from 'vitest'
import { chcInsStatus, dottedInsStatus, raymandInsStatus, sicTiltStatus, vor1InsStatus } from './insStatus.ts'

// Bits are named from the lowest up: 1025 is 0x401, so 0x1 comes before 0x400. Ready alone does
// not suffice, as 0xa also holds TiltReject.
test.each([
  [dottedInsStatus(2), '0x2 (Ready)', true],
  [dottedInsStatus(1025), '0x401 (FilterUninitialized | MagEnvChanged)', false],
  [dottedInsStatus(0xa), '0xa (Ready | TiltReject)', false],
  [dottedInsStatus(-1), undefined, false],
  [vor1InsStatus(0x100402), '0x100402 (Ready | InstallOk | GnssConnected)', true],
  [vor1InsStatus(0x10002), '0x10002 (Ready | GnssLost)', false],
  [chcInsStatus(0), 'Ready', true],
  [chcInsStatus(26), 'NotReady(0x1a)', false],
  [sicTiltStatus(0, 2, 0, 0), 'Ready', true],
  [
    sicTiltStatus(3, 1, 40, 5),
    'AttitudeUninitialized | TiltMeasure(3) | CalibrationProgress(40) | Error(5)',
    false,
  ],
  [sicTiltStatus(0, 2, 0, 7), 'Error(7)', false],
  [
    raymandInsStatus(true, false, 'IMU_COMPENSATION_STATUS_ANGLE'),
    'AttitudeInit | IMU_COMPENSATION_STATUS_ANGLE',
    false,
  ],
])('tilt status %#', (status, text, initialised) => {
  // The row for -1 gives no text: read as unsigned it sets all known bits, and only the flag is
  // checked.
  if (text !== undefined) expect(status.text).toBe(text)
  expect(status.initialised).toBe(initialised)
})

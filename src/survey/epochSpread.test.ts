/*
 * Checks when movedNote speaks up, with epochs on a line to the north and their real mean.
 */
import { expect, test } from 'vitest'
import { textIn } from '../app/texts.ts'
import { meanOfEpochs } from './epochMean.ts'
import { movedNote } from './epochSpread.ts'

/** Epochs so many metres north of a mark; a degree there is 110 953.4 m. */
const epochs = (hrmsM: number | undefined, ...northM: number[]) =>
  northM.map((metres) => ({
    latDeg: 35.7 + metres / 110_953.4,
    lonDeg: 51.3,
    orthometricHeightM: undefined,
    hrmsM,
  }))

// Walking from 0 to 4 m has its mean at 2, so the farthest is 2.00 m; one jump to 100 among four
// gives 25 and 75.00. With an hrms of 0.5 the limit is 1.5 m, and 1 m passes unmentioned.
test.each<[what: string, epochs: ReturnType<typeof epochs>, note: RegExp]>([
  ['a pole held by hand', epochs(0.01, 0, 0.04, -0.04), /^$/],
  ['a pole that walks', epochs(0.01, 0, 1, 2, 3, 4), / up to 2\.00 m /],
  ['a solution that jumps', epochs(0.01, 0, 0, 0, 100), / up to 75\.00 m /],
  ['epochs as far apart as they are exact', epochs(0.5, 0, 2), /^$/],
  ['epochs that tell no accuracy', epochs(undefined, 0, 0.2), / up to 0\.10 m /],
])('%s', (_what, taken, note) => {
  expect(textIn('en', movedNote(taken, meanOfEpochs(taken)))).toMatch(note)
})

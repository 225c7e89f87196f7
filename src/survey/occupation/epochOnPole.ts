import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'

/**
 * The epoch as it would be had the pole been told as this high; undefined for one of a leaning pole, whose tip
 * would lie elsewhere.
 */
export function epochOnPole<E extends PositionEpoch>(epoch: E, heightM: number): E | undefined {
  if (epoch.antennaHeightM === heightM) return epoch
  if (epoch.tiltActive) return undefined
  const { lowerOffsetMm = 0, upperOffsetMm = 0 } = epoch.antenna ?? {}
  // Without a pole the height is that of the antenna's phase centre.
  const toGroundM = (poleM: number) => (poleM > 0 ? poleM + (lowerOffsetMm + upperOffsetMm) / 1000 : 0)
  const raisedM = toGroundM(epoch.antennaHeightM) - toGroundM(heightM)
  const raise = (height: number | undefined) => (height === undefined ? undefined : height + raisedM)
  return {
    ...epoch,
    antennaHeightM: heightM,
    orthometricHeightM: raise(epoch.orthometricHeightM),
    ellipsoidalHeightM: raise(epoch.ellipsoidalHeightM),
  }
}

/** The epochs with the heights of the present pole, as far as they are known with it. */
export function epochsOnPresentPole<E extends PositionEpoch>(epochs: readonly E[]): E[] {
  const heightM = Math.max(0, currentAntennaHeight.value)
  return epochs.flatMap((epoch) => epochOnPole(epoch, heightM) ?? [])
}

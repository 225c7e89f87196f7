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

/*
 * Gives each constellation its label, letter and colour in one table and derives the display order
 * from it, so that the views sharing it agree.
 */
import type { Constellation } from '../protocols/nmea.ts'

export interface ConstellationLook {
  label: string
  letter: string
  color: string
}

/** In the order in which lists show them. */
export const constellationLooks: Readonly<Record<Constellation, ConstellationLook>> = {
  GPS: { label: 'GPS', letter: 'G', color: '#1E88E5' },
  GLONASS: { label: 'GLO', letter: 'R', color: '#E53935' },
  Galileo: { label: 'GAL', letter: 'E', color: '#FB8C00' },
  BeiDou: { label: 'BDS', letter: 'C', color: '#43A047' },
  QZSS: { label: 'QZS', letter: 'J', color: '#8E24AA' },
  NavIC: { label: 'NavIC', letter: 'I', color: '#FF7043' },
  unknown: { label: '', letter: '?', color: '#757575' },
}

/**
 * Object.keys keeps the order in which such string keys were written, so moving an entry in the
 * table moves it here and in the legend. The cast is needed because Object.keys is typed as plain
 * strings.
 */
export const constellationOrder = Object.keys(constellationLooks) as Constellation[]
export const knownConstellations = constellationOrder.filter((constellation) => constellation !== 'unknown')

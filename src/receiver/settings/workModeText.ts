import { type Text, tr } from '../../app/texts.ts'
import { normaliseWorkMode } from '../link/workMode.ts'
import { capitalizeWord } from '../protocols/texts/deviceInfo.ts'

/** A receiver's word for its work mode, as the pages show it. */
export function workModeText(mode: string): Text {
  const known = normaliseWorkMode(mode)
  return known === '' ? capitalizeWord(mode.trim()) : workModeTexts[known]
}

const workModeTexts = {
  ROVER: tr('Rover', 'روور'),
  BASE: tr('Base', 'بیس'),
  STATIC: tr('Static', 'استاتیک'),
}

import { version } from '../../package.json'

export const appVersionText: string = version
/** Shown on the splash screen. */
export const engineVersionLabel = `VUD IVERUZ v${version}`
export const PRODUCT_NAME = 'Orvane'

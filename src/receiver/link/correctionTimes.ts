import { ValueHolder } from '../../app/valueHolder.ts'

/**
 * When the connected receiver last told of corrections, in ms since 1970; 0: never. Rx: it received some, Tx: it
 * sent some as a base, Ack: it confirmed some that the app had relayed.
 */
export const correctionRxTime = new ValueHolder(0)
export const correctionTxTime = new ValueHolder(0)
export const correctionAckTime = new ValueHolder(0)
/** The receiver's own count of what it confirmed. */
export const correctionAckCount = new ValueHolder(0)

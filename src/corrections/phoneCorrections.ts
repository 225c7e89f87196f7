import { ValueHolder } from '../app/valueHolder.ts'

/** What came from the caster or server since the stream began. */
export const phoneCorrectionByteCount = new ValueHolder(0)
export const phoneCorrectionBlockCount = new ValueHolder(0)

/** When the newest corrections came that were handed to the receiver, in ms since 1970; 0: none of this stream. */
export const phoneCorrectionLastDataMs = new ValueHolder(0)

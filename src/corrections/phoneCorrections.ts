import { ValueHolder } from '../app/valueHolder.ts'

/** When this device's own caster connection last handed corrections to the receiver, in ms since 1970; 0: never. */
export const phoneCorrectionLastDataMs = new ValueHolder(0)

import type { CorrectionSource, CorrectionStreamState } from '../../engine/corrections.ts'
import { type Text, tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { type NtripFault, noNtripFault } from './correctionFaults.ts'

/** What the user has chosen last; only one of them runs at a time. */
export const correctionProtocol = new ValueHolder<CorrectionSource['protocol']>('ntrip')

/**
 * Corrections shall come through this device now: the receiver is there and takes them, the caster is known, and the
 * user has not stopped them. Whether they do come is told by `phoneCorrectionLastDataMs`.
 */
export const correctionsExpected = new ValueHolder(false)

/** Corrections shall come from the active caster now. */
export const isNtripRunning = () => correctionsExpected.value && correctionProtocol.value === 'ntrip'

/** How the connection to the caster or server is doing. */
export const correctionStream = new ValueHolder<CorrectionStreamState>({ phase: 'off', fault: null })

/** Why no corrections come from the caster, until they do; plain TCP servers have no such faults. */
export const ntripStatus = new ValueHolder<NtripFault>(noNtripFault)

/** How corrections through this device stand, or why there are none. */
export const correctionStatusText = new ValueHolder<Text>(tr('NTRIP not started', 'NTRIP شروع نشده است'))

/*
 * Turns a tilt solution and the RTK state into one phase, and the phase into the steps and the
 * text that the surveyor sees. These are pure functions without memory, so the caller has to ask
 * again for each new solution.
 */
import { type Text, tr } from '../../app/texts.ts'
import type { InsSolution } from '../../receiver/protocols/records.ts'

/** How far the receiver's IMU has come on the way to positions of the pole tip. */
export type TiltInitPhase = 'noData' | 'needsFix' | 'disturbed' | 'ready' | 'initialized'

/**
 * The order of the checks matters. An initialised IMU with a position counts even without an RTK
 * fix; without a position it goes through the later checks like any other.
 */
export function tiltInitPhase(solution: InsSolution | undefined, isRtkFixed: boolean): TiltInitPhase {
  if (!solution) return 'noData'
  if (solution.status.initialised && solution.latDeg !== undefined) return 'initialized'
  if (!isRtkFixed) return 'needsFix'
  return solution.status.moving ? 'disturbed' : 'ready'
}

export interface TiltInitStep {
  title: Text
  detail?: Text
  state: 'pending' | 'active' | 'done'
  /** The step is being disturbed. */
  warning?: boolean
}

/** What the surveyor does, in order, and where they stand. */
export function tiltInitSteps(phase: TiltInitPhase): TiltInitStep[] {
  // 'disturbed' gives done, active, pending; 'noData' is in no list, so all steps are pending.
  // Movement reported during the last step turns 'ready' into 'disturbed' and makes the second
  // step active again.
  const state = (activeIn: TiltInitPhase, doneIn: TiltInitPhase[]) =>
    doneIn.includes(phase) ? 'done' : phase === activeIn ? 'active' : 'pending'
  return [
    {
      title: tr('Get an RTK fixed solution', 'رسیدن به جواب RTK Fixed'),
      state: state('needsFix', ['disturbed', 'ready', 'initialized']),
    },
    {
      title: tr('Hold the pole still and upright', 'ژالون را ساکن و قائم نگه دارید'),
      state: state('disturbed', ['ready', 'initialized']),
      warning: phase === 'disturbed',
    },
    {
      title: tr('Shake the pole gently back and forth', 'ژالون را آرام به جلو و عقب تکان دهید'),
      detail: tr(
        'Keep the tip on the point and rock the pole a few degrees each way.',
        'نوک ژالون را روی نقطه نگه دارید و چند درجه به هر طرف بچرخانید.',
      ),
      state: state('ready', ['initialized']),
    },
  ]
}

export const tiltInitPhaseTexts: Record<TiltInitPhase, Text> = {
  noData: tr('No IMU data from the receiver.', 'داده‌ای از IMU گیرنده دریافت نمی‌شود.'),
  needsFix: tr('Waiting for an RTK fixed solution…', 'در انتظار جواب RTK Fixed…'),
  disturbed: tr(
    'Too much movement — hold the pole still and let it settle.',
    'حرکت بیش از حد — ژالون را ساکن نگه دارید تا آرام شود.',
  ),
  ready: tr(
    'Settled. Now shake the pole back and forth to finish.',
    'آماده است. اکنون ژالون را به جلو و عقب تکان دهید.',
  ),
  initialized: tr('Tilt sensor initialized', 'سنسور شیب مقداردهی شد'),
}

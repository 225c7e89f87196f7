import { showMessage } from '../../app/messages.ts'
import { tr } from '../../app/texts.ts'
import {
  currentAntennaHeight,
  isAntennaHeightApplied,
  sendAntennaHeight,
} from '../../receiver/link/antennaHeight.ts'
import { tiltSurveyEnabled } from '../../receiver/link/linkState.ts'
import { activeDriver } from '../../receiver/link/receiver.ts'
import {
  enableReceiverTilt,
  readInsState,
  receiverCanEnableTilt,
  receiverReportsTilt,
  type TiltUnavailable,
  tiltUnavailableReason,
} from '../../receiver/link/tiltState.ts'
import { wait } from '../../receiver/link/wait.ts'

const POLL_MS = 250
const POLLS = 20

let isSwitching = false

/**
 * The tap on the tilt switch: off at once; on as soon as the receiver knows where the pole's tip is, which may
 * need its IMU switched on or the surveyor's help. `initialise` guides him and answers whether it worked.
 */
export async function toggleTiltSurvey(
  initialise: () => Promise<boolean>,
  pageGone: AbortSignal,
): Promise<void> {
  if (tiltSurveyEnabled.value) {
    tiltSurveyEnabled.value = false
    return
  }
  if (isSwitching) return
  isSwitching = true
  try {
    const problem = await prepareTilt(initialise, pageGone)
    if (pageGone.aborted || problem === 'given up') return
    tiltSurveyEnabled.value = problem === undefined
    if (problem) showMessage(tiltUnavailableReason(problem), { kind: 'error', atTop: true, durationMs: 8000 })
    else {
      showMessage(
        tr('Tilt survey on: positions are the pole tip', 'برداشت با شیب روشن شد: موقعیت‌ها نوک ژالون است'),
        { kind: 'success', atTop: true },
      )
    }
  } finally {
    isSwitching = false
  }
}

/** Why tilt survey cannot begin; undefined when it can. */
async function prepareTilt(
  initialise: () => Promise<boolean>,
  pageGone: AbortSignal,
): Promise<TiltUnavailable | 'given up' | undefined> {
  await tellAntennaHeight(pageGone)
  const problem = readInsState()
  if (problem === 'noData' && receiverCanEnableTilt()) {
    if (currentAntennaHeight.value <= 0) return 'noAntennaHeight'
    if (!(await enableReceiverTilt())) return 'noData'
    if (!pageGone.aborted) {
      showMessage(tr('IMU on. Waiting for its tilt solution', 'IMU روشن شد. در انتظار داده شیب آن'), {
        atTop: true,
      })
    }
    for (let poll = 0; poll < POLLS && readInsState() !== undefined; poll++) await wait(POLL_MS, pageGone)
    return readInsState()
  }
  const needsPole = problem === 'noAntennaHeight' || problem === 'otherAntennaHeight'
  const canBeHelped = problem !== undefined && problem !== 'noDevice' && !needsPole
  if (!canBeHelped || !activeDriver.value.capabilities().tiltSurvey) return problem
  // The receiver may be initialised and still not know the pole's height.
  return (await initialise()) ? readInsState() : 'given up'
}

/** The receiver's tilt is worth nothing with the height of another pole: it gets a last chance to take this one. */
async function tellAntennaHeight(pageGone: AbortSignal): Promise<void> {
  if (!receiverReportsTilt.value || currentAntennaHeight.value <= 0 || isAntennaHeightApplied()) return
  showMessage(tr('Sending the antenna height to the receiver…', 'در حال ارسال ارتفاع آنتن به گیرنده…'), {
    atTop: true,
  })
  void sendAntennaHeight()
  for (let poll = 0; poll < POLLS && !isAntennaHeightApplied(); poll++) await wait(POLL_MS, pageGone)
}

import { engineDebugLog } from '../../app/log.ts'
import { forgetAppliedAntennaHeight, sendAntennaHeight } from './antennaHeight.ts'
import { antennaAwaited, learnAntenna } from './antennaOffsets.ts'
import { isCommandRunActive, runReceiverCommands } from './commandRunner.ts'
import { activeTransport, receiverLinkState } from './linkState.ts'
import { clearLiveData } from './liveData.ts'
import { resetReceiverFixDecoderState } from './positionStream.ts'
import {
  activeDriver,
  openLink,
  receiverConnected,
  receiverSpeaksAgain,
  writeReceiverCommand,
} from './receiver.ts'
import { beginReceiverSession, endReceiverSession } from './sessionSignal.ts'

const STATUS_POLL_MS = 3000

let following = false

/** To be called once at start-up: from then on a receiver is set up when the link is there and forgotten when not. */
export function startReceiverConnectionSync(): void {
  if (following) return
  following = true
  onReceiverConnectionChanged()
  receiverLinkState.addListener(onReceiverConnectionChanged)
  receiverSpeaksAgain.listen(() => {
    if (!receiverConnected.value) return
    // A cable stays connected while the receiver at its end is switched off, which then knows nothing of us.
    engineDebugLog('DeviceManager: the receiver is back after a silence')
    resetReceiverLiveData()
    startSession()
  })
}

function startSession(): void {
  void setUpReceiver(beginReceiverSession())
}

function onReceiverConnectionChanged(): void {
  const connected = receiverLinkState.value === 'Connected'
  if (connected === receiverConnected.value) return
  if (connected) {
    activeTransport.value = openLink.value?.kind
    receiverConnected.value = true
    startSession()
  } else {
    endReceiverSession()
    receiverConnected.value = false
    activeTransport.value = undefined
    antennaAwaited.value = false
    resetReceiverLiveData()
  }
}

/** Forgets all that the receiver told: nothing of it may pass for the next one's. */
export function resetReceiverLiveData(): void {
  clearLiveData()
  resetReceiverFixDecoderState()
}

/** Start-up commands, the pole's height, then the polls; each step only while the same receiver is connected. */
async function setUpReceiver(session: AbortSignal): Promise<void> {
  const driver = activeDriver.value
  driver.reset()
  forgetAppliedAntennaHeight()
  antennaAwaited.value = true
  // Start-up goes at the receiver's pace: nobody waits for these answers.
  const { lines } = await runReceiverCommands(driver.startupCommands(), { replyTimeoutMs: 0 })
  if (session.aborted) return
  void learnAntenna(
    session,
    lines.some(({ reply }) => reply !== undefined),
  )
  await runReceiverCommands(driver.startupQueries(), { replyTimeoutMs: 0 })
  if (session.aborted) return
  await sendAntennaHeight()
  if (session.aborted) return

  pollEvery(STATUS_POLL_MS, session, () => driver.statusPollCommands())
  const pollCommands = driver.pollCommands()
  if (pollCommands.length > 0) pollEvery(driver.pollIntervalMs(), session, () => pollCommands)
  const query = driver.periodicQuery()
  if (query) pollEvery(driver.periodicQueryIntervalMs(), session, () => [query])
}

/** Sends the lines in every period, unless those of the last one are still going out or a command run is on. */
function pollEvery(periodMs: number, session: AbortSignal, commands: () => string[]): void {
  let busy = false
  const timer = setInterval(async () => {
    if (busy || isCommandRunActive()) return
    busy = true
    try {
      for (const line of commands()) {
        if (session.aborted || isCommandRunActive()) break
        const { written } = await writeReceiverCommand(line)
        if (!written && !session.aborted) engineDebugLog(`DeviceManager: poll "${line}" was not sent`)
      }
    } finally {
      busy = false
    }
  }, periodMs)
  session.addEventListener('abort', () => clearInterval(timer))
}

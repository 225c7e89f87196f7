import type { CorrectionSource, CorrectionStreamState } from '../../engine/corrections.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import { numberFromText } from '../app/numbers.ts'
import { settingGet } from '../app/settings.ts'
import { type Text, textIn } from '../app/texts.ts'
import type { ValueHolder } from '../app/valueHolder.ts'
import { callEngine, onEngineEvent } from '../platform/engine.ts'
import { activeTransport, linkEvents } from '../receiver/link/linkState.ts'
import { deviceStateText, watchLiveValue } from '../receiver/link/liveData.ts'
import { activeDriver, nmeaLineStream, receiverConnected } from '../receiver/link/receiver.ts'
import { ggaFixQuality, ggaLatLon, parseNmeaSentence } from '../receiver/protocols/nmea.ts'
import { correctionSource } from './casterAddress.ts'
import { beginCorrectionStream, receiverNeedsRtcm3, takeCorrectionBlock } from './correctionBlocks.ts'
import { noNtripFault, ntripFaultOf } from './correctionFaults.ts'
import {
  hasLeftRoverOnPhoneInternet,
  isRoverOnPhoneInternet,
  isUndecided,
  type RoverReport,
} from './correctionRules.ts'
import {
  correctionProtocol,
  correctionStatusText,
  correctionStream,
  correctionsExpected,
  ntripStatus,
} from './correctionState.ts'
import {
  describeCorrections,
  fedElsewhereText,
  incompleteTexts,
  noReceiverTexts,
  ownPositionTexts,
} from './correctionTexts.ts'
import { fixedGgaSentence } from './fixedGga.ts'
import { ntripProfileStore } from './ntripProfiles.ts'
import { tcpServerProfileStore } from './tcpServers.ts'

const GGA_MS = 30_000
const FIXED_GGA_MS = 5000
/** A receiver may take so long to tell whether it is to be fed. */
const UNDECIDED_MS = 10_000
/** After a reload, the link to the receiver may take so long to be taken up again. */
const RESUME_MS = 20_000

/** Corrections shall run on this link; the user and the start of a link decide. */
let isStarted = false
/** Since the user stopped them, the receiver has been set to something else. */
let wasElsewhere = false
/** The last link was closed by the user, not lost: what was started on it ends with it. */
let wasClosed = false
let undecidedSinceMs = 0
/** Until then, a link is the one of the page before. */
let resumesUntilMs = 0
/** What the engine was told to run; the same object for as long as it is the same stream. */
let running: CorrectionSource | undefined
/** Blocks of this stream are taken: what is on its way while the engine changes streams belongs to the last one. */
let fed: CorrectionSource | undefined
let lastGga = ''
/** The newest one with a position: casters hang up on others. */
let goodGga: string | null = null

/** To be called once at start-up, before the link to a receiver. From then on corrections come and go with it. */
export async function startCorrectionControl(): Promise<void> {
  onEngineEvent('com.orvane.plovex/corrections', (event) => {
    if (event.type === 'state') showStream(event.state)
    else if (fed && fed === running) takeCorrectionBlock(event)
  })
  nmeaLineStream.listen((line) => {
    if (line.startsWith('GGA', 3)) lastGga = line
  })
  const follow = (): void => update()
  receiverConnected.addListener(onLinkChange)
  for (const holder of [activeTransport, activeDriver, ntripProfileStore, tcpServerProfileStore]) {
    holder.addListener(follow)
  }
  for (const key of ['device_datalink', 'device_work_mode']) watchLiveValue(key, follow)
  receiverNeedsRtcm3.addListener(showStatus)
  linkEvents.listen(({ kind }) => {
    if (kind === 'closing') wasClosed = true
    if (kind === 'checked') update()
  })

  // An earlier page may have left a stream behind: it goes on with the receiver's link.
  const left = await callEngine('com.orvane.plovex/corrections', 'running')
  if (!left) return
  resumesUntilMs = performance.now() + RESUME_MS
  if (left === 'stopped') return
  isStarted = true
  correctionProtocol.value = left
  setTimeout(() => isStarted && !running && stopEngine(), RESUME_MS)
}

function onLinkChange(): void {
  if (receiverConnected.value) {
    undecidedSinceMs = performance.now()
    wasElsewhere = false
    const isSameLink = performance.now() < resumesUntilMs
    resumesUntilMs = 0
    // Who takes corrections from a TCP server does so on the next link too, and whoever lost the link goes on.
    const goesOn = isStarted && (correctionProtocol.value === 'tcp' || !wasClosed)
    wasClosed = false
    if (!isSameLink && !goesOn) {
      correctionProtocol.value = 'ntrip'
      isStarted = settingGet('disable_ntrip', 'flag') !== true
    }
  } else {
    lastGga = ''
    goodGga = null
    if (!isStarted) stopEngine()
  }
  update()
}

/** Starts corrections from the active caster, in place of a TCP server's. Answers why it cannot be. */
export function startNtripCorrections(): Text | undefined {
  return start('ntrip')
}

/** Starts corrections from the active TCP server, in place of a caster's. Answers why it cannot be. */
export function startTcpCorrections(): Text | undefined {
  return start('tcp')
}

function start(protocol: CorrectionSource['protocol']): Text | undefined {
  const problem = whyNotFed(protocol) ?? (activeSource(protocol) ? undefined : incompleteTexts[protocol])
  if (problem) return problem
  correctionProtocol.value = protocol
  isStarted = true
  update(true)
}

/** Holds until the user starts them again, or the next link to a receiver. */
export function stopCorrections(): void {
  isStarted = false
  wasElsewhere = false
  update()
  stopEngine(true)
}

function roverReport(): RoverReport {
  const driver = activeDriver.value
  return {
    datalink: deviceStateText('device_datalink'),
    workMode: deviceStateText('device_work_mode'),
    hasRoverSettings: driver.capabilities().roverSettings,
    datalinks: driver.settingOptions().datalinks,
  }
}

/** Why the receiver gets no corrections through this device, whatever the caster; undefined when it does. */
function whyNotFed(protocol: CorrectionSource['protocol']): Text | undefined {
  if (!receiverConnected.value) return noReceiverTexts[protocol]
  const kind = activeTransport.value
  if (kind === 'demo' || kind === 'internal') return ownPositionTexts[kind]
  const report = roverReport()
  return hasLeftRoverOnPhoneInternet(report) ? fedElsewhereText(report) : undefined
}

function activeSource(protocol: CorrectionSource['protocol']): CorrectionSource | undefined {
  if (protocol === 'ntrip') {
    const profile = ntripProfileStore.active
    return profile && correctionSource('ntrip', profile)
  }
  const setting = (key: string) => settingGet(key, 'text') ?? ''
  const custom = { host: setting('esu_tcp_custom_host'), port: setting('esu_tcp_custom_port') }
  return correctionSource('tcp', tcpServerProfileStore.active ?? custom)
}

/** Brings the stream in line with what is wanted now. */
function update(callNow = false): void {
  const report = roverReport()
  const obstacle = whyNotFed(correctionProtocol.value)
  startAgainWhenBack(report, obstacle)
  const source = isStarted && !obstacle ? activeSource(correctionProtocol.value) : undefined
  correctionsExpected.value = source !== undefined
  if (!isUndecided(report)) undecidedSinceMs = performance.now()
  const mayTellYet = isUndecided(report) && performance.now() - undecidedSinceMs < UNDECIDED_MS
  if (running && obstacle) engineDebugLog(`corrections: stopping: ${textIn('en', obstacle)}`)
  if (!source) stopStream()
  else if (running || !mayTellYet) void runStream(source, callNow)
  showStatus()
}

/** A receiver that comes back to being fed by this device starts corrections anew, for those who want that. */
function startAgainWhenBack(report: RoverReport, obstacle: Text | undefined): void {
  if (!receiverConnected.value) return
  if (hasLeftRoverOnPhoneInternet(report)) wasElsewhere = true
  if (isStarted || !wasElsewhere || obstacle) return
  const isWanted =
    settingGet('rover_net_auto_connect', 'flag') === true && settingGet('disable_ntrip', 'flag') !== true
  const storedDatalink = settingGet('rover_datalink', 'integer') ?? 0
  if (!isWanted || !isRoverOnPhoneInternet(report, storedDatalink)) return
  engineDebugLog('auto-start NTRIP: rover on phone internet, starting correction stream')
  wasElsewhere = false
  correctionProtocol.value = 'ntrip'
  isStarted = true
}

async function runStream(source: CorrectionSource, callNow: boolean): Promise<void> {
  const isSame = running && JSON.stringify(running) === JSON.stringify(source)
  const wanted = isSame ? running! : source
  if (!isSame) {
    running = wanted
    beginCorrectionStream()
  }
  try {
    const state = await callEngine('com.orvane.plovex/corrections', 'run', {
      source: wanted,
      ...position(),
      callNow,
    })
    if (running !== wanted) return
    fed = wanted
    showStream(state)
  } catch (error) {
    engineDebugLog(`corrections: the engine did not start them: ${errorText(error)}`)
  }
}

function stopStream(): void {
  if (!running) return
  running = undefined
  fed = undefined
  beginCorrectionStream()
  showStream({ phase: 'off', fault: null })
  stopEngine()
}

function stopEngine(byUser = false): void {
  callEngine('com.orvane.plovex/corrections', 'stop', { byUser }).catch((error: unknown) =>
    engineDebugLog(`corrections: the engine did not stop them: ${errorText(error)}`),
  )
}

/** Where the caster shall compute for. */
function position(): { gga: string | null; ggaIntervalMs: number } {
  if (correctionProtocol.value === 'ntrip' && settingGet('ntrip_use_fixed_gga_position', 'flag') === true) {
    const [latDeg, lonDeg, heightM] = ['lat', 'lon', 'height'].map((name) =>
      numberFromText(settingGet(`ntrip_fixed_gga_${name}`, 'text')),
    )
    return { gga: fixedGgaSentence({ latDeg, lonDeg, heightM }, new Date()), ggaIntervalMs: FIXED_GGA_MS }
  }
  const gga = parseNmeaSentence(lastGga)
  if (gga && ggaFixQuality(gga) && ggaLatLon(gga)) goodGga = lastGga
  return { gga: goodGga, ggaIntervalMs: GGA_MS }
}

function showStream(state: CorrectionStreamState): void {
  setIfOther(correctionStream, state)
  const isNtrip = correctionProtocol.value === 'ntrip'
  setIfOther(ntripStatus, state.fault && isNtrip ? ntripFaultOf(state.fault) : noNtripFault)
  showStatus()
}

function showStatus(): void {
  const protocol = correctionProtocol.value
  setIfOther(
    correctionStatusText,
    describeCorrections({
      protocol,
      isConnected: receiverConnected.value,
      obstacle: whyNotFed(protocol),
      isStarted,
      source: activeSource(protocol),
      needsRtcm3: receiverNeedsRtcm3.value,
      stream: correctionStream.value,
    }),
  )
}

/** Wakes nobody with a copy of what they know. */
function setIfOther<T>(holder: ValueHolder<T>, value: T): void {
  if (JSON.stringify(holder.value) !== JSON.stringify(value)) holder.value = value
}

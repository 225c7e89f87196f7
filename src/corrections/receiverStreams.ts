/*
 * Fetches a caster's stream list either directly or through the connected receiver. On the
 * receiver's way, commands go out and the answer arrives separately as a live value, which is
 * watched until it is filled, time runs out or the session or caller ends the wait.
 */
import { engineDebugLog } from '../app/log.ts'
import { tr } from '../app/texts.ts'
import { runReceiverCommands } from '../receiver/link/commandRunner.ts'
import { deviceStateText, publishLiveValue, watchLiveValue } from '../receiver/link/liveData.ts'
import { activeDriver, receiverConnected, writeReceiverCommand } from '../receiver/link/receiver.ts'
import { receiverSession } from '../receiver/link/sessionSignal.ts'
import { waitFor } from '../receiver/link/wait.ts'
import type { DatalinkKind } from '../receiver/protocols/capabilities.ts'
import type { CasterAddress } from '../receiver/protocols/driver.ts'
import { readHost, readPort } from './casterAddress.ts'
import { type FetchedStreams, fetchCasterStreams } from './sourceTable.ts'

/** Asks for a caster's streams the way that the corrections will go: a receiver with its own modem asks itself. */
export function fetchStreamsFor(
  datalink: DatalinkKind,
  caster: { host: string; port: string; user: string; pass: string },
  signal?: AbortSignal,
): Promise<FetchedStreams> {
  const asksItself =
    receiverConnected.value &&
    datalink === 'deviceInternet' &&
    activeDriver.value.capabilities().mountpointList
  if (!asksItself) return fetchCasterStreams(caster, signal)
  const { host, port, user, pass } = caster
  return requestMountpointList(
    { host: readHost(host), port: readPort(port) ?? 2101, user: user.trim(), password: pass },
    signal,
  )
}

const KEY = 'device_mountpoint_list'

/** Lets the connected receiver fetch the mount points; it has to dial in first, which takes up to a minute. */
async function requestMountpointList(caster: CasterAddress, signal?: AbortSignal): Promise<FetchedStreams> {
  // Taken once, so that commands, timeout and retry interval all come from the same driver.
  const driver = activeDriver.value
  const { host: ntripHost, user: ntripUser, password: ntripPassword } = caster
  const problem = driver.roverSettingsProblem({ ntripHost, ntripUser, ntripPassword })
  if (problem) return { problem }

  const ended = AbortSignal.any([receiverSession(), ...(signal ? [signal] : [])])
  const commands = driver.mountpointListCommands(caster)
  const endMs = performance.now() + driver.mountpointListTimeoutMs()
  // Without a retry interval, the first wait lasts for all the time that is left.
  const retryMs = driver.mountpointListRetryIntervalMs() ?? Number.POSITIVE_INFINITY
  const listed = Promise.withResolvers<void>()
  // Clears an earlier list before asking; otherwise the old one would pass for the new answer.
  publishLiveValue(KEY, '')
  const stopWatching = watchLiveValue(KEY, () => deviceStateText(KEY) && listed.resolve())
  try {
    const run = await runReceiverCommands(commands, { signal })
    const isRefused = run.lines.some(({ outcome }) => outcome === 'refused' || outcome === 'not sent')
    // A problem is final only if a command was refused or not sent, or the run broke off. After a
    // finished run the list may still come, so the wait goes on.
    if (run.problem && (isRefused || run.ended !== 'finished')) return { problem: run.problem }
    while (!deviceStateText(KEY) && !ended.aborted) {
      const leftMs = endMs - performance.now()
      if (leftMs <= 0) break
      await waitFor(listed.promise, Math.min(retryMs, leftMs), ended)
      // leftMs is from before the wait. With 15 s left and a retry interval of 20 s, the wait has
      // used up the rest, so nothing is asked again and the loop ends.
      if (deviceStateText(KEY) || leftMs <= retryMs || ended.aborted) continue
      engineDebugLog('DeviceManager: no mountpoint list yet, asking again')
      // Only the last command is repeated, not those that led up to it.
      await writeReceiverCommand(commands[commands.length - 1])
    }
  } finally {
    stopWatching()
  }
  // Names are parted by '|'; blank ones are dropped, so 'A| B|' gives A and B.
  const mountpoints = deviceStateText(KEY)
    .split('|')
    .map((name) => name.trim())
    .filter(Boolean)
  if (deviceStateText(KEY) === '') {
    return { problem: tr('the receiver sent no list', 'گیرنده فهرستی نفرستاد') }
  }
  return {
    streams: mountpoints.map((mountpoint) => ({
      mountpoint,
      identifier: '',
      format: '',
      position: undefined,
    })),
  }
}

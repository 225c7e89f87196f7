/*
 * Goes through the permissions the app wants at startup and requests those still open. The system
 * level decides which names are in the list, and every question is awaited before the next, so
 * dialogs do not overlap. Failures of a single status check or request are logged and count as not
 * granted.
 */
import { engineDebugLog, errorText } from '../../app/log.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import type { PermissionName, PermissionService } from '../../platform/permissions.ts'
import { getAndroidSdkLevel } from './permissionChecklist.ts'

let startupPermissionsStarted = false

/** Asks once per run for what is neither granted nor blocked, one question at a time. */
export async function requestStartupPermissions(service: PermissionService): Promise<void> {
  if (startupPermissionsStarted) return
  // Set before the first await, so a second call during the questions returns at once and does not
  // wait for them.
  startupPermissionsStarted = true
  await askStartupPermissions(service)
}

export async function askStartupPermissions(service: PermissionService): Promise<void> {
  const sdk = await getAndroidSdkLevel()
  await askStartupPermission('location', service)
  if (sdk >= 31) {
    await askStartupPermission('bluetoothScan', service)
    await askStartupPermission('bluetoothConnect', service)
  }
  if (sdk >= 33) await askStartupPermission('notification', service)
  await requestStartupStoragePermissions(sdk, service)
  await askStartupPermission('camera', service)
  await askStartupPermission('microphone', service)
}

async function requestStartupStoragePermissions(sdk: number, service: PermissionService): Promise<void> {
  // Below level 33 a granted storage permission is enough. If refused, levels 30 to 32 go on to
  // access to all files, while level 28, for example, ends at the next line.
  if (sdk < 33 && (await askStartupPermission('storage', service))) return
  if (sdk < 30 || (await service.status('manageExternalStorage').catch(() => 'denied')) === 'granted') return
  // This question leads out of the app to a page of the system, so it comes once per installation only.
  if (settingGet('startup_perms_all_files_asked', 'flag')) {
    engineDebugLog('startup perms: manageExternalStorage already asked once, skipping')
    return
  }
  // Stored before the question, so it is not repeated even if the app does not survive the trip to
  // the system's page.
  await settingSet('startup_perms_all_files_asked', true)
  await askStartupPermission('manageExternalStorage', service)
}

/**
 * True means usable, and limited access counts as such.
 */
async function askStartupPermission(name: PermissionName, service: PermissionService): Promise<boolean> {
  try {
    const status = await service.status(name)
    if (status === 'granted' || status === 'limited') return true
    if (status === 'permanentlyDenied' || status === 'restricted') {
      engineDebugLog(`startup perms: ${name} is ${status}, not asking`)
      return false
    }
    const answer = await service.request(name)
    engineDebugLog(`startup perms: asked ${name} -> ${answer}`)
    return answer === 'granted' || answer === 'limited'
  } catch (error) {
    engineDebugLog(`startup perms: ${name} failed: ${errorText(error)}`)
    return false
  }
}

/** What the app may need to ask the user for. */
export type PermissionName =
  | 'location'
  | 'bluetoothScan'
  | 'bluetoothConnect'
  | 'notification'
  | 'storage'
  | 'manageExternalStorage'
  | 'camera'
  | 'microphone'

/** 'denied' may be asked, 'permanentlyDenied' only the user can undo, 'restricted' does not exist on this device. */
export type PermissionStatus =
  'denied' | 'granted' | 'restricted' | 'limited' | 'permanentlyDenied' | 'provisional'

export interface PermissionService {
  status(name: PermissionName): Promise<PermissionStatus>
  /** Asks the user, who may take a while; always ends. */
  request(name: PermissionName): Promise<PermissionStatus>
  /** Opens the device's page for this app's permissions; false where there is none. */
  openSettings(): Promise<boolean>
  /** Calls back whenever the user may have changed a permission elsewhere; answers the function that ends it. */
  onMayHaveChanged(listener: () => void): () => void
}

/** A browser's question can be overlooked. After this time it counts as not granted; a later yes is still seen. */
const UNANSWERED_MS = 60_000

/**
 * The browser's permissions. Bluetooth has a chooser of its own for each connection and the engine keeps the
 * files, so both need no question and count as granted.
 */
export const browserPermissions: PermissionService = {
  async status(name) {
    switch (name) {
      case 'location':
        return 'geolocation' in navigator ? browserState('geolocation') : 'restricted'
      case 'camera':
        return (await hasMediaDevice('videoinput')) ? browserState('camera') : 'restricted'
      case 'microphone':
        return (await hasMediaDevice('audioinput')) ? browserState('microphone') : 'restricted'
      case 'notification':
        return 'Notification' in window ? notificationStatus(Notification.permission) : 'restricted'
      default:
        return 'granted'
    }
  },

  async request(name) {
    const before = await browserPermissions.status(name)
    if (before !== 'denied') return before
    const answer = ask(name).catch((error: unknown) => {
      console.warn(`asking for ${name} failed: `, error)
      return false
    })
    const granted = await Promise.race([answer, after(UNANSWERED_MS, false)])
    return granted ? 'granted' : browserPermissions.status(name)
  },

  openSettings: async () => false,

  onMayHaveChanged(listener) {
    const whenVisible = () => {
      if (document.visibilityState === 'visible') listener()
    }
    document.addEventListener('visibilitychange', whenVisible)
    window.addEventListener('focus', listener)
    return () => {
      document.removeEventListener('visibilitychange', whenVisible)
      window.removeEventListener('focus', listener)
    }
  },
}

async function ask(name: PermissionName): Promise<boolean> {
  switch (name) {
    case 'location':
      return new Promise((resolve) => {
        // Any answer but "permission denied" means that the user agreed, even when there is no position yet.
        navigator.geolocation.getCurrentPosition(
          () => resolve(true),
          (error) => resolve(error.code !== error.PERMISSION_DENIED),
          { timeout: 1000, maximumAge: Number.POSITIVE_INFINITY },
        )
      })
    case 'notification':
      return (await Notification.requestPermission()) === 'granted'
    case 'camera':
    case 'microphone': {
      const stream = await navigator.mediaDevices.getUserMedia(
        name === 'camera' ? { video: true } : { audio: true },
      )
      for (const track of stream.getTracks()) track.stop()
      return true
    }
    default:
      return true
  }
}

async function browserState(name: 'geolocation' | 'camera' | 'microphone'): Promise<PermissionStatus> {
  try {
    const { state } = await navigator.permissions.query({ name: name as PermissionDescriptor['name'] })
    return state === 'granted' ? 'granted' : state === 'denied' ? 'permanentlyDenied' : 'denied'
  } catch {
    // Not every browser tells; then it can only be asked.
    return 'denied'
  }
}

function notificationStatus(permission: NotificationPermission): PermissionStatus {
  return permission === 'granted' ? 'granted' : permission === 'denied' ? 'permanentlyDenied' : 'denied'
}

async function hasMediaDevice(kind: MediaDeviceKind): Promise<boolean> {
  // Pages without a secure address have no media devices at all.
  const devices = await navigator.mediaDevices?.enumerateDevices().catch(() => [])
  return devices?.some((device) => device.kind === kind) ?? false
}

function after<T>(ms: number, value: T): Promise<T> {
  return new Promise((resolve) => setTimeout(() => resolve(value), ms))
}

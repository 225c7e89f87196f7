import { engineDebugLog, errorText } from '../../app/log.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { callEngine } from '../../platform/engine.ts'
import type { PermissionName, PermissionService, PermissionStatus } from '../../platform/permissions.ts'

export type PermissionKind = 'location' | 'bluetooth' | 'files' | 'notifications' | 'microphone' | 'camera'

/** 'blocked': only the user can undo it, in the device's settings; 'missing': this device has no such thing. */
export type PermissionAnswer = 'allowed' | 'denied' | 'blocked' | 'missing'

export interface ChecklistState {
  listed: readonly PermissionKind[]
  /** A kind without an answer is undecided. */
  answers: Readonly<Partial<Record<PermissionKind, PermissionAnswer>>>
  /** The kind that the user is being asked for; meanwhile no other can be. */
  busy?: PermissionKind
}

const permissionsOf: Record<PermissionKind, { names: PermissionName[]; enough: 'all' | 'one' }> = {
  location: { names: ['location'], enough: 'all' },
  bluetooth: { names: ['bluetoothScan', 'bluetoothConnect'], enough: 'all' },
  files: { names: ['storage', 'manageExternalStorage'], enough: 'one' },
  notifications: { names: ['notification'], enough: 'all' },
  microphone: { names: ['microphone'], enough: 'all' },
  camera: { names: ['camera'], enough: 'all' },
}

/** The level of the phone's system, 0 where there is none. */
export async function getAndroidSdkLevel(): Promise<number> {
  try {
    return (await callEngine('com.orvane.plovex/engine', 'get_sdk_int')) ?? 0
  } catch (error) {
    engineDebugLog(`get_sdk_int exception: ${errorText(error)}`)
    return 0
  }
}

/** Notifications need a permission since level 33 only. */
function permissionKindsForSdk(sdkLevel: number): PermissionKind[] {
  const notifications: PermissionKind[] = sdkLevel >= 33 ? ['notifications'] : []
  return ['location', 'bluetooth', 'files', ...notifications, 'microphone', 'camera']
}

export function countAllowed({ listed, answers }: ChecklistState): number {
  return listed.filter((kind) => answers[kind] === 'allowed').length
}

/** Refused or missing is an answer too: the work can begin without it. */
export function allAnswered({ listed, answers }: ChecklistState): boolean {
  return listed.every((kind) => answers[kind] !== undefined)
}

export function canBeAsked({ answers }: ChecklistState, kind: PermissionKind): boolean {
  return answers[kind] === undefined || answers[kind] === 'denied'
}

/** The permissions that a new user is asked for, and what was answered. */
export class PermissionChecklist {
  readonly state = new ValueHolder<ChecklistState>({
    listed: ['location', 'bluetooth', 'files'],
    answers: {},
  })
  readonly #service: PermissionService
  #open = false
  #stopListening: (() => void) | undefined

  constructor(service: PermissionService) {
    this.#service = service
  }

  async open(): Promise<void> {
    this.#open = true
    this.#stopListening = this.#service.onMayHaveChanged(() => void this.refresh())
    await Promise.all([this.#loadKinds(), this.refresh()])
  }

  close(): void {
    this.#open = false
    this.#stopListening?.()
  }

  /** Looks at all permissions without asking. What was allowed stays so. */
  async refresh(): Promise<void> {
    const found = new Map<PermissionKind, PermissionAnswer>()
    for (const kind of permissionKindsForSdk(Number.POSITIVE_INFINITY)) {
      found.set(kind, await this.#answerOf(kind, (name) => this.#service.status(name)))
    }
    const answers = { ...this.state.value.answers }
    for (const [kind, answer] of found) {
      // "denied" is also the state before the first question, so it only says that a block was lifted.
      if (answer === 'allowed' || (answer !== 'denied' && answers[kind] !== 'allowed')) answers[kind] = answer
      else if (answers[kind] === 'blocked') answers[kind] = answer
    }
    this.#change({ answers })
  }

  /** Asks for one kind. Answers false when the user must open the device's settings and the app can't do that. */
  async request(kind: PermissionKind): Promise<boolean> {
    const { busy, answers } = this.state.value
    if (busy || answers[kind] === 'allowed' || answers[kind] === 'missing') return true
    if (answers[kind] === 'blocked') return this.#service.openSettings()
    this.#change({ busy: kind })
    const answer = await this.#answerOf(kind, (name) => this.#service.request(name))
    this.#change({ busy: undefined, answers: { ...this.state.value.answers, [kind]: answer } })
    return true
  }

  /** Asks for everything that can still be asked, one after another. */
  async requestAll(): Promise<void> {
    if (this.state.value.busy) return
    for (const kind of this.state.value.listed) {
      if (!this.#open) return
      if (canBeAsked(this.state.value, kind)) await this.request(kind)
    }
  }

  async #loadKinds(): Promise<void> {
    const listed = permissionKindsForSdk(await getAndroidSdkLevel())
    this.#change({ listed })
  }

  async #answerOf(
    kind: PermissionKind,
    read: (name: PermissionName) => Promise<PermissionStatus>,
  ): Promise<PermissionAnswer> {
    const { names, enough } = permissionsOf[kind]
    const statuses: PermissionStatus[] = []
    for (const name of names) {
      const status = await read(name).catch((error: unknown): PermissionStatus => {
        engineDebugLog(`permission ${name} failed: ${errorText(error)}`)
        return 'denied'
      })
      if (status === 'granted' && enough === 'one') return 'allowed'
      statuses.push(status)
    }
    if (statuses.every((status) => status === 'granted')) return 'allowed'
    if (statuses.includes('permanentlyDenied') && enough === 'all') return 'blocked'
    return statuses.includes('restricted') ? 'missing' : 'denied'
  }

  #change(change: Partial<ChecklistState>): void {
    if (this.#open) this.state.value = { ...this.state.value, ...change }
  }
}

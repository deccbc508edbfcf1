import type { BroadcastInitializationRequest, BroadcastInitializationResult } from '../bridge.ts'
import type { BroadcastVideoSettings } from '../video-settings.ts'

export interface BroadcastInitializationIdentity {
  creatorId: string
  sessionId: string
  /** The window that asked. */
  senderId: number
}

export interface SavedRuntime<Value> {
  settings: BroadcastVideoSettings
  value: Value
}

/** A new encoder, ready to be taken over. Exactly one of the two follows. */
export interface StagedRuntime {
  commit(): void
  rollback(): void
}

export interface BroadcastInitializationOptions<Value, Verified> {
  authorized(identity: BroadcastInitializationIdentity): boolean
  /** Something runs that the encoder can't be changed beneath. */
  blocked(): boolean
  /** Takes the one lock of every setup; nothing while another holds it. */
  claim(): { signal: AbortSignal; release(): void } | undefined
  read(): Promise<SavedRuntime<Value>>
  verify(value: Value, signal: AbortSignal): Promise<Verified>
  /** `guard` throws once the work is no longer wanted. */
  stage(value: Value, verified: Verified, guard: () => void): Promise<StagedRuntime>
}

interface Restoration {
  identity: BroadcastInitializationIdentity
  requestId: string
  abort: AbortController
  result: Promise<BroadcastInitializationResult>
}

type Issue = Extract<BroadcastInitializationResult, { ready: false }>['issue']

const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i
const refused = (issue: Issue): BroadcastInitializationResult => ({ ready: false, issue })

const isSame = (one: BroadcastInitializationIdentity, other: BroadcastInitializationIdentity) =>
  one.creatorId === other.creatorId && one.sessionId === other.sessionId && one.senderId === other.senderId

/**
 * Makes the saved encoder ready when a creator goes live. It only reads what they have saved. One that is cancelled, or
 * whose creator has left, changes nothing, however late its checks end.
 */
export class BroadcastRuntimeInitialization<Value, Verified> {
  readonly #options: BroadcastInitializationOptions<Value, Verified>
  #running: Restoration | undefined

  constructor(options: BroadcastInitializationOptions<Value, Verified>) {
    this.#options = options
  }

  async ensure(
    identity: BroadcastInitializationIdentity,
    request: BroadcastInitializationRequest,
  ): Promise<BroadcastInitializationResult> {
    const { authorized, blocked, claim } = this.#options
    const { requestId } = request
    if (!authorized(identity)) return refused('not-authorized')
    if (!UUID.test(requestId)) return refused('invalid-request')
    const running = this.#running
    if (running)
      return isSame(running.identity, identity) && running.requestId === requestId ? running.result : refused('busy')
    if (blocked()) return refused('blocked')
    const lock = claim()
    if (!lock) return refused('busy')
    const abort = new AbortController()
    const signal = AbortSignal.any([abort.signal, lock.signal])
    const result = this.#restore(identity, request, signal).finally(() => {
      this.#running = undefined
      lock.release()
    })
    this.#running = { identity, requestId, abort, result }
    return result
  }

  cancel(identity: BroadcastInitializationIdentity, { requestId }: { requestId: string }): void {
    this.#end((running) => isSame(running.identity, identity) && running.requestId === requestId)
  }

  /** Another creator, or another device key. */
  invalidate(): void {
    this.#end(() => true)
  }

  /** The window was closed, or shows another page. */
  invalidateSender(senderId: number): void {
    this.#end(({ identity }) => identity.senderId === senderId)
  }

  enforceAccess(): void {
    this.#end(({ identity }) => !this.#options.authorized(identity))
  }

  #end(isMeant: (running: Restoration) => boolean): void {
    if (this.#running && isMeant(this.#running)) this.#running.abort.abort()
  }

  async #restore(
    identity: BroadcastInitializationIdentity,
    { expectedSettingsRevision }: BroadcastInitializationRequest,
    signal: AbortSignal,
  ): Promise<BroadcastInitializationResult> {
    const { authorized, read, verify, stage } = this.#options
    const guard = () => {
      signal.throwIfAborted()
      if (!authorized(identity)) throw new Error('Creator changed.')
    }
    try {
      const { settings, value } = await read()
      guard()
      if (settings.revision !== expectedSettingsRevision) return refused('settings-changed')
      const verified = await verify(value, signal)
      guard()
      commit(await stage(value, verified, guard))
      return { ready: true }
    } catch {
      return refused(signal.aborted || !authorized(identity) ? 'cancelled' : 'unavailable')
    }
  }
}

/** Takes the new encoder over, or leaves everything as it was. */
export function commit(staged: StagedRuntime): void {
  try {
    staged.commit()
  } catch (error) {
    staged.rollback()
    throw error
  }
}

import { coreBridge } from '../bridge.ts'
import { Listeners } from '../listeners.ts'
import { type BridgeStatus, quietStatus } from '../status.ts'
import { StatusEmissionGate } from '../status-emission-gate.ts'
import type { BridgeHost } from './bridge-host.ts'

/** What one feature adds to the snapshot. */
export type StatusFields = { [Field in keyof BridgeStatus]?: () => BridgeStatus[Field] }

/** Builds the status snapshot from what the features say, and pushes it to the main window when it changed. */
export class StatusBoard {
  /** The status line: the last sentence that a feature wrote for the creator. */
  detail = quietStatus().detail
  /** Told of every change after the window was, also while there is no window and while the app quits. */
  readonly changed = new Listeners<BridgeStatus>()
  readonly #fields: StatusFields = {}
  readonly #gate = new StatusEmissionGate()
  readonly #bridge: BridgeHost
  readonly #quitting: () => boolean
  /** The window hasn't been told of the last change yet. */
  #due = false
  #failing = false
  /** The last trouble that was reported. It stands for as long as the status line still says it. */
  #trouble = ''

  constructor(bridge: BridgeHost, quitting: () => boolean) {
    this.#bridge = bridge
    this.#quitting = quitting
    bridge.handle(coreBridge.status, () => this.status())
  }

  /** Each field has one owner; a later owner takes it over. */
  provide(fields: StatusFields): void {
    Object.assign(this.#fields, fields)
  }

  /** Whether a feature fills this field. */
  provides(field: keyof BridgeStatus): boolean {
    return field in this.#fields
  }

  status(): BridgeStatus {
    const snapshot = quietStatus()
    const parts = Object.entries(this.#fields).map(([field, read]) => [field, read()])
    return { ...snapshot, ...Object.fromEntries(parts), detail: this.detail }
  }

  /** Never fails: a window that can't be told now costs nobody else anything, and hears it the next time. */
  emit(): void {
    const snapshot = this.status()
    const changed = this.#gate.shouldEmit(snapshot)
    if (changed) this.#due = true
    this.#push(snapshot)
    if (changed) void this.changed.tell(snapshot)
  }

  #push(snapshot: BridgeStatus): void {
    if (!this.#due || this.#quitting() || !this.#bridge.open) return
    try {
      this.#bridge.push(coreBridge.onStatus, snapshot)
      this.#due = false
      this.#failing = false
    } catch {
      // Once until it works again, and without the error's text, which can hold what viewers wrote.
      if (!this.#failing) console.warn('The window could not be told how things stand. Everything else goes on.')
      this.#failing = true
    }
  }

  /** Answers something that the creator did. */
  say(sentence: string): void {
    this.detail = sentence
    this.emit()
  }

  /** Reports trouble, which stays until its owner withdraws it, newer trouble comes or the creator does something. */
  warn(sentence: string): void {
    this.#trouble = sentence
    this.say(sentence)
  }

  /** Asks the creator to go on elsewhere, such as in the browser. It stays as trouble does. */
  ask(sentence: string): void {
    this.warn(sentence)
  }

  /** The trouble is over. The line says so where it still spoke of it. */
  settle(trouble: string, news: string): void {
    if (this.detail === trouble) this.detail = news
    this.emit()
  }

  /** Tells what the app does by itself, unless trouble stands in the line. */
  mention(sentence: string): void {
    if (this.detail !== this.#trouble) this.detail = sentence
    this.emit()
  }

  /** A page that was loaded anew has seen nothing yet. */
  startOver(): void {
    this.#gate.reset()
  }
}

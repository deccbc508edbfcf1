import { coreBridge } from '../bridge.ts'
import { Listeners } from '../listeners.ts'
import { type BridgeStatus, quietStatus, type TroubleField } from '../status.ts'
import { StatusEmissionGate } from '../status-emission-gate.ts'
import type { BridgeHost } from './bridge-host.ts'

/** What one feature adds to the snapshot. */
export type StatusFields = { [Field in keyof BridgeStatus]?: () => BridgeStatus[Field] }

/** Builds the status snapshot from what the features say, and pushes it to the main window when it changed. */
export class StatusBoard {
  /** Told of every change after the window was, also while there is no window and while the app quits. */
  readonly changed = new Listeners<BridgeStatus>()
  readonly #fields: StatusFields = {}
  readonly #gate = new StatusEmissionGate()
  readonly #bridge: BridgeHost
  readonly #quitting: () => boolean
  /** The window hasn't been told of the last change yet. */
  #due = false
  #failing = false
  #detail = quietStatus().detail
  #saidAt = 0

  constructor(bridge: BridgeHost, quitting: () => boolean) {
    this.#bridge = bridge
    this.#quitting = quitting
    bridge.handle(coreBridge.status, () => {
      bridge.pageIsTold()
      return this.status()
    })
  }

  /** The status line. */
  get detail(): string {
    return this.#detail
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
    return { ...snapshot, ...Object.fromEntries(parts), detail: this.#detail, saidAt: this.#saidAt }
  }

  /** Never fails: a snapshot that can't be made or told now costs nobody else anything, and the next one tells it. */
  emit(): void {
    let news: BridgeStatus | undefined
    try {
      const snapshot = this.status()
      if (this.#gate.shouldEmit(snapshot)) news = snapshot
      if (news) this.#due = true
      this.#push(snapshot)
      this.#failing = false
    } catch {
      // Once until it works again, and without the error's text, which can hold what viewers wrote.
      if (!this.#failing) console.warn('The window could not be told how things stand. Everything else goes on.')
      this.#failing = true
    }
    if (news) void this.changed.tell(news)
  }

  #push(snapshot: BridgeStatus): void {
    if (!this.#due || this.#quitting() || !this.#bridge.open) return
    this.#bridge.pushNow(coreBridge.onStatus, snapshot)
    this.#bridge.pageIsTold()
    this.#due = false
  }

  /** Tells what has just happened. The window shows it for a while; what lasts is a trouble. */
  say(sentence: string): void {
    this.#detail = sentence
    this.#saidAt = Date.now()
    this.emit()
  }

  /** Says what became of earlier news, unless something else was said since. */
  follow(earlier: readonly string[], sentence: string): void {
    if (earlier.includes(this.#detail)) this.say(sentence)
    else this.emit()
  }

  /**
   * Gives a trouble its field. Its owner states it with the answered function for as long as it lasts, and ends it with
   * an empty sentence; `over` is the news of that.
   */
  trouble(field: TroubleField): (sentence: string, over?: string) => void {
    let stated = ''
    this.provide({ [field]: () => stated })
    return (sentence, over = '') => {
      const before = stated
      if (sentence === before) return
      stated = sentence
      if (sentence) this.say(sentence)
      else this.follow([before], over)
    }
  }

  /** A page that was loaded anew has seen nothing yet. */
  startOver(): void {
    this.#gate.reset()
  }
}

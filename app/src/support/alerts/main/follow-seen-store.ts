import { inTurn } from '../../../base/core/in-turn.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import { type FollowRepeatWindow, FollowsSeen, hasFollow } from '../follow-repeat.ts'

/** A lively evening brings a follow every second, and each write holds thousands of viewers. */
const BETWEEN_WRITES_MS = 10_000

/** Remembers which viewers had their follow alert, in one small file a creator. */
export class FollowSeenStore {
  readonly #files: Core['files']
  #open: { file: string; seen: FollowsSeen } | undefined
  #write: NodeJS.Timeout | undefined
  readonly #inTurn = inTurn()

  constructor({ files, quit }: Pick<Core, 'files' | 'quit'>) {
    this.#files = files
    quit.beforeQuitSave('follows', { needed: () => this.#write !== undefined, save: () => this.#save() })
  }

  /** The events without repeated follows. An alert too many is better than none, so a failure lets all of them pass. */
  filter(file: string, window: FollowRepeatWindow, events: AlertEvent[]): Promise<AlertEvent[]> | AlertEvent[] {
    if (window === 'always' || !hasFollow(events)) return events
    return this.#inTurn(async () => {
      const filtered = (await this.#of(file)).filter(events, window, Date.now())
      if (filtered.news) this.#write ??= setTimeout(() => void this.#save(), BETWEEN_WRITES_MS)
      return filtered.events
    }).catch(() => events)
  }

  async #of(file: string): Promise<FollowsSeen> {
    if (this.#open?.file !== file) {
      if (this.#write) await this.#save()
      const { value } = await this.#files.read(file)
      this.#open = { file, seen: new FollowsSeen(value) }
    }
    return this.#open.seen
  }

  /** A write that fails is made up for by the next one. */
  async #save(): Promise<void> {
    clearTimeout(this.#write)
    this.#write = undefined
    if (this.#open) await this.#files.writeCompact(this.#open.file, this.#open.seen).catch(() => {})
  }
}

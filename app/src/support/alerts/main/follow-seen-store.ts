import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { inTurn } from '../../../base/core/in-turn.ts'
import type { JsonFiles } from '../../../base/core/main/index.ts'
import type { AlertEvent } from '../../stream-events/alert-event.ts'
import {
  applyFollowRepeat,
  type FollowRepeatWindow,
  type FollowSeen,
  hasFollow,
  parseFollowSeen,
} from '../follow-repeat.ts'

const MOST_CREATORS = 8

/** Remembers which viewers had their follow alert, in one small file a creator. */
export class FollowSeenStore {
  readonly #files: Pick<JsonFiles, 'read' | 'writeCompact'>
  /** By the path of the creator's file, the one that was read longest ago first. */
  readonly #seen = new Map<string, FollowSeen>()
  readonly #inTurn = inTurn()

  constructor(files: Pick<JsonFiles, 'read' | 'writeCompact'>) {
    this.#files = files
  }

  /** The events without repeated follows. An alert too many is better than none, so a failure lets all of them pass. */
  filter(file: string, window: FollowRepeatWindow, events: AlertEvent[]): Promise<AlertEvent[]> | AlertEvent[] {
    if (window === 'always' || !hasFollow(events)) return events
    return this.#inTurn(() => this.#filter(file, window, events)).catch(() => events)
  }

  async #filter(file: string, window: FollowRepeatWindow, events: AlertEvent[]): Promise<AlertEvent[]> {
    const filtered = applyFollowRepeat(events, await this.#read(file), window, Date.now())
    this.#seen.set(file, filtered.seen)
    forgetOldest(this.#seen, MOST_CREATORS)
    // The browser source doesn't wait for the disk. A write that fails is made up for by the next one.
    if (filtered.changed) void this.#files.writeCompact(file, filtered.seen).catch(() => {})
    return filtered.events
  }

  async #read(file: string): Promise<FollowSeen> {
    const kept = this.#seen.get(file)
    if (kept) return kept
    const { value } = await this.#files.read(file)
    return parseFollowSeen(value)
  }
}

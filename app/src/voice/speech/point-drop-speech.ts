import { countText } from '../../base/core/counted.ts'
import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { isRecord } from '../../base/core/normalize.ts'
import type { PageStorage } from '../../base/core/page-storage.ts'

/** The time in which viewers can enter a points drop, as the service reports it. `closesAt` identifies it. */
interface EntryWindow {
  command: string
  entryCost: number
  serverNow: number
  closesAt: number
}

export interface PointDropAnnouncement {
  creatorId: string
  /** The window's `closesAt`. */
  window: number
}

export interface PointDropSpeechOptions {
  storage: PageStorage
  /** Whether this creator wants invitations spoken now. */
  eligible(creatorId: string): boolean
  enqueue(text: string, announcement: PointDropAnnouncement): void
}

export interface PointDropSpeech {
  /** Takes in what an answer of the alert feed said, and how long the answer took. */
  receive(creatorId: string, value: unknown, ageMilliseconds?: number): void
  canSpeak(announcement: PointDropAnnouncement): boolean
  /** The feed was lost: nobody knows whether the window is still open. */
  invalidate(): void
}

const LONGEST_WINDOW = 300_000
const HIGHEST_COST = 1_000_000
const LONGEST_CREATOR_ID = 200
const OLDEST_ANSWER = 5000
/** The service must have confirmed the open window within this time, or the invitation isn't spoken. */
const LEASE = 6000
const MOST_CREATORS = 32

function wholeWithin(value: unknown, least: number, most: number): value is number {
  return Number.isSafeInteger(value) && (value as number) >= least && (value as number) <= most
}

function parseWindow(value: unknown): EntryWindow | undefined {
  if (!isRecord(value)) return undefined
  const { command, entryCost, serverNow, closesAt } = value
  if (typeof command !== 'string' || !/^![a-z][a-z0-9_]{1,20}$/i.test(command)) return undefined
  if (!wholeWithin(entryCost, 0, HIGHEST_COST) || !wholeWithin(serverNow, 0, Number.MAX_SAFE_INTEGER)) return undefined
  if (!wholeWithin(closesAt, serverNow + 1, serverNow + LONGEST_WINDOW)) return undefined
  return { command, entryCost, serverNow, closesAt }
}

function invitation({ command, entryCost }: EntryWindow): string {
  const cost = entryCost ? `${countText(entryCost)} points per entry.` : 'Free entry. One entry per viewer.'
  return `Pegfall is open! Type exclamation mark ${command.slice(1)} in chat to enter. ${cost}`
}

const keyOf = (creatorId: string) => `qiv-point-drop-announced:${creatorId}`

/** Invites viewers into a points drop: once a window, and only while it is certainly open. */
export function createPointDropSpeech({ storage, eligible, enqueue }: PointDropSpeechOptions): PointDropSpeech {
  let live: (PointDropAnnouncement & { deadline: number; lease: number; serverNow: number }) | undefined
  const seen = new Map<string, number>()

  function remember(creatorId: string, window: number): void {
    seen.set(creatorId, window)
    forgetOldest(seen, MOST_CREATORS)
  }

  /** Stored before it is said, so that it isn't said again after a reload or a repeated answer. */
  function takeFirst(creatorId: string, window: number): boolean {
    const stored = storage.read(keyOf(creatorId))
    const announced = Math.max(seen.get(creatorId) ?? 0, Number.isSafeInteger(stored) ? (stored as number) : 0)
    const first = window > announced
    if (first && !storage.write(keyOf(creatorId), window)) return false
    remember(creatorId, Math.max(window, announced))
    return first
  }

  return {
    receive(creatorId, value, ageMilliseconds = 0) {
      const window = parseWindow(value)
      const known = creatorId !== '' && creatorId.length <= LONGEST_CREATOR_ID
      const fresh = ageMilliseconds >= 0 && ageMilliseconds <= OLDEST_ANSWER
      const remaining = window ? window.closesAt - window.serverNow - ageMilliseconds : 0
      if (!window || !known || !fresh || remaining <= 0) {
        live = undefined
        return
      }
      const { closesAt, serverNow } = window
      if (live?.creatorId === creatorId && live.window === closesAt && serverNow <= live.serverNow) return
      const now = performance.now()
      live = { creatorId, window: closesAt, deadline: now + remaining, lease: now + LEASE, serverNow }
      if (closesAt <= (seen.get(creatorId) ?? 0) || !takeFirst(creatorId, closesAt)) return
      if (eligible(creatorId)) enqueue(invitation(window), { creatorId, window: closesAt })
    },
    canSpeak({ creatorId, window }) {
      if (live?.creatorId !== creatorId || live.window !== window) return false
      return performance.now() < Math.min(live.deadline, live.lease) && eligible(creatorId)
    },
    invalidate() {
      live = undefined
    },
  }
}

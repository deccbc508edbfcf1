import { randomUUID } from 'node:crypto'
import { loginOf } from '../creator.ts'
import { roomGifts } from './room-gifts.ts'
import type { RoomFigures, RoomMood, RoomNews, RoomRow } from './room-news.ts'

const SHOWN_AGAIN = 40
const KEPT = 2000
/** Milliseconds between the steps in which a streak counts up. */
const STREAK_STEP = 400
const LONGEST_POLL = 25_000

/** A number as long as TikTok's, the same for the same words. */
function longNumber(words: string): string {
  let number = 7n
  for (const character of words) number = (number * 1_099_511_628_211n + BigInt(character.codePointAt(0)!)) % 10n ** 18n
  return String(7n * 10n ** 18n + number)
}

/** One creator's LIVE on TikTok. This service doesn't read it: the assistant does, on the page. */
export class LiveRoom {
  live = false
  viewers = 0
  edition = 0
  readonly mood: RoomMood = { hideChat: false, stuckCount: false }
  /** The accounts that are signed in, by their cookies. */
  readonly signedIn = new Map<string, string>()
  readonly muted = new Set<string>()
  #roomId = longNumber(randomUUID())
  #startedAt = 0
  #version = 0
  #rows = new Map<string, { version: number; row: RoomRow }>()
  #ended: RoomFigures | undefined
  readonly #waiting = new Set<() => void>()

  begin(): void {
    this.live = true
    this.#roomId = longNumber(randomUUID())
    this.#startedAt = Date.now()
    this.#rows.clear()
    this.#ended = undefined
    this.viewers = Math.max(this.viewers, 1)
    this.changed()
  }

  end(): void {
    if (!this.live) return
    this.live = false
    const gifts = [...this.#rows.values()].flatMap(({ row }) => row.gift ?? [])
    this.#ended = {
      views: this.viewers * 3,
      likes: this.viewers * 40,
      gifts: gifts.reduce((sum, { quantity }) => sum + quantity, 0),
      coins: gifts.reduce((sum, { quantity, coins }) => sum + quantity * coins, 0),
      durationSeconds: Math.round((Date.now() - this.#startedAt) / 1000),
    }
    this.changed()
  }

  add(kind: RoomRow['kind'], name: string, text = '', gift?: RoomRow['gift']): RoomRow {
    const handle = loginOf(name)
    const id = longNumber(randomUUID())
    const row: RoomRow = {
      id,
      kind,
      name,
      handle,
      userId: longNumber(handle),
      text,
      at: Date.now(),
      ...(gift && { gift }),
    }
    this.#put(row)
    return row
  }

  /** Counts up as the viewer taps on, and ends a moment later. A held one waits for `endStreaks`. */
  gift(name: string, giftName: string, coins: number, quantity: number, held = false): RoomRow {
    const known = roomGifts.find((gift) => gift.name.toLowerCase() === giftName.toLowerCase())
    const id = known?.id ?? longNumber(giftName).slice(0, 6)
    const price = coins || known?.diamondCount || 0
    const gift = { id, name: giftName, coins: price, quantity: held ? quantity : 1, finished: false }
    const row = this.add('gift', name, `sent ${giftName}`, { ...gift, streak: String(Date.now()) })
    if (held) return row
    const later = (pause: number, change: object) =>
      setTimeout(() => this.#put({ ...row, gift: { ...row.gift!, quantity, ...change } }), pause).unref()
    later(STREAK_STEP, {})
    later(2 * STREAK_STEP, { finished: true })
    return row
  }

  endStreaks(): void {
    for (const { row } of [...this.#rows.values()]) {
      if (row.gift && !row.gift.finished) this.#put({ ...row, gift: { ...row.gift, finished: true } })
    }
  }

  changed(): void {
    this.#version += 1
    for (const wake of this.#waiting) wake()
  }

  /** What changed since a version, as soon as anything does. A page that has just opened gets the last rows at once. */
  async news(since: number | undefined, cookie: string): Promise<RoomNews> {
    if (since === this.#version) await this.#change()
    const kept = [...this.#rows.values()]
    const rows = since === undefined ? kept.slice(-SHOWN_AGAIN) : kept.filter(({ version }) => version > since)
    return {
      version: this.#version,
      roomId: this.#roomId,
      live: this.live,
      signedIn: this.signedIn.has(cookie),
      viewers: this.viewers,
      mood: this.mood,
      rows: rows.map(({ row }) => row),
      ...(this.#ended && { ended: this.#ended }),
      edition: this.edition,
    }
  }

  #put(row: RoomRow): void {
    // The newest comes last.
    this.#rows.delete(row.id)
    this.changed()
    this.#rows.set(row.id, { version: this.#version, row })
    if (this.#rows.size > KEPT) this.#rows.delete(this.#rows.keys().next().value!)
  }

  #change(): Promise<void> {
    return new Promise((go) => {
      const wake = () => {
        clearTimeout(timer)
        this.#waiting.delete(wake)
        go()
      }
      const timer = setTimeout(wake, LONGEST_POLL)
      timer.unref()
      this.#waiting.add(wake)
    })
  }
}

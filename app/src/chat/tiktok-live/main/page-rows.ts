import { createHash, randomUUID } from 'node:crypto'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { asTyped, personName } from '../../../base/core/normalize.ts'
import { isTikTokHandle } from '../../chat-readers/chat-platforms.ts'
import { tikTokGiftImageUrl } from '../../tiktok/gift-pictures.ts'
import type {
  DirectGiftNotice,
  DirectGiftReceipt,
  DirectReaderObservation,
  DirectSupportNotices,
  DirectTikTokChatRow,
} from '../../tiktok/observations.ts'
import { countOf, readGift } from '../gift-receipt.ts'
import type { PageRow } from '../page-bridge.ts'

const JOINED = '[QIV_VIEWER_JOIN]'
const MOST_REMEMBERED = 2000
/** Milliseconds after which a streak is over although its end was never seen. TikTok ends one after some seconds. */
const STREAK_REST = 60_000
/** A moment below it, as milliseconds, would lie in 1973. */
const FIRST_IN_MILLISECONDS = 1e11

const hash = (...words: string[]) => createHash('sha256').update(words.join('\n')).digest('hex')

interface Streak {
  receipt: DirectGiftReceipt
  timer: ReturnType<typeof setTimeout>
}

/** What the page shows of a gift; nothing where it names none. */
function giftNotices({ shown }: PageRow, observedAt: string): DirectGiftNotice[] {
  const senderDisplayName = personName(shown.name, 80)
  if (!shown.gift) return []
  return [
    {
      giftName: shown.gift,
      ...(senderDisplayName && { senderDisplayName }),
      displayedQuantity: countOf(shown.quantity) || 1,
      imageUrl: tikTokGiftImageUrl(shown.picture),
      observedAt,
    },
  ]
}

export interface PageRowsOptions {
  /** The creator's own. */
  handle: string
  /** What a moment of TikTok's is on this computer's clock. */
  here(moment: number): number
  observe(observation: DirectReaderObservation): void
}

/** What the rows of one creator's page mean, from a start of the reader to its end. */
export class PageRows {
  readonly #handle: string
  readonly #observe: (observation: DirectReaderObservation) => void
  /** When each notice was first seen: a picture that counts up is still the same gift. */
  readonly #noticed = new Map<string, string>()
  readonly #counted = new Set<string>()
  readonly #streaks = new Map<string, Streak>()
  /** Numbers of rows mean nothing in the next opening of the page. */
  #opening = randomUUID()
  /** This LIVE was being read just before the page opened anew. */
  #again = false
  readonly #startedAt = Date.now()
  readonly #here: (moment: number) => number

  constructor({ handle, here, observe }: PageRowsOptions) {
    this.#handle = handle
    this.#here = here
    this.#observe = observe
  }

  opened(again: boolean): void {
    this.#opening = randomUUID()
    this.#again = again
  }

  /** Nobody will see the end of the streaks that still go on. What they had until now was sent. */
  end(): void {
    for (const { timer, receipt } of [...this.#streaks.values()]) {
      clearTimeout(timer)
      this.#complete({ ...receipt, observedAt: Date.now() })
    }
  }

  take(rows: readonly PageRow[]): void {
    const notices: DirectSupportNotices = { giftNotices: [], subscriptionNotices: [], followNotices: [] }
    const earlier: DirectGiftNotice[] = []
    for (const row of rows.map((read) => this.#atOurTime(read))) {
      if (this.#isOld(row)) earlier.push(...this.#earlierGift(row))
      else if (row.kind === 'chat' || row.kind === 'arrival') this.#line(row)
      else this.#notice(row, notices)
    }
    if (Object.values(notices).some(({ length }) => length > 0))
      this.#observe({ kind: 'support-notices', value: notices })
    if (earlier.length > 0) this.#observe({ kind: 'earlier-gifts', value: earlier })
  }

  /** TikTok's moments on this computer's clock, which may be minutes off. Some are in seconds. */
  #atOurTime(row: PageRow): PageRow {
    const named = Number(row.record?.createdAt)
    if (!named) return row
    const moment = named < FIRST_IN_MILLISECONDS ? named * 1000 : named
    return { ...row, record: { ...row.record, createdAt: String(this.#here(moment)) } }
  }

  /** Sent before anybody read this LIVE. Whatever else stands on a page that opens was missed, and still counts. */
  #isOld({ late, record }: PageRow): boolean {
    const createdAt = Number(record?.createdAt)
    return late && (createdAt ? createdAt < this.#startedAt : !this.#again)
  }

  /** The message's own number where the page has one: it stays when the page is opened anew. */
  #keyOf({ kind, element, record, shown }: PageRow): string {
    if (record?.streakId && record.streakId !== '0') return `${kind} streak ${record.userId} ${record.streakId}`
    if (record?.messageId) return `${kind} ${record.messageId}`
    return `${kind} ${this.#opening} ${element} ${shown.name} ${shown.text ?? shown.gift}`
  }

  #line(row: PageRow): void {
    const { kind, late, record = {}, shown } = row
    const joined = kind === 'arrival'
    const name = personName(shown.name, 80)
    if (!name || (!joined && !shown.text)) return
    const named = isTikTokHandle(record.handle)
    const written = new Date(late ? Number(record.createdAt) : Number.NaN)
    const value: DirectTikTokChatRow = {
      id: `tiktok:${record.messageId ?? randomUUID()}`,
      identity: named ? 'public-handle' : 'display-name',
      authorHandle: named ? record.handle! : '',
      authorDisplayName: name,
      message: joined ? JOINED : asTyped(shown.text!),
      receivedAt: new Date().toISOString(),
      ...(!Number.isNaN(written.getTime()) && { writtenAt: written.toISOString() }),
      ...(record.messageId && { rowKey: hash('row', record.messageId) }),
      participationKey: hash('participation', this.#handle, this.#keyOf(row)),
      ...(late && { catchUp: true }),
      ...(joined && { eventKind: 'arrival' }),
    }
    this.#observe({ kind: joined ? 'arrival' : 'chat', value })
  }

  #notice(row: PageRow, notices: DirectSupportNotices): void {
    const { kind, shown } = row
    const key = this.#keyOf(row)
    const known = this.#noticed.has(key)
    const observedAt = this.#noticed.get(key) ?? new Date().toISOString()
    this.#noticed.set(key, observedAt)
    forgetOldest(this.#noticed, MOST_REMEMBERED)

    if (kind === 'gift') {
      this.#count(row)
      const rowKey = row.record?.messageId && hash(key)
      notices.giftNotices.push(...giftNotices(row, observedAt).map((gift) => ({ ...gift, ...(rowKey && { rowKey }) })))
      return
    }
    if (known) return
    const text = [personName(shown.name, 80), shown.text].filter(Boolean).join(' ')
    if (text) notices[kind === 'follow' ? 'followNotices' : 'subscriptionNotices'].push({ text, observedAt })
  }

  /** It may have come while the app was gone. Those who count gifts know them again, and how old one may be. */
  #earlierGift(row: PageRow): DirectGiftNotice[] {
    const sentAt = new Date(Number(row.record?.createdAt))
    if (row.kind !== 'gift' || Number.isNaN(sentAt.getTime())) return []
    this.#count(row, true)
    return giftNotices(row, sentAt.toISOString())
  }

  #count(row: PageRow, earlier = false): void {
    const { capture, receipt, finished } = readGift(row, this.#handle)
    if (receipt && this.#counted.has(receipt.id)) return
    if (!finished && !earlier) this.#observe({ kind: 'gift-capture', value: capture })
    if (!receipt) return
    const before = this.#streaks.get(receipt.id)
    clearTimeout(before?.timer)
    // A record that comes late may be an older one.
    const newest = before && before.receipt.quantity > receipt.quantity ? before.receipt : receipt
    if (finished) {
      this.#complete(newest)
      return
    }
    // Its end may fall into a reload. Every gift of it that TikTok's record named was sent all the same.
    const timer = setTimeout(() => this.#complete({ ...newest, observedAt: Date.now() }), STREAK_REST)
    this.#streaks.set(receipt.id, { receipt: newest, timer })
  }

  #complete(receipt: DirectGiftReceipt): void {
    this.#streaks.delete(receipt.id)
    this.#counted.add(receipt.id)
    forgetOldest(this.#counted, MOST_REMEMBERED)
    this.#observe({ kind: 'gift-capture', value: { state: 'captured', reason: '' } })
    this.#observe({ kind: 'gift-receipt', value: receipt })
  }
}

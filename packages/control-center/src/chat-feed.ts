import type { ChatMessage, ChatRemoval } from './contract.ts'

const BUFFERED_LINES = 200
const PAGE_LINES = 100
const READER_LEASE = 30_000
const REMEMBERED_READERS = 20

interface Numbered<Entry> {
  number: number
  entry: Entry
}

/** One platform's chat as the service holds it for the computers that read it. */
export interface ChatFeed {
  lines: Numbered<ChatMessage>[]
  removals: Numbered<ChatRemoval>[]
  /** Who holds the reader, and until when without another poll. */
  reader?: { id: string; until: number }
  /** Where a reader begins that has no token yet. */
  starts: Map<string, number>
  /** The last number that any reader was given, and who that was. */
  read: number
  readBy: string
  /** When any reader last asked, and when one of the others did before the present one took over. */
  readAt: number
  readBefore: number
  gapVersion: number
}

export function newChatFeed(): ChatFeed {
  return { lines: [], removals: [], starts: new Map(), read: 0, readBy: '', readAt: 0, readBefore: 0, gapVersion: 0 }
}

export function addLine(feed: ChatFeed, number: number, message: ChatMessage): void {
  feed.lines.push({ number, entry: message })
  if (feed.lines.length <= BUFFERED_LINES) return
  const lost = feed.lines.shift()!
  if (feed.reader && lost.number > feed.read) feed.gapVersion += 1
}

/** A removed line is never handed to a reader who has yet to see it. */
export function addRemoval(feed: ChatFeed, number: number, removal: ChatRemoval): void {
  feed.lines = feed.lines.filter(({ entry }) => !concerns(removal, entry))
  feed.removals = [...feed.removals, { number, entry: removal }].slice(-BUFFERED_LINES)
}

function concerns(removal: ChatRemoval, message: ChatMessage): boolean {
  if (removal.kind === 'clear') return true
  return removal.kind === 'user' ? message.authorId === removal.authorId : message.id === removal.messageId
}

/** True when this reader now holds the chat; false while another one does. */
export function holdReader(feed: ChatFeed, readerId: string, now: number): boolean {
  if (feed.reader && feed.reader.id !== readerId && feed.reader.until > now) return false
  feed.reader = { id: readerId, until: now + READER_LEASE }
  if (feed.readBy !== readerId) feed.readBefore = feed.readAt
  feed.readAt = now
  return true
}

export function startReader(feed: ChatFeed, readerId: string, position: number): void {
  feed.starts.delete(readerId)
  feed.starts.set(readerId, position)
  if (feed.starts.size > REMEMBERED_READERS) feed.starts.delete(feed.starts.keys().next().value!)
}

export function stopReader(feed: ChatFeed, readerId: string): void {
  feed.starts.delete(readerId)
  if (feed.reader?.id === readerId) feed.reader = undefined
}

const WEB_READER = 'control-center'

export const isReadOnTheWeb = ({ reader }: ChatFeed): boolean => reader?.id === WEB_READER

/** The creator's page may read a chat itself; the computers then stand by until it stops. */
export function readOnTheWeb(feed: ChatFeed, on: boolean): void {
  if (on) feed.reader = { id: WEB_READER, until: Number.MAX_SAFE_INTEGER }
  else if (isReadOnTheWeb(feed)) {
    Object.assign(feed, { read: feed.lines.at(-1)?.number ?? feed.read, readBy: WEB_READER, readAt: Date.now() })
    stopReader(feed, WEB_READER)
  }
}

export interface Page {
  messages: ChatMessage[]
  removals: ChatRemoval[]
  token: string
}

/**
 * What came after a token, or after the reader's start; for one who takes over from another, after what that one read. The
 * first page names a token even when it is empty, so that a reader who leaves for a moment misses nothing. From then on it
 * stays as it was while nothing came, since the client writes each new one down.
 */
export function pageAfter(feed: ChatFeed, readerId: string, token: string, position: number): Page {
  const place = token ? knownPosition(token, position) : feed.starts.get(readerId)!
  const after = feed.readBy === readerId ? place : Math.max(place, feed.read)
  const lines = feed.lines.filter(({ number }) => number > after).slice(0, PAGE_LINES)
  const waiting = feed.lines.some(({ number }) => number > (lines.at(-1)?.number ?? after))
  const end = waiting ? lines.at(-1)!.number : Number.POSITIVE_INFINITY
  const removals = feed.removals.filter(({ number }) => number > after && number <= end)
  const last = Math.max(after, lines.at(-1)?.number ?? 0, removals.at(-1)?.number ?? 0)
  feed.read = Math.max(feed.read, last)
  feed.readBy = readerId
  return {
    messages: lines.map(({ entry }) => entry),
    removals: removals.map(({ entry }) => entry),
    token: last > place || !token ? String(last) : token,
  }
}

/** Zero, and so the oldest line held, for a token that this service can't have given. */
function knownPosition(token: string, newest: number): number {
  const position = Number(token)
  return position > 0 && position <= newest ? position : 0
}

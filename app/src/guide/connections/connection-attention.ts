import { type PlatformId, platformNames } from '../../base/core/platforms.ts'
import type { BridgeStatus, ChatReaderHealth, ChatReaderState } from '../../base/core/status.ts'
import { platformsSetUp } from '../../chat/chat-readers/chat-platforms.ts'
import { chatStanding } from '../../chat/chat-readers/chats-being-read.ts'
import { waitsForStream } from '../../chat/chat-readers/resting-readers.ts'
import type { AttentionMatcher, AttentionReport } from '../../evening/live-attention/live-attention.ts'
import { readerRecoveryGuidance } from '../../evening/stream-session/session-recovery.ts'
import type { StreamNote } from '../../evening/stream-session/stream-report.ts'

export interface ConnectionAttentionOptions {
  addLiveAttention(report: AttentionReport): void
  resolveAttentionWhere(matches: AttentionMatcher): void
  /** Notes it in the stream's report. */
  record(note: StreamNote): void
  /** A stream session is on. */
  sessionActive(): boolean
  /** The creator wants it to be on. */
  requested(): boolean
}

interface ReaderSeen {
  state: ChatReaderState
  detail: string
}

const SERVICE = 'connection:qiv-service'
const needy: readonly ChatReaderState[] = ['off', 'reconnecting', 'unavailable']

const keyOf = (platform: PlatformId) => `connection:${platform}`

/**
 * Keeps the creator's inbox in step with the service and with the reader of every platform while a stream runs.
 * Answers `syncConnectionAttention`, which takes every snapshot.
 */
export function createConnectionAttention(options: ConnectionAttentionOptions): (status: BridgeStatus) => void {
  const { addLiveAttention, resolveAttentionWhere, record } = options
  const readers = new Map<PlatformId, ReaderSeen>()
  let service: 'offline' | 'healthy' | undefined
  /** A single chat may be read without the session, and then none has ended. */
  let wasRequested = false

  const resolve = (key: string) => resolveAttentionWhere(({ dedupeKey }) => dedupeKey === key)

  function syncService({ paired, serverOnline }: BridgeStatus): void {
    const next = paired && !serverOnline ? 'offline' : 'healthy'
    if (next === service) return
    if (next === 'offline') {
      const title = 'QIV service connection interrupted'
      addLiveAttention({
        dedupeKey: SERVICE,
        kind: 'connection',
        priority: 'urgent',
        title,
        detail: 'The desktop will reconnect automatically. Chat recovery will resume from its saved checkpoint.',
      })
      record({ type: 'connection', platform: 'qiv', title, detail: 'Automatic reconnection started.' })
    } else {
      resolve(SERVICE)
      if (service) record({ type: 'connection', platform: 'qiv', title: 'QIV service connection recovered' })
    }
    service = next
  }

  function raise(platform: PlatformId, { state, detail }: ReaderSeen): void {
    addLiveAttention({
      dedupeKey: keyOf(platform),
      kind: 'connection',
      priority: state === 'unavailable' ? 'urgent' : 'high',
      title: `${platformNames[platform]} chat needs attention`,
      detail: readerRecoveryGuidance(state, detail),
      platform,
    })
  }

  function noteOf(state: ChatReaderState): string {
    if (!needy.includes(state)) return 'recovered'
    return state === 'off' && wasRequested && !options.requested() ? 'stopped as Dazivo Dirududov ended' : state
  }

  function syncReader(platform: PlatformId, health: ChatReaderHealth | undefined): void {
    const { detail = '' } = health ?? {}
    const state = waitsForStream(health) ? 'waiting' : (health?.state ?? 'unavailable')
    const before = readers.get(platform)
    if (before?.state === state && before.detail === detail) return
    const fails = needy.includes(state)
    if (fails) raise(platform, { state, detail })
    else resolve(keyOf(platform))
    // The report notes when trouble begins and ends, not each new sentence about it.
    if (fails ? before?.state !== state : before && needy.includes(before.state)) {
      record({ type: 'connection', platform, title: `${platformNames[platform]} chat ${noteOf(state)}`, detail })
    }
    readers.set(platform, { state, detail })
  }

  function forget(): void {
    resolveAttentionWhere(({ kind }) => kind === 'connection')
    readers.clear()
    service = undefined
    wasRequested = false
  }

  return (status) => {
    // While the computer itself isn't connected, no platform can be mended, and the whole window says so.
    if (!options.sessionActive() || !status.paired) return forget()
    wasRequested ||= options.requested()
    syncService(status)
    // An outage of the service is one trouble, and not one for each chat.
    const platforms = service === 'offline' ? [] : platformsSetUp(status)
    for (const platform of platforms) {
      const isHiccup = chatStanding(platform, status) === 'reconnecting'
      if (!isHiccup) syncReader(platform, status.readerHealth[platform])
    }
    for (const platform of readers.keys()) {
      if (platforms.includes(platform)) continue
      resolve(keyOf(platform))
      readers.delete(platform)
    }
  }
}

import {
  type BroadcastLivePhase,
  type BroadcastLiveStage,
  broadcastLivePhases,
  broadcastLiveStages,
} from './live-words.ts'

export const MOST_EVENTS = 64
const LATEST_EVENT = 3_600_000

const eventKinds = ['stage', 'progress', 'terminal', 'shutdown'] as const

/** One step of an attempt to go live. */
export interface BroadcastDiagnosticEvent {
  kind: (typeof eventKinds)[number]
  /** Since the attempt began; only its first hour is told. */
  atMs: number
  stage?: BroadcastLiveStage
  phase?: BroadcastLivePhase
}

export interface BroadcastTimelineSnapshot {
  events: BroadcastDiagnosticEvent[]
  firstTerminal: BroadcastDiagnosticEvent | null
  eventsTruncated: boolean
}

const among = (words: readonly unknown[], word: unknown) => word === undefined || words.includes(word)

/** A copy that holds nothing but the event, or null. */
export function safeBroadcastEvent(value: unknown): BroadcastDiagnosticEvent | null {
  try {
    if (typeof value !== 'object' || value === null || Array.isArray(value)) return null
    const { kind, atMs, stage, phase } = value as BroadcastDiagnosticEvent
    if (!eventKinds.includes(kind) || !Number.isSafeInteger(atMs) || atMs < 0 || atMs > LATEST_EVENT) return null
    if (!among(broadcastLiveStages, stage) || !among(broadcastLivePhases, phase)) return null
    return { kind, atMs, ...(stage && { stage }), ...(phase && { phase }) }
  } catch {
    return null
  }
}

/** The same for a whole list, which must be in order. Throws for a bad one. */
export function safeBroadcastEvents(value: unknown): BroadcastDiagnosticEvent[] | null {
  if (value === undefined || value === null) return null
  if (!Array.isArray(value) || value.length > MOST_EVENTS) throw new Error('Invalid event bound.')
  let last = 0
  return value.map((entry) => {
    const event = safeBroadcastEvent(entry)
    if (!event || event.atMs < last) throw new Error('Invalid event sequence.')
    last = event.atMs
    return event
  })
}

/** What happened in one attempt to go live: its last steps, and the first one that ended it. */
export class BroadcastDiagnosticTimeline {
  readonly #events: BroadcastDiagnosticEvent[] = []
  #firstTerminal: BroadcastDiagnosticEvent | null = null
  #truncated = false

  observe(value: unknown): void {
    const event = safeBroadcastEvent(value)
    if (!event || event.atMs < (this.#events.at(-1)?.atMs ?? 0)) return
    if (event.kind === 'terminal') this.#firstTerminal ??= event
    if (this.#events.length === MOST_EVENTS) {
      this.#events.shift()
      this.#truncated = true
    }
    this.#events.push(event)
  }

  get snapshot(): BroadcastTimelineSnapshot {
    return {
      events: this.#events.map((event) => ({ ...event })),
      firstTerminal: this.#firstTerminal && { ...this.#firstTerminal },
      eventsTruncated: this.#truncated,
    }
  }
}

import { plainList, plainRecord } from './plain-record.ts'
import { broadcastAudioCauses } from './sound.ts'
import type {
  PageSoundObservation,
  SoundAssociation,
  SoundMainObservation,
  SoundObservationV1,
  SoundRendererObservation,
  SoundWorkletObservation,
} from './sound-observation.ts'

/**
 * Writes and reads the records of how far the sound of an output got. They come from another process and end up in a
 * report that creators paste into a chat: whoever reads one takes an exact copy, or none.
 */

const LARGEST_COUNT = 4_294_967_295
export const LARGEST_SEQUENCE = LARGEST_COUNT - 1
const DAY = 86_400_000
const LARGEST_GENERATION = 2_147_483_647
const MOST_OUTPUTS = 6
const MOST_EVENTS = 64
const LARGEST_PROJECTION = 4096
const LARGEST_REPORT = 24_576
/** What the surrounding report puts between its parts. */
const SEPARATORS = 64

export function soundCounter(count: number): number {
  return Math.min(count + 1, LARGEST_COUNT)
}

export function soundSequence(sequence: number): number {
  return Math.min(sequence, LARGEST_SEQUENCE)
}

/** Milliseconds since that reading of `performance.now()`. */
export function soundElapsed(epoch: number): number {
  return Math.min(Math.round(performance.now() - epoch), DAY)
}

/** A number stands at its bound and may be wrong. */
export function isClippedCount(count: number): boolean {
  return count >= LARGEST_COUNT
}

export function isClippedTime(time: number | null): boolean {
  return time !== null && time >= DAY
}

type Check = (value: unknown) => boolean
const whole =
  (least: number, most: number): Check =>
  (value) =>
    Number.isInteger(value) && (value as number) >= least && (value as number) <= most
const orNull =
  (check: Check): Check =>
  (value) =>
    value === null || check(value)
const oneOf =
  (...words: readonly unknown[]): Check =>
  (value) =>
    words.includes(value)

const time = orNull((value) => Number.isFinite(value) && (value as number) >= 0 && (value as number) <= DAY)
const count = whole(0, LARGEST_COUNT)
const sequence = orNull(whole(0, LARGEST_SEQUENCE))
const frame = orNull(whole(0, Number.MAX_SAFE_INTEGER))
const few = orNull(whole(0, 4))
const generation = whole(1, LARGEST_GENERATION)
const output = whole(1, MOST_OUTPUTS)
const anything: Check = () => true

/** Reads records of exactly these fields, each of which passes its check, as frozen copies. */
function reader<Fields extends object>(checks: { readonly [Name in keyof Fields]: Check }) {
  const names = Object.keys(checks) as (keyof Fields & string)[]
  return (value: unknown): Readonly<Fields> | null => {
    const found = plainRecord(value, names) as Fields | undefined
    if (!found || !names.every((name) => checks[name](found[name]))) return null
    return Object.freeze(Object.fromEntries(names.map((name) => [name, found[name]])) as Fields)
  }
}

const callState = oneOf('idle', 'pending', 'resolved', 'rejected')

const soundMainObservation = reader<SoundMainObservation>({
  atMs: time,
  startState: callState,
  readState: callState,
  startIssuedMs: time,
  startSettledMs: time,
  readIssuedMs: time,
  readSettledMs: time,
  readsIssued: count,
  readsSettled: count,
  readLastSeq: sequence,
})

const soundRendererObservation = reader<SoundRendererObservation>({
  atMs: time,
  received: count,
  receivedSeq: sequence,
  pulled: count,
  pulledSeq: sequence,
  creditPosted: count,
  creditPostedSeq: sequence,
  queueDepth: few,
  queuePeak: few,
  startState: oneOf('idle', 'audio-start', 'media-activate', 'armed', 'ended'),
  lastReceiveMs: time,
  lastPullMs: time,
  lastPostMs: time,
})

export const soundWorkletObservation = reader<SoundWorkletObservation>({
  atFrame: frame,
  sampleRate: oneOf(null, 48_000),
  produced: count,
  producedSeq: sequence,
  creditDelivered: count,
  creditDeliveredSeq: sequence,
  credits: few,
  failedFrame: frame,
})

const readRoot = reader<SoundObservationV1>({
  version: oneOf(1),
  source: oneOf(null, 1),
  generation: orNull(generation),
  state: oneOf('not-started', 'running', 'ended', 'closed'),
  audioCause: oneOf(null, ...broadcastAudioCauses),
  freeze: oneOf('none', 'audio-end', 'normal-end', 'abort', 'renderer-gone', 'intentional-close'),
  main: anything,
  renderer: anything,
  worklet: anything,
  rendererBasis: oneOf('none', 'read-response', 'end-response'),
  workletBasis: oneOf('none', 'pcm-message', 'failed-message'),
  clipped: oneOf(true, false),
})

/** Its parts are checked with the record that they become part of. */
export const pageSoundObservation = reader<PageSoundObservation>({
  renderer: anything,
  worklet: anything,
  workletBasis: oneOf('none', 'pcm-message', 'failed-message'),
  clipped: oneOf(true, false),
})

/** A part that isn't right is left out, and what it was based on with it. */
export function soundObservation(value: unknown): SoundObservationV1 | null {
  const root = readRoot(value)
  const main = soundMainObservation(root?.main)
  if (!root || !main) return null
  const renderer = soundRendererObservation(root.renderer)
  const worklet = soundWorkletObservation(root.worklet)
  return Object.freeze({
    ...root,
    main,
    renderer,
    worklet,
    rendererBasis: renderer ? root.rendererBasis : 'none',
    workletBasis: worklet ? root.workletBasis : 'none',
  })
}

export function emptySoundMain(): SoundMainObservation {
  return {
    atMs: null,
    startState: 'idle',
    readState: 'idle',
    startIssuedMs: null,
    startSettledMs: null,
    readIssuedMs: null,
    readSettledMs: null,
    readsIssued: 0,
    readsSettled: 0,
    readLastSeq: null,
  }
}

/** What a source tells of its sound now; a source may be anything, and may throw. */
export function readSoundSource(source: unknown): SoundObservationV1 | null {
  try {
    return soundObservation((source as { soundObservation?: unknown } | undefined)?.soundObservation)
  } catch {
    return null
  }
}

const readRoute = reader<{ output: number; attempt: number }>({ output, attempt: generation })
const readAssociation = reader<SoundAssociation>({ output, source: oneOf(1), generation, attempt: generation })
const readContext = reader<SoundProjectionContext>({
  source: oneOf(1),
  generation,
  routes: anything,
  reportBytes: whole(0, LARGEST_REPORT),
  eventCount: whole(0, MOST_EVENTS),
})

export interface SoundProjectionContext {
  readonly source: 1
  readonly generation: number
  /** Every output that runs, with its present attempt. */
  readonly routes: readonly { readonly output: number; readonly attempt: number }[]
  /** How long the report is without this. */
  readonly reportBytes: number
  readonly eventCount: number
}

export interface SoundProjection {
  readonly soundObservation: SoundObservationV1
  readonly soundAssociations: readonly SoundAssociation[]
}

/** All entries, each for an output of its own, or nothing. */
function readOutputs<Entry extends { output: number }>(
  value: unknown,
  read: (entry: unknown) => Entry | null,
): Entry[] | undefined {
  const entries = plainList(value, MOST_OUTPUTS)?.map(read)
  if (!entries?.every((entry) => entry !== null)) return undefined
  return new Set(entries.map((entry) => entry.output)).size === entries.length ? entries : undefined
}

/** A record with the outputs that it feeds, as a report may carry them; nothing when they don't belong together. */
export function projectSoundObservation(
  value: unknown,
  associations: unknown,
  context: unknown,
): SoundProjection | null {
  const known = readContext(context)
  const observation = soundObservation(value)
  const routes = readOutputs(known?.routes, readRoute)
  const fed = readOutputs(associations, readAssociation)
  if (!known || !routes || !fed || observation?.source !== 1 || observation.generation !== known.generation) return null
  const belongs = (entry: SoundAssociation) =>
    entry.generation === known.generation &&
    routes.some((route) => route.output === entry.output && route.attempt === entry.attempt)
  if (!fed.every(belongs)) return null
  const projection = { soundObservation: observation, soundAssociations: fed }
  const size = new TextEncoder().encode(JSON.stringify(projection)).length
  return size <= LARGEST_PROJECTION && known.reportBytes + size + SEPARATORS <= LARGEST_REPORT ? projection : null
}

/** Numbers the outputs that one creator opens, so that a record can be told from that of an earlier one. */
export class SoundSourceBindings {
  readonly #generations = new WeakMap<object, number>()
  #last: number

  constructor(last = 0) {
    this.#last = last
  }

  /** Nothing once the numbers have run out. */
  bind(source: object): number | undefined {
    const known = this.#generations.get(source)
    if (known !== undefined || this.#last >= LARGEST_GENERATION) return known
    this.#last += 1
    this.#generations.set(source, this.#last)
    return this.#last
  }

  owns(source: object, generationOfSource: number): boolean {
    return this.#generations.get(source) === generationOfSource
  }
}

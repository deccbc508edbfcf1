/*
 * Measures one incoming RTMP stream and keeps the packets needed to show a still and a little
 * sound. Messages enter through take, which sorts them by type; begin and end mark the connection,
 * and their order decides whether losses carry over or start again. Rates come from a sliding
 * window of arrival times by the local clock, while missing pictures are counted from the
 * timestamps in the messages. The state and sample getters can be read at any time, also before
 * the first begin.
 */
import { MessageType, type RtmpMessage } from './rtmp-chunks.ts'
import { factOf } from './rtmp-commands.ts'
import type { ArrivedStreamState } from './seen-stream.ts'

const LOOK_BACK_MS = 2000
/** No camera has more than a hundred pictures a second; a shorter step is a rounding of times. */
const SHORTEST_STEP_MS = 10
const KEYFRAME = 1
/** What a packet holds, by its second byte: how to read the others, or a piece of the stream. */
const SETUP = 0
const CONTENT = 1

interface Arrival {
  at: number
  bytes: number
  picture: boolean
}

/** Counts one output's stream, and keeps as much of it as shows one picture and one second of its sound. */
export class ArrivedStream {
  readonly key: string
  readonly #now: () => number
  #state: ArrivedStreamState['state'] = 'never'
  #size = { width: 0, height: 0 }
  #lost = 0
  #returns = 0
  /**
   * Shortest step between pictures so far, taken as the camera's pace. Infinity until one is
   * known, so that a break before then divides to 0 lost pictures.
   */
  #step = Number.POSITIVE_INFINITY
  #lastPicture: number | undefined
  #leftAt = 0
  #recent: Arrival[] = []
  #videoSetup: RtmpMessage | undefined
  #audioSetup: RtmpMessage | undefined
  #keyframe: RtmpMessage | undefined
  #sound: RtmpMessage[] = []

  constructor(key: string, now = () => performance.now()) {
    this.key = key
    this.#now = now
  }

  get live(): boolean {
    return this.#state === 'live'
  }

  get state(): ArrivedStreamState {
    // Old arrivals are dropped on reading too, so the rates fall to 0 when a stream goes silent.
    this.#forget()
    const seconds = LOOK_BACK_MS / 1000
    const bytes = this.#recent.reduce((sum, arrival) => sum + arrival.bytes, 0)
    return {
      key: this.key,
      state: this.#state,
      ...this.#size,
      picturesPerSecond: Math.round(this.#recent.filter(({ picture }) => picture).length / seconds),
      kbps: Math.round((bytes * 8) / 1000 / seconds),
      lostPictures: this.#lost,
      returns: this.#returns,
    }
  }

  /** Everything that a player needs for a look at it; nothing before the first whole picture. */
  get sample(): readonly RtmpMessage[] | undefined {
    if (!this.#videoSetup || !this.#keyframe) return undefined
    const sound = this.#audioSetup ? [this.#audioSetup, ...this.#sound] : []
    return [this.#videoSetup, this.#keyframe, ...sound]
  }

  begin(): void {
    // Only a connection that broke counts as returning. After a goodbye, or at the first start,
    // both counters begin at 0.
    const returns = this.#state === 'broken'
    this.#returns = returns ? this.#returns + 1 : 0
    // The time away is turned into pictures at the known pace: 3300 ms at 33 ms a step are 100.
    this.#lost = returns ? this.#lost + Math.round((this.#now() - this.#leftAt) / this.#step) : 0
    this.#state = 'live'
    // Timestamps may start anew with the connection, so neither pictures nor sound are compared
    // across it. The time away has already been counted above.
    this.#lastPicture = undefined
    this.#sound = []
  }

  end(goodbye: boolean): void {
    this.#state = goodbye ? 'ended' : 'broken'
    this.#leftAt = this.#now()
  }

  take(message: RtmpMessage): void {
    const { type, payload } = message
    if (type === MessageType.data) this.#readFacts(payload)
    if (type === MessageType.video) this.#takePicture(message)
    if (type === MessageType.audio) this.#takeSound(message)
  }

  #readFacts(facts: Buffer): void {
    this.#size = { width: factOf(facts, 'width') ?? 0, height: factOf(facts, 'height') ?? 0 }
  }

  #takePicture(message: RtmpMessage): void {
    const { payload, timestamp } = message
    if (payload[1] === SETUP) this.#videoSetup = message
    if (payload[1] !== CONTENT) return
    // The upper four bits of the first byte tell the kind of picture: 0x17 gives 1, a keyframe.
    if (payload[0]! >> 4 === KEYFRAME) this.#keyframe = message
    this.#arrived(payload, true)
    const step = this.#lastPicture === undefined ? 0 : timestamp - this.#lastPicture
    // Remembered before the early return, so the next step is measured from this picture even when
    // this step was too short to count.
    this.#lastPicture = timestamp
    if (step < SHORTEST_STEP_MS) return
    // The minimum is taken first, so step / #step is at least 1 and the loss cannot go below 0.
    // Steps of 33 and then 100 ms give 3 - 1 = 2 lost pictures.
    this.#step = Math.min(this.#step, step)
    this.#lost += Math.round(step / this.#step) - 1
  }

  #takeSound(message: RtmpMessage): void {
    const { payload, timestamp } = message
    if (payload[1] === SETUP) this.#audioSetup = message
    if (payload[1] !== CONTENT) return
    this.#arrived(payload, false)
    this.#sound.push(message)
    // The message just added has a distance of 0 to itself, so the loop stops at the latest there
    // and the list is not emptied.
    while (timestamp - this.#sound[0]!.timestamp > 1000) this.#sound.shift()
  }

  #arrived({ length: bytes }: Buffer, picture: boolean): void {
    this.#recent.push({ at: this.#now(), bytes, picture })
    this.#forget()
  }

  #forget(): void {
    const from = this.#now() - LOOK_BACK_MS
    // Arrivals are in order of time, so the first one inside the window ends the search.
    while (this.#recent[0] && this.#recent[0].at < from) this.#recent.shift()
  }
}

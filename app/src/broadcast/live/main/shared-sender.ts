/*
 * Takes the encoded packets of one canvas from a queue and writes them to a copy program that
 * passes them on to one platform. The queue uses this class as its sink and calls write, recover
 * and close, while progress, faults and exits come back from CopyProcess. Progress makes the
 * output live, but only after start and mediaReady. Once it has been live, a lost connection goes
 * through waiting and connecting to a new program for as long as the budget grants a delay;
 * otherwise #finish records the end and tells the queue.
 */
import type { ProgramExit } from '../../../base/core/main/index.ts'
import { broadcastBandwidthTest } from '../../destinations/destination.ts'
import { broadcastIngestPlan } from '../../destinations/ingest-plan.ts'
import { AttemptRecord, type BroadcastLauncher } from '../../encoding/main/index.ts'
import type { BroadcastVideoProfile } from '../../shared/canvas.ts'
import { readBroadcastDelivery } from '../../shared/delivery-observation.ts'
import type { EncodedPacketInfo } from '../../shared/encoded-packet.ts'
import type {
  BroadcastDeliveryObserver,
  BroadcastDestination,
  BroadcastIngestConnection,
  BroadcastIngestOpener,
} from '../../shared/ingest.ts'
import type { BroadcastLiveDiagnostic, BroadcastReconnectSnapshot, BroadcastRunState } from '../../shared/live-state.ts'
import type { BroadcastLiveFailure, BroadcastLivePhase } from '../../shared/live-words.ts'
import { type BroadcastStopReason, isFailedStop } from '../../shared/stop-reason.ts'
import { BroadcastReconnectBudget, type BroadcastReconnectPolicy } from '../reconnect.ts'
import { CopyProcess } from './copy-process.ts'
import { BroadcastDestinationSender, type BroadcastSink, type PrototypeCloseResult } from './destination-sender.ts'
import { passesBeforeKeyframe, StartPackets } from './start-packets.ts'

export interface BroadcastSharedSenderOptions {
  readonly ffmpeg: string
  readonly programs: BroadcastLauncher
  readonly profile: BroadcastVideoProfile
  /** Throws once the stream belongs to another creator or session. */
  check(): void
  onState(): void
  /** Once, when it is live for the first time. */
  onLive(): void
  readonly openIngest: BroadcastIngestOpener
  /** False: a lost connection is the end. */
  readonly reconnect?: BroadcastReconnectPolicy | false
}

const CONFIRMATION_MS = 25_000
/** A live platform that takes nothing for so long is lost. Shorter than the queue's own patience. */
const STALL_MS = 1500
const MIB = 1024 * 1024
/** An output is served by one sender, which is never started again. */
const ATTEMPT = 1

/** Two seconds of the stream, so that a stalled platform is noticed before its queue is full. */
function queueLimit({ videoKbps, audioKbps }: BroadcastVideoProfile): number {
  // 6000 and 160 kbps make 1,540,000 bytes, which is raised to 2 MiB; 20,000 and 160 kbps make
  // 5,040,000, which stands. Nothing goes above 16 MiB.
  return Math.min(16 * MIB, Math.max(2 * MIB, ((videoKbps + audioKbps) * 1000 * 2) / 8))
}

interface Connection {
  readonly copy: CopyProcess
  readonly first: boolean
  /** A new connection begins with a whole picture. */
  needsKeyframe: boolean
}

/**
 * While #reconnect is undefined, no connection is being made anew. 'waiting' lasts until the retry
 * timer fires, 'connecting' until the new program has shown that its platform takes the stream.
 */
type Reconnect = { readonly state: 'waiting'; readonly retryAt: number } | { readonly state: 'connecting' }

/**
 * Sends the stream of one canvas to one platform. Once it has been live, a lost connection is made anew, and the encoder and
 * the other outputs never notice.
 */
export class BroadcastSharedSender implements BroadcastSink {
  readonly id: string
  readonly queue: BroadcastDestinationSender
  readonly #options: BroadcastSharedSenderOptions
  readonly #record = new AttemptRecord('media')
  readonly #start = new StartPackets()
  /** While its platform hasn't answered, a program may be given so much. */
  readonly #most: number
  /**
   * Undefined when reconnecting is switched off, which makes #canReconnect false throughout.
   */
  readonly #budget: BroadcastReconnectBudget | undefined
  /**
   * The answer to the queue's close. It is resolved when the program has exited, or at once when
   * there is none.
   */
  readonly #closed = Promise.withResolvers<PrototypeCloseResult>()
  #observer: BroadcastDeliveryObserver | undefined
  #destination: BroadcastDestination | undefined
  #bandwidthTest = false
  #opening: Promise<void> | undefined
  #connection: Connection | undefined
  /**
   * Stays after #connection is cleared at the exit, so that the causes an ended program reported
   * can still be read.
   */
  #last: CopyProcess | undefined
  /** One of its connections failed. A platform that hangs up and then never answers says nothing more. */
  #disconnected = false
  /**
   * Totals of the connections that have ended. The bytes stay null until some program has reported
   * any.
   */
  #carried = { frames: 0, bytes: null as number | null }
  #reconnect: Reconnect | undefined
  #exhausted = false
  #closing = false
  #encoderLive = false
  #encoderFields: Partial<BroadcastLiveDiagnostic> = {}
  #liveStartedAt: number | null = null
  #exitCode: number | undefined
  #told = ''
  #confirmation: ReturnType<typeof setTimeout> | undefined
  #retry: ReturnType<typeof setTimeout> | undefined
  /**
   * Serves two waits, one after the other: for the platform to take a new connection, and for a
   * killed program to exit.
   */
  #patience: ReturnType<typeof setTimeout> | undefined

  constructor(id: string, groupKey: string, options: BroadcastSharedSenderOptions) {
    this.id = id
    this.#options = options
    if (options.reconnect !== false) this.#budget = new BroadcastReconnectBudget(options.reconnect)
    this.#most = 2 * queueLimit(options.profile)
    // The close timeout gives a program 7 seconds to end. The write timeout is longer than
    // STALL_MS, so a live output that may reconnect is given up before the queue's write limit is
    // reached.
    const limits = { maxBytes: queueLimit(options.profile), maxAgeMs: 2000, writeTimeoutMs: 2000, closeTimeoutMs: 7000 }
    this.queue = new BroadcastDestinationSender(id, groupKey, this, limits, { onState: () => this.#changed() })
  }

  get bandwidthTest(): boolean {
    return this.#bandwidthTest
  }

  /** Resolves once its program waits for the stream, or never will. */
  get opened(): Promise<void> | undefined {
    return this.#opening
  }

  /** Its program may still run. */
  get needsClose(): boolean {
    return this.queue.needsClose
  }

  get reconnect(): BroadcastReconnectSnapshot | null {
    const pending = this.#reconnect
    if (!pending || !this.#budget) return null
    const { attempt, maxAttempts } = this.#budget
    // The timer may fire a little late, so the rest is held at 0 and doesn't turn negative. While
    // connecting there is nothing to count down.
    const retryInMs = pending.state === 'waiting' ? Math.max(0, Math.round(pending.retryAt - performance.now())) : null
    return { state: pending.state, attempt, maxAttempts, retryInMs }
  }

  get state(): BroadcastRunState & { reconnect: BroadcastReconnectSnapshot | null } {
    const phase = this.#phase
    const live = phase === 'live'
    return {
      phase,
      live,
      liveStartedAt: live ? this.#liveStartedAt : null,
      maximumSeconds: null,
      attempt: ATTEMPT,
      reconnect: this.reconnect,
      diagnostic: this.#diagnostic,
    }
  }

  start(destination: BroadcastDestination, observer?: BroadcastDeliveryObserver | null): void {
    // A stop before the start also uses the sender up, so a late start can't launch a program
    // nobody will end.
    if (this.#opening || this.#record.stopReason) throw new Error('A sender cannot be reused.')
    this.#observer = observer ?? undefined
    this.#tell((delivery) => delivery.begin(ATTEMPT))
    try {
      this.#options.check()
      broadcastIngestPlan(destination)
      this.#bandwidthTest = broadcastBandwidthTest(destination)
      this.#destination = destination
      this.#opening = this.#connect(true)
      // Runs from the start until the output is live, so it covers the opening of the relay, the
      // launch and the platform's answer alike.
      this.#confirmation = setTimeout(() => this.fail('confirmation-timeout'), CONFIRMATION_MS)
    } catch {
      // A refused access check or destination doesn't throw to the caller; the output simply ends
      // as a failed launch.
      this.#neverLaunched()
    }
  }

  /** The canvas's encoder is live, so from now on this output can be. */
  mediaReady(): void {
    // Only sets the flag. The next progress report is what can make the output live.
    this.#encoderLive = true
  }

  /** The encoder failed: its own report explains this output's end. */
  failFromEncoder(diagnostic: BroadcastLiveDiagnostic): void {
    // A failure that this output already has came first and keeps its own explanation.
    if (this.#record.failure || this.queue.state.failure) return
    const { stage, audioFailure, encoderCause, encoderStage, encoderError, transportCause, overload } = diagnostic
    const { producerFrames, repeatedFrames, maxLatenessMs } = diagnostic
    const fields = { audioFailure, encoderCause, encoderStage, encoderError, transportCause }
    const counts = { producerFrames, repeatedFrames, maxLatenessMs, overload: overload && { ...overload } }
    // #causes lays these fields over the program's own causes, where an undefined value would wipe
    // out a known one.
    const known = Object.entries({ ...fields, ...counts }).filter(([, value]) => value !== undefined)
    this.#encoderFields = { stage, ...Object.fromEntries(known) }
    this.fail(diagnostic.failure ?? 'encoder-exit')
  }

  fail(failure: BroadcastLiveFailure): void {
    // The failure is recorded before the queue stops, which makes #canReconnect false. Otherwise
    // the program's exit would be taken for a lost connection and tried again.
    this.#record.fail(failure)
    this.#record.phase('failed')
    this.#cancelReconnect()
    void this.queue.stop('failure')
  }

  /** Resolves once its program has surely ended. */
  async stop(reason: BroadcastStopReason): Promise<void> {
    // Has to look at the stop reason before the next line sets it, so that only the first stop
    // decides the phase.
    if (!this.#record.stopReason) this.#record.phase(isFailedStop(reason) ? 'failed' : 'idle')
    this.#record.stop(reason)
    // Some reasons are failures too: 'scene-change-failed' ends as failed, 'user-stop' as idle.
    if (isFailedStop(reason)) this.#record.fail(reason)
    this.#cancelReconnect()
    await this.queue.stop(reason)
    // The queue's stop can return with the exit still unconfirmed, and the caller must not take
    // that for an end.
    if (this.needsClose) throw new Error('Sender shutdown is unconfirmed. Keep Tavrin open.')
  }

  /** The queue's next packet. What comes while the connection is being made anew is missed. */
  async write(bytes: Uint8Array, signal: AbortSignal, info: EncodedPacketInfo): Promise<void> {
    // Comes before every early return, so that a start packet arriving between two connections is
    // still there for the next program.
    this.#start.keep(info.kind, bytes)
    if (signal.aborted) throw new Error('Sender stopped.')
    // Only the first connection is waited for. During a reconnect the packet is dropped below
    // instead, or the queue would fill up.
    if (!this.#connection && !this.#reconnect) await this.#opening
    const connection = this.#connection
    // A lost copy is one that was given up but hasn't exited. Returning normally counts as
    // delivered and keeps the queue running; throwing makes it fail.
    if (!connection || connection.copy.lost) {
      if (this.#reconnect || (connection && this.#canReconnect)) return
      throw new Error('Sender stopped.')
    }
    // A platform that answers late gets the newest pictures, not all that were made meanwhile.
    if (this.#arriving && connection.copy.waitingBytes >= this.#most) connection.needsKeyframe = true
    if (connection.needsKeyframe) {
      // A whole picture is held back as well while the backlog is too large, since the pictures
      // after it would be late from the start. Other kinds that may pass go through without ending
      // the wait.
      if (!passesBeforeKeyframe(info) || (info.kind === 'video' && !this.#hasCaughtUp(connection))) return
      if (info.kind === 'video') connection.needsKeyframe = false
    }
    await this.#deliver(connection, bytes)
  }

  /** An uplink that stays too slow is a lost connection like any other. */
  recover(): boolean {
    // Answering true tells the queue that the sender deals with it. If a reconnect is already
    // under way, nothing more is given up.
    if (!this.#canReconnect) return false
    if (this.#connection && !this.#reconnect) this.#giveUp(this.#connection)
    return true
  }

  close(): Promise<PrototypeCloseResult> {
    // Set first, because the exit that follows must lead to #finish and not to a retry.
    this.#closing = true
    clearTimeout(this.#confirmation)
    this.#cancelReconnect()
    // A running program is asked to end, and the promise resolves later through #finish. Without
    // one the answer is immediate.
    if (this.#connection) this.#connection.copy.end()
    else this.#closed.resolve({ confirmed: true, exitCode: this.#exitCode ?? 0 })
    return this.#closed.promise
  }

  /** Its platform hasn't taken the stream yet, for the first time or again. */
  get #arriving(): boolean {
    return this.#liveStartedAt === null || this.#reconnect !== undefined
  }

  #hasCaughtUp({ copy }: Connection): boolean {
    // With 4 MiB as the most, a backlog below 512 KiB counts as caught up.
    return copy.waitingBytes < this.#most / 8
  }

  get #canReconnect(): boolean {
    const wanted = !this.#closing && !this.#record.stopReason && !this.#record.failure
    // An output that was never live isn't tried again, and neither is one that is closing, was
    // stopped or has failed.
    return Boolean(this.#budget) && this.#liveStartedAt !== null && wanted && this.queue.state.phase === 'running'
  }

  get #phase(): BroadcastLivePhase {
    const { phase, failure } = this.queue.state
    // These two phases of the queue come before any failure, because a program may still be
    // running and that matters more to whoever waits.
    if (phase === 'unconfirmed' || phase === 'stopping') return phase
    const failed = this.#record.failure !== null
    if (phase !== 'running') return failed || failure ? 'failed' : 'idle'
    if (failed) return 'failed'
    // A reconnect shows as 'starting', although #liveStartedAt keeps the time of the first
    // success.
    return this.#liveStartedAt !== null && !this.#reconnect ? 'live' : 'starting'
  }

  get #diagnostic(): BroadcastLiveDiagnostic {
    const record = this.#record.snapshot
    // The queue may have failed before the record has taken note of it, and a reader should see
    // the failure at once.
    const queueFailed = this.queue.state.failure !== null
    const stopReason = record.stopReason ?? (queueFailed ? 'failure' : undefined)
    const delivery = readBroadcastDelivery({ delivery: this.#tell((observer) => observer.snapshot(ATTEMPT)) })
    return {
      ...record,
      failure: record.failure ?? (queueFailed ? 'video-delivery' : null),
      ...(stopReason && { stopReason }),
      bandwidthTest: this.#bandwidthTest,
      videoFrames: this.#frames,
      muxBytes: this.#bytes,
      ...(this.#exitCode !== undefined && { exitCode: this.#exitCode }),
      ...this.#causes,
      ...(this.#budget?.total && { reconnectAttempts: this.#budget.total, reconnects: this.#budget.succeeded }),
      ...(this.#exhausted && { reconnectExhausted: true as const }),
      ...(delivery && { delivery }),
    }
  }

  get #causes(): Partial<BroadcastLiveDiagnostic> {
    const own = this.#last?.causes
    // An encoder that failed has its own reason, whatever became of connections before.
    if (this.#encoderFields.stage) return { ...own, ...this.#encoderFields }
    // A cause that the last program reported itself comes later in the spread and replaces the
    // general 'network'.
    return { ...(this.#disconnected && { encoderCause: 'network' }), ...own }
  }

  get #frames(): number {
    // After a connection that ended with 900 frames, a new one at 31 gives 931, so the total
    // doesn't fall back on a reconnect.
    return this.#carried.frames + (this.#connection?.copy.frames ?? 0)
  }

  get #bytes(): number | null {
    const now = this.#connection?.copy.bytes ?? null
    return now === null ? this.#carried.bytes : now + (this.#carried.bytes ?? 0)
  }

  async #connect(first: boolean): Promise<void> {
    let relay: BroadcastIngestConnection | undefined
    try {
      relay = await this.#options.openIngest(this.#destination!, {
        elapsedMs: () => this.#record.elapsedMs,
        onTransport: () => {
          this.#disconnected = true
          this.#tellTransport()
        },
      })
      // Much may have happened while the relay was opening. If the output has ended, no program
      // takes the relay over, so it is closed here.
      if (this.#closing || this.#record.stopReason || this.queue.state.phase !== 'running') return relay.close()
      const { target } = relay
      if (first) this.#tell((delivery) => delivery.compareSpawnTarget(ATTEMPT, target))
      this.#launch(relay, first)
    } catch {
      relay?.close()
      // With no connection in place, close has already answered the queue, so there is nothing
      // left to finish.
      if (this.#closing) return
      if (first) this.#neverLaunched()
      else this.#dropped()
    }
  }

  #launch(relay: BroadcastIngestConnection, first: boolean): void {
    const { programs, ffmpeg } = this.#options
    // The callbacks refer to the connection declared after this call, so CopyProcess must not
    // invoke them from its constructor.
    const copy: CopyProcess = new CopyProcess({
      programs,
      ffmpeg,
      relay,
      elapsedMs: () => this.#record.elapsedMs,
      progress: () => this.#progressed(connection),
      words: () => this.#tellTransport(),
      broken: (failure) => this.#broken(connection, failure),
      exited: (exit) => this.#exited(connection, exit),
    })
    // The first program gets the stream from its beginning; a later one joins in the middle and
    // can't decode anything before a whole picture.
    const connection: Connection = { copy, first, needsKeyframe: !first }
    this.#connection = connection
    this.#last = copy
    if (first && copy.started) this.#tell((delivery) => delivery.spawned(ATTEMPT))
    if (first) return
    // Written in the same turn in which the connection is set, so no packet from the queue can get
    // ahead of them. A failing write shows up through the broken callback.
    for (const packet of this.#start.all) copy.write(packet).catch(() => {})
    this.#patience = setTimeout(() => {
      // By the time this fires, the platform may have answered or the connection may have been
      // replaced, and then it does nothing.
      if (this.#connection === connection && this.#reconnect) this.#giveUp(connection)
    }, this.#budget!.policy.attemptTimeoutMs)
  }

  async #deliver(connection: Connection, bytes: Uint8Array): Promise<void> {
    const { copy } = connection
    const written = copy.write(bytes)
    // Until the platform answers, writes aren't awaited. The queue moves on without running into
    // its write timeout, and the backlog shows in waitingBytes.
    if (this.#arriving) {
      // The pipe's own fault tells when this fails.
      written.catch(() => {})
      return
    }
    let timer: ReturnType<typeof setTimeout> | undefined
    // If no reconnect is possible, this promise stays pending and the queue's own write timeout is
    // the limit.
    const stalled = new Promise<never>((_, reject) => {
      if (this.#canReconnect) timer = setTimeout(() => reject(new Error('Sender write failed.')), STALL_MS)
    })
    try {
      await Promise.race([written, stalled])
    } catch {
      // The write may still reject after the race is over, and nobody else would handle that.
      written.catch(() => {})
      // Throwing makes the queue fail. After giving the connection up, the normal return lets the
      // queue continue with the next packet.
      if (!this.#canReconnect) throw new Error('Sender write failed.')
      this.#giveUp(connection)
    } finally {
      clearTimeout(timer)
    }
  }

  #progressed(connection: Connection): void {
    const { copy, first, needsKeyframe } = connection
    if (first) this.#tell((delivery) => delivery.progress(ATTEMPT))
    this.#record.progressed(this.#frames, this.#bytes ?? undefined)
    // A late report from a connection that is no longer current is still noted, but can't make the
    // output live.
    const current = this.#connection === connection && this.queue.state.phase === 'running'
    // At 30 fps it takes 31 frames of this very connection; those of earlier ones don't count.
    const takes = copy.frames > this.#options.profile.fps && (copy.bytes ?? 0) > 0
    // Frames alone aren't enough on a new connection: it must have begun with a whole picture, and
    // most of its backlog must be gone.
    const delivers = takes && !needsKeyframe && this.#hasCaughtUp(connection)
    if (this.#encoderLive && current && delivers) {
      if (this.#liveStartedAt === null) this.#confirm(() => this.#goLive())
      else if (this.#reconnect?.state === 'connecting') this.#confirm(() => this.#backAgain())
    }
    this.#changed()
  }

  #confirm(then: () => void): void {
    try {
      // The stream may have changed hands since the start, so the right to be live is checked at
      // the moment it would begin.
      this.#options.check()
      then()
    } catch {
      this.fail('access-check-failed')
    }
  }

  #goLive(): void {
    // Set before onLive is called, so that a listener reading the state finds it live.
    this.#liveStartedAt = Date.now()
    clearTimeout(this.#confirmation)
    this.#record.enter('live')
    this.#budget?.live()
    this.#options.onLive()
  }

  #backAgain(): void {
    // Clearing #reconnect turns the phase back to 'live', and also ends the wait for the platform.
    // onLive isn't called again.
    this.#cancelReconnect()
    this.#budget?.live()
  }

  #broken(connection: Connection, failure: BroadcastLiveFailure): void {
    // A fault of a replaced or given-up connection is old news, and acting on it would hit the
    // current one.
    if (this.#connection !== connection || connection.copy.lost) return
    if (this.#canReconnect) this.#giveUp(connection)
    else if (!this.#closing) this.fail(failure)
  }

  /**
   * Only kills the program. Its exit then goes through #exited to #dropped, which plans the next
   * attempt, so two programs of one output don't overlap.
   */
  #giveUp(connection: Connection): void {
    if (connection.copy.lost) return
    connection.copy.giveUp()
    // A killed program that stays is no connection that could be replaced.
    clearTimeout(this.#patience)
    // If the killed program hasn't exited after 7 seconds, the output fails and the queue's stop
    // takes over.
    this.#patience = setTimeout(() => this.fail('encoder-exit'), 7000)
  }

  #exited(connection: Connection, { code, fault }: ProgramExit): void {
    const { copy, first } = connection
    if (first) {
      this.#tell((delivery) => delivery.transport(ATTEMPT, copy.transport))
      this.#tell((delivery) => delivery.closed(ATTEMPT))
    }
    // Must come before #connection is cleared, because #frames and #bytes add the current
    // connection's counts to the carried ones.
    this.#carried = { frames: this.#frames, bytes: this.#bytes }
    if (this.#connection === connection) this.#connection = undefined
    clearTimeout(this.#patience)
    if (code !== undefined) this.#exitCode = code
    // A program that couldn't be started is a failed launch only where no retry is possible;
    // during a reconnect it is one more lost attempt.
    if (fault && !this.#canReconnect) this.#record.fail('launch')
    if (this.#canReconnect) this.#dropped()
    else this.#finish(code)
  }

  #dropped(): void {
    const delay = this.#canReconnect ? this.#budget!.dropped() : undefined
    // The budget answers with a delay in milliseconds, or with null once its attempts are used up.
    // Undefined means that a retry wasn't allowed in the first place.
    if (typeof delay !== 'number') {
      if (delay === null) this.#exhausted = true
      this.#cancelReconnect()
      // While a program is still there, its own exit calls #finish.
      if (!this.#connection) this.#finish(this.#exitCode)
      return
    }
    this.#reconnect = { state: 'waiting', retryAt: performance.now() + delay }
    this.#retry = setTimeout(() => {
      // The output may have been stopped or have failed during the delay.
      if (!this.#reconnect || !this.#canReconnect) return
      this.#reconnect = { state: 'connecting' }
      this.#changed()
      void this.#connect(false)
    }, delay)
    this.#changed()
  }

  #cancelReconnect(): void {
    clearTimeout(this.#retry)
    clearTimeout(this.#patience)
    this.#reconnect = undefined
  }

  #neverLaunched(): void {
    // Recorded before #finish, whose 'encoder-exit' doesn't replace a failure that is already
    // there.
    this.#record.fail('launch')
    this.#finish(undefined)
  }

  /** The program is gone for good. */
  #finish(exitCode: number | undefined): void {
    clearTimeout(this.#confirmation)
    this.#cancelReconnect()
    if (!this.#record.stopReason) {
      // Without a stop request, an exit with code 0 after the source ended is a regular end. Any
      // other exit is a failure, even one with code 0.
      if (this.queue.state.stopReason === 'source-end' && exitCode === 0) this.#record.stop('duration-limit')
      else this.#record.fail('encoder-exit')
    }
    if (this.#record.failure) this.#record.phase('failed')
    // An exit whose code isn't known is passed on as -1, so that it can't be mistaken for a
    // success.
    this.queue.confirmExit(this.queue.groupKey, exitCode ?? -1)
    this.#record.end(exitCode)
    this.#closed.resolve({ confirmed: true, exitCode: exitCode ?? -1 })
    this.#options.onState()
  }

  /** Packets pass all the time: only what somebody can see is told. */
  #changed(): void {
    const { phase, failure } = this.queue.state
    if (failure && !this.#record.failure) {
      this.#record.fail('video-delivery')
      this.#record.phase('failed')
    }
    const { failure: own, stopReason } = this.#record
    const seen = [phase, failure, own, stopReason, this.#liveStartedAt, this.needsClose]
    // The number of attempts is included, so that each new try is told. The remaining wait is left
    // out, as it differs at every look.
    const now = JSON.stringify([...seen, this.#reconnect?.state, this.#budget?.total])
    if (now === this.#told) return
    // Stored before the call, so that a listener which leads back here with nothing new doesn't
    // set off another round.
    this.#told = now
    this.#options.onState()
  }

  #tellTransport(): void {
    const connection = this.#connection
    // The observer follows the first connection only; later ones belong to the same attempt and
    // are left out.
    if (connection?.first) this.#tell((delivery) => delivery.transport(ATTEMPT, connection.copy.transport))
  }

  /** Whoever notes what became of the stream never disturbs it. */
  #tell<Answer>(news: (observer: BroadcastDeliveryObserver) => Answer): Answer | undefined {
    try {
      return this.#observer && news(this.#observer)
    } catch {
      return undefined
    }
  }
}

import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { wait } from '../../../base/core/wait.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { SetupRecord } from '../../../guide/first-setup/setup-record.ts'
import { chatPause } from '../../speech/speech-queue.ts'
import type { MountedSpeech } from '../../speech/window/index.ts'
import type { listeningBridge } from '../bridge.ts'
import { ALREADY_LISTENING, LISTENING_ABORTED, NOT_UNDERSTOOD, NOTHING_HEARD } from '../listening-texts.ts'
import { type MicrophoneChoices, type MicrophoneMode, microphoneMode } from '../microphone-mode.ts'
import { applyVoiceDialect } from '../wake-phrases.ts'

const LOOK_AGAIN = 100
/** How long a slow answer or deed keeps the creator from the next sentence. What there is to say of it is said whenever it comes. */
const LONGEST_WORK = 10_000
/** The recognizer begins in quiet. */
const QUIET = 150
/** How long speech may keep the creator from a word, and how long it then waits for one. */
const PATIENCE = 15_000
const LONGEST_HOLD = 8000
/** Nobody gets a word in during a shorter turn: whenever speech has ended one, the recognizer has to be loaded anew. */
const SHORTEST_CHANCE = 5000
/** An answer that comes so soon is said before the next line of chat: in a conversation, and to a single command. */
const SOON = 1000
const AT_ONCE = 200
/** After a failure: where the recognizer can't even start, every turn would fail at once. */
const SHORTEST_REST = 1000
const LONGEST_REST = 30_000

const notFailures = [NOTHING_HEARD, NOT_UNDERSTOOD]
const BROKEN = 'The microphone could not be used.'
const STILL_SPEAKING = 'One moment, until your Tavrin has finished speaking…'
const LISTENING = 'Listening now. Say a few words…'
const STARTING = 'Starting the microphone…'
const PAUSED = 'Microphone off. Chat TTS remains available.'
const CLOSED = 'Microphone off. Enable optional clipping or explicitly start conversation testing to listen.'

/** What the window's switches say. */
export type MicrophoneWishes = Omit<MicrophoneChoices, 'paired'>

/** What is done with what the microphone hears. */
export interface Hearer {
  /** An answer is awaited, so nobody else speaks until it was given. */
  awaitsAnswer?(): boolean
  /** Runs before each turn, in quiet. */
  ready?(): void
  /** Takes one sentence. The next turn waits for it, unless it takes long. */
  hear(sentence: string): Promise<unknown>
}

export interface MicrophoneOptions {
  shell: Pick<Shell, 'status' | 'session'>
  bridge: Pick<BridgeOf<typeof listeningBridge>, 'listenSystem' | 'stopListening'>
  speech: Pick<MountedSpeech, 'activeSpeech' | 'speechQueue' | 'hold' | 'beginning' | 'output'>
  setup: Pick<SetupRecord, 'setDone'>
  /** Says in the microphone's status line what goes on. */
  say(sentence: string): void
}

/**
 * The creator's microphone: off, open for clips alone, or for a conversation. Only a switch of the window opens it. While
 * it listens, one turn follows another, each in a moment in which nothing is being said.
 *
 * Every start and every end raises `voiceListenGeneration`, so that what was heard or asked before does nothing after it.
 */
export class Microphone {
  readonly changed = new Listeners<void>()
  /** Its switches went off by themselves: another creator, or the end of the session. */
  readonly closed = new Listeners<void>()
  readonly #parts: MicrophoneOptions
  readonly #hearers = new Map<MicrophoneMode, Hearer>()
  readonly #wishes: MicrophoneWishes = { clipEnabled: false, conversationEnabled: false, conversationRequested: false }
  #mode: MicrophoneMode = 'off'
  #deaf = false
  #voiceListenGeneration = 0
  /** For whom it listens; empty while this computer isn't connected. */
  #creator = ''
  /** The turn that is under way. Speech that begins ends it. */
  #listening: Promise<string> | undefined
  /** When the creator could last be heard. */
  #lastChance = 0
  /** Rises with every single turn that is asked for, and with every stop: what waited until then never opens. */
  #singleTurns = 0
  /** Ends with the single turn that is asked for. All others wait for it. */
  #singleTurn: Promise<void> | undefined

  constructor(parts: MicrophoneOptions) {
    this.#parts = parts
    parts.speech.beginning.add(() => {
      if (this.#listening) this.#stopTurn()
    })
    parts.shell.status.arrive(() => this.#followCreator(), 'microphone')
  }

  get mode(): MicrophoneMode {
    return this.#mode
  }

  /** It is open, and fails again and again. */
  get deaf(): boolean {
    return this.#deaf
  }

  get wishes(): Readonly<MicrophoneWishes> {
    return this.#wishes
  }

  get voiceListenGeneration(): number {
    return this.#voiceListenGeneration
  }

  provideHearer(mode: MicrophoneMode, hearer: Hearer): void {
    this.#hearers.set(mode, hearer)
  }

  wish(wishes: Partial<MicrophoneWishes>): void {
    Object.assign(this.#wishes, wishes)
    this.#syncMicrophoneMode()
  }

  /** Ends all listening and forgets what it was wanted for. */
  close(): void {
    this.stopSingleTurn()
    const wasOpen = this.#mode !== 'off'
    this.wish({ clipEnabled: false, conversationEnabled: false, conversationRequested: false })
    if (wasOpen) this.#parts.say(CLOSED)
    void this.closed.tell()
  }

  /** For work that speaks after a wait: false once listening was ended or begun anew, or another creator is there. */
  scope(): () => boolean {
    const { status } = this.#parts.shell
    const { creator } = status
    const generation = this.#voiceListenGeneration
    return () => status.creator === creator && this.#voiceListenGeneration === generation
  }

  /**
   * One turn that the creator asks for, also while the microphone is open for clips. Nothing is said while it lasts. They
   * are told when it begins: whatever they say before that is lost.
   */
  listenOnce(tell: (sentence: string) => void, invitation = LISTENING): Promise<string> {
    if (this.#singleTurn) return Promise.reject(new Error(ALREADY_LISTENING))
    const heard = this.#listenOnce(tell, invitation)
    const over = Promise.allSettled([heard]).then(() => {
      if (this.#singleTurn === over) this.#singleTurn = undefined
    })
    this.#singleTurn = over
    return heard
  }

  /** A single turn that also remembers whether the microphone works. Answers what was heard. */
  async test(tell: (sentence: string) => void): Promise<string> {
    const { setup } = this.#parts
    const busy = this.#singleTurn !== undefined
    try {
      const heard = await this.listenOnce(tell)
      setup.setDone('microphoneReady', true)
      return heard
    } catch (error) {
      // A turn that never began says nothing of the microphone.
      if (!busy) setup.setDone('microphoneReady', false)
      throw error
    }
  }

  async #listenOnce(tell: (sentence: string) => void, invitation: string): Promise<string> {
    if (this.#listening) this.#stopTurn()
    this.#singleTurns += 1
    const mine = this.#singleTurns
    const wanted = () => this.#singleTurns === mine
    tell(STILL_SPEAKING)
    const release = await this.#silence(wanted, true)
    if (!wanted()) {
      release()
      throw new Error(LISTENING_ABORTED)
    }
    tell(invitation)
    return this.#turn().finally(() => void setTimeout(release, AT_ONCE))
  }

  /** Ends what `listenOnce` began, also while it still waits. */
  stopSingleTurn(): void {
    this.#singleTurns += 1
    // Every other turn ends with its mode.
    if (this.#singleTurn && this.#listening) this.#stopTurn()
    this.#singleTurn = undefined
  }

  #followCreator(): void {
    const { status } = this.#parts.shell
    const creator = status.connected ? status.creator : ''
    const former = this.#creator
    if (former === creator) return
    this.#creator = creator
    if (former) this.close()
    else void this.changed.tell()
  }

  #syncMicrophoneMode(): void {
    const next = microphoneMode({ paired: this.#creator !== '', ...this.#wishes })
    if (next !== this.#mode) {
      if (this.#mode !== 'off') this.#stopTurn()
      this.#mode = next
      this.#deaf = false
      this.#voiceListenGeneration += 1
      this.#parts.shell.session.setVoiceListening(next !== 'off')
      this.#parts.say(next === 'off' ? PAUSED : STARTING)
      if (next !== 'off') void this.#runVoiceListening(this.#voiceListenGeneration)
    }
    void this.changed.tell()
  }

  #stopTurn(): void {
    void this.#parts.bridge.stopListening().catch(() => {})
  }

  async #runVoiceListening(generation: number): Promise<void> {
    const runs = () => this.#voiceListenGeneration === generation
    const hearer = this.#hearers.get(this.#mode)
    let failures = 0
    let started = false
    this.#lastChance = performance.now()
    while (runs()) {
      await this.#singleTurn
      const awaited = hearer?.awaitsAnswer?.() ?? false
      const release = await this.#silence(runs, awaited)
      if (!runs() || this.#singleTurn) {
        release()
        continue
      }
      if (!started) this.#parts.say('')
      started = true
      hearer?.ready?.()
      if (!awaited) setTimeout(release, LONGEST_HOLD)
      try {
        const heard = await this.#turn(this.#mode === 'conversation')
        if (!runs()) return release()
        if (failures > 0) this.#hearsAgain()
        failures = 0
        const done = hearer?.hear(applyVoiceDialect(heard, this.#parts.shell.status.current ?? {}))
        await Promise.race([done, wait(SOON)])
        // Not at once: where the creator has only called, the next turn begins before chat goes on.
        setTimeout(release)
        await Promise.race([done, wait(LONGEST_WORK)])
      } catch (error) {
        release()
        if (!runs()) return
        const sentence = friendlyBridgeError(error, BROKEN)
        // Speech that began has ended the turn, which says nothing of the microphone.
        if (sentence === LISTENING_ABORTED) continue
        const works = notFailures.includes(sentence)
        if (works && failures > 0) this.#hearsAgain()
        failures = works ? 0 : failures + 1
        if (failures === 1) this.#parts.say(`${sentence} Your Tavrin keeps trying.`)
        if (failures === 2) {
          this.#deaf = true
          void this.changed.tell()
        }
        if (failures > 0) await wait(Math.min(LONGEST_REST, SHORTEST_REST * 2 ** (failures - 1)))
      }
    }
  }

  #hearsAgain(): void {
    this.#parts.say('')
    this.#deaf = false
    void this.changed.tell()
  }

  /**
   * Waits until nothing is being said and nothing of the assistant's own waits to be said. What viewers write may go on
   * with hardly a pause, so after a while, or at once when the creator `insists`, it waits for them. Answers how to let
   * it go on.
   */
  async #silence(wanted: () => boolean, insists: boolean): Promise<() => void> {
    const { speech } = this.#parts
    // What can't be heard by anybody isn't waited for.
    const ownWait = () => !speech.output.blocked && speech.speechQueue.some((item) => item.blocksListening)
    let release: (() => void) | undefined
    const nextWaits = () => !release && speech.speechQueue.some((item) => chatPause(item) <= SHORTEST_CHANCE)
    const speaks = () => speech.activeSpeech !== undefined || ownWait() || nextWaits()
    const waits = speaks()
    while (wanted() && speaks()) {
      if (ownWait()) {
        release?.()
        release = undefined
      } else if (insists || performance.now() - this.#lastChance > PATIENCE) release ??= speech.hold()
      await wait(LOOK_AGAIN)
    }
    if (insists) release ??= speech.hold()
    if (waits) await wait(QUIET)
    return () => release?.()
  }

  async #turn(conversational = false): Promise<string> {
    const began = performance.now()
    const turn = this.#parts.bridge.listenSystem(conversational)
    this.#listening = turn
    try {
      const heard = await turn
      this.#lastChance = performance.now()
      return heard
    } finally {
      if (performance.now() - began > SHORTEST_CHANCE) this.#lastChance = performance.now()
      if (this.#listening === turn) this.#listening = undefined
    }
  }
}

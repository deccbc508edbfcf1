/*
 * Runs `createSpeech` on a made-up voice, loudspeaker and status, and records what was prepared,
 * heard and reported. The voice encodes its text to bytes and the loudspeaker decodes them, so a
 * test compares plain words. Everything shares the one `fake` object: faults are read from it at
 * each call, and `update` replaces its status and then tells the registered listeners.
 */
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import { type BridgeStatus, quietStatus } from '../../../base/core/status.ts'
import { wait } from '../../../base/core/wait.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { madeLine, type TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { TtsOutputError } from '../tts-output.ts'
import { createCreatorAudience } from './creator-audience.ts'
import type { Loudspeaker } from './dispatcher/loudspeaker.ts'
import type { Ending } from './dispatcher/speak-pieces.ts'
import { createSpeechOutput, type SpeechOutput } from './dispatcher/speech-output.ts'
import { createSpeech, type Speech } from './speech.ts'
import { createSpokenNames, type SpokenNames } from './spoken-names.ts'

/** How a piece is prepared: it takes a moment, or something goes wrong. */
export type VoiceFault = 'none' | 'late' | 'hangs' | 'fails' | 'empty'
/** How it then plays. */
export type SoundFault = 'none' | 'breaks off' | 'no output'

/**
 * Milliseconds without a fault. A 'late' piece takes 20,000 instead, which is still within the
 * dispatcher's limit of 90,000.
 */
const PREPARATION = 100
/** How long each piece is heard. */
export const PIECE = 1000

/** Speech on a voice and a loudspeaker that aren't there: sounds are their own text. */
export interface FakeSpeech {
  speech: Speech
  names: SpokenNames
  output: SpeechOutput
  status: BridgeStatus
  view: StatusView
  /** Shows the window this status, as a push would. */
  update(change: Partial<BridgeStatus>): void
  /** Every piece that was made, and every piece that began to sound, in order. */
  prepared: string[]
  heard: string[]
  /** What sounds now. */
  sounding: Set<string>
  /**
   * The largest size that `sounding` has reached; 1 means that no two different pieces overlapped.
   */
  mostVoicesAtOnce: number
  /** How many messages the creator sees waiting. */
  shownWaiting: number
  stops: number
  faults: { voice: VoiceFault; sound: SoundFault; stopHangs: boolean }
  said: string[]
  endings: Ending['how'][]
  followers: Map<string, boolean | null>
  chat(message: string, more?: Partial<TavrinChatMessage>): TavrinChatMessage
}

export function createFakeSpeech(): FakeSpeech {
  const arrivals: Parameters<StatusView['arrive']>[0][] = []
  const storage = memoryStorage()
  let messages = 0

  const speakNatural = async (text: string) => {
    // Noted before any fault applies, so pieces that hang or fail are in `prepared` too.
    fake.prepared.push(text)
    const { voice } = fake.faults
    if (voice === 'hangs') return new Promise<never>(() => {})
    await wait(voice === 'late' ? 20_000 : PREPARATION)
    if (voice === 'fails') throw new Error('The voice lost its breath.')
    // An empty sound is a successful answer without bytes, unlike 'fails', which rejects.
    return voice === 'empty' ? [] : new TextEncoder().encode(text)
  }

  const play: Loudspeaker = (sound, playing, stop) =>
    new Promise((resolve, reject) => {
      const text = new TextDecoder().decode(sound)
      const fault = fake.faults.sound
      // Refused before anything is noted: the piece is neither in `heard` nor in `sounding`, and
      // `playing` isn't called.
      if (fault === 'no output') {
        reject(new TtsOutputError('Your selected TTS output is unavailable.'))
        return
      }
      fake.heard.push(text)
      fake.sounding.add(text)
      fake.mostVoicesAtOnce = Math.max(fake.mostVoicesAtOnce, fake.sounding.size)
      const end = (failure?: Error) => {
        clearTimeout(timer)
        fake.sounding.delete(text)
        if (failure) reject(failure)
        else resolve()
      }
      const broken = new Error('Natural voice audio was interrupted.')
      // The fault was read when the piece began, so changing it now affects only later pieces. A
      // sound that breaks off does so after the full 1000 ms.
      const timer = setTimeout(() => end(fault === 'breaks off' ? broken : undefined), PIECE)
      // A stop resolves at once, as in `playSpeechAudio`, because being silenced is no failure.
      stop.addEventListener('abort', () => end())
      playing()
    })

  const view: StatusView = {
    // These must be getters: `update` puts a new object in `fake.status`, and a copied value would
    // stay at the old one.
    get current() {
      return fake.status
    },
    get creator() {
      return fake.status.creatorId
    },
    get connected() {
      return fake.status.paired
    },
    assistantRunning: true,
    sessionActive: true,
    draw() {},
    arrive: (arrival) => void arrivals.push(arrival),
    applyStatusSnapshot() {},
    say() {},
    reportStatusRenderingFailure() {},
  }
  const names = createSpokenNames(view, storage)
  const output = createSpeechOutput()

  // `speech` is left out because it needs this object first; it is added at the end.
  const fake: Omit<FakeSpeech, 'speech'> = {
    names,
    output,
    view,
    status: { ...quietStatus(), paired: true, creatorId: 'ada', tavrinProfile: { voiceName: 'natural:af_heart' } },
    update(change) {
      // Only a named and different creator counts. At the start, `creatorId: 'ada'` is no change,
      // while `creatorId: 'bob'` is one, and so is an explicit `undefined`.
      const creatorChanged = 'creatorId' in change && change.creatorId !== fake.status.creatorId
      fake.status = { ...fake.status, ...change }
      // Built after the status was replaced, so `creator` is already the new one.
      const told = { creator: view.creator, creatorChanged, creatorLeft: creatorChanged }
      for (const arrive of arrivals) arrive(fake.status, told)
    },
    prepared: [],
    heard: [],
    sounding: new Set(),
    mostVoicesAtOnce: 0,
    shownWaiting: 0,
    stops: 0,
    faults: { voice: 'none', sound: 'none', stopHangs: false },
    said: [],
    endings: [],
    followers: new Map(),
    // Only makes the message; the test itself hands it to speech. Ids count up from `message-1`,
    // and `more` comes last, so it overrides any default.
    chat(message, more) {
      messages += 1
      return madeLine({
        id: `message-${messages}`,
        platform: 'twitch',
        authorId: '1',
        authorName: 'Viewer',
        message,
        profile: { chatCooldownSeconds: 0 },
        ...more,
      })
    },
  }

  const speech: Speech = createSpeech({
    status: view,
    storage,
    voice: {
      speakNatural,
      stopSpeaking: () => {
        fake.stops += 1
        // When this hangs, the dispatcher goes on by itself after its limit of 2000 ms. The stop
        // was counted before that.
        return fake.faults.stopHangs ? new Promise<never>(() => {}) : wait(10)
      },
      chatFollower: async (authorId) => ({ follower: fake.followers.get(authorId) }),
    },
    names,
    audience: createCreatorAudience(view),
    output,
    play,
    reports: {
      skipped: (count) => fake.said.push(`${count} skipped`),
      preparingAgain() {},
      changed() {
        fake.shownWaiting = speech.speechQueue.length
      },
      ended(_, ending) {
        fake.endings.push(ending.how)
        // The output then stays blocked with this sentence until `choose` is called.
        if (ending.how === 'unheard') output.blockTtsOutput('No output.')
      },
    },
    say: (sentence) => void fake.said.push(sentence),
    sayOfAudience: (sentence) => void fake.said.push(sentence),
  })
  // Adds to the same object instead of copying it, so the closures above and the test see the same
  // records and faults.
  return Object.assign(fake, { speech })
}

import { Listeners } from '../../../base/core/listeners.ts'
import type { PageStorage } from '../../../base/core/page-storage.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { Profile, ServiceAnswer } from '../../../base/core/service-contract.ts'
import type { StatusLine } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { BetweenReaders } from '../../../chat/chat-readers/between-readers.ts'
import type { ChatModerationEvent, TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { customBotAccounts } from '../../../chat/chat-rules/chat-bots.ts'
import type { AlertEvent } from '../../../support/stream-events/alert-event.ts'
import { summarizeChatSpeech } from '../chat-speech.ts'
import { readSenderNames, saveReadSenderNames } from '../chat-speech-preferences.ts'
import { PaidMessages } from '../paid-messages.ts'
import {
  type ChatSource,
  isChatOf,
  isScheduledChat,
  pausesWithChat,
  type SpeechQueueItem,
  speechSegments,
} from '../speech-queue.ts'
import { createChatFollowers } from './chat-followers.ts'
import { createChatSpeechIntake, type QueueChatSpeech } from './chat-speech-intake.ts'
import { followChatSwitches } from './chat-switches.ts'
import type { CreatorAudience } from './creator-audience.ts'
import type { Loudspeaker } from './dispatcher/loudspeaker.ts'
import { SpeechDispatcher, type SpeechReports, type SpeechVoice } from './dispatcher/speech-dispatcher.ts'
import type { SpeechOutput } from './dispatcher/speech-output.ts'
import { createMentions } from './mentions.ts'
import { SpeechFlow } from './speech-flow.ts'
import { createSpeechRules } from './speech-rules.ts'
import type { SpokenNames } from './spoken-names.ts'
import { createTeamSpeech, type TeamSpeech } from './team-speech.ts'

/** Something that the viewers are told in the creator's voice, before chat and welcomes. */
export interface Announcement
  extends Pick<SpeechQueueItem, 'text' | 'mostWaiting' | 'about' | 'canSpeak' | 'reword' | 'sourcePlatform' | 'event'> {
  /** What it is about, such as "thanks". */
  kind: string
}

/** Everything that the assistant says, for every feature that has something to say. */
export interface Speech extends TeamSpeech {
  readonly speechQueue: readonly SpeechQueueItem[]
  /** What is being said now. */
  readonly activeSpeech: SpeechQueueItem | undefined
  /** Puts something at the end of the queue. */
  queueSpeech(...items: SpeechQueueItem[]): void
  announce(announcement: Announcement): void
  /** The assistant's own words, which come before everything else. `about`: the message that they answer or read. */
  queueTavrinSpeech(text: string, profile: Partial<Profile>, kind?: string, about?: ChatSource): void
  queueWelcomeSpeech(text: string, welcome: Pick<SpeechQueueItem, 'profile' | 'about' | 'isFor' | 'reword'>): void
  queueChatSpeech: QueueChatSpeech
  /** Whether a message names the creator or the assistant. */
  isMention(message: TavrinChatMessage): boolean
  /** Whether the viewer's message that came with this event was read as chat. Otherwise whoever asks says it, not chat. */
  wasReadInChat(event: AlertEvent): boolean

  /** Why these words would never be said, in a sentence; empty when they would. */
  whySilent(text: string): string

  /** Ends all speech, also what waits. */
  stopQueuedSpeech(): Promise<void>
  stopGuideSpeech(): Promise<void>
  /** Ends what is being said; the rest goes on. */
  skipSpeech(): Promise<void>
  /** Takes back what waits, and ends it where it is being said. Everything else stays. */
  withdraw(unwanted: (item: SpeechQueueItem) => boolean): Promise<void>
  /** The same for all that is said of these messages. A greeting of several viewers goes on for the others. */
  withdrawMessages(unwanted: (source: ChatSource) => boolean): Promise<void>
  /** Lets nothing new begin until the returned function is called, such as while the creator is being listened to. */
  hold(): () => void
  readonly held: boolean
  /** The voice is about to say this, and whoever listens would hear it. */
  readonly beginning: Listeners<SpeechQueueItem>
  /** Takes back what a platform removed, even in the middle of a word. */
  removeModeratedChat(event: ChatModerationEvent): void

  /** Takes back chat that waits; what is being said goes on. */
  dropChat(unwanted: (item: SpeechQueueItem) => boolean): void

  /** The creator's own pause of chat, which lasts until it is ended or the window is loaded anew. */
  readonly speechPaused: boolean
  pauseSpeech(paused: boolean): void
  /** True when the creator pauses chat, false when they resume it. */
  readonly pauseChanged: Listeners<boolean>
  /** The platforms whose chat isn't read aloud for now, nor its viewers greeted, though it is shown and counts. Resuming brings them back. */
  readonly silentPlatforms: ReadonlySet<string>
  readAloud(platform: PlatformId, wanted: boolean): void
  readonly readSenderNames: boolean
  /** Throws when the choice can't be kept. */
  setReadSenderNames(enabled: boolean): void
}

const MUTED = 'It holds a word that you keep out of speech, so it isn’t read aloud.'

export interface SpeechOptions {
  status: StatusView
  storage: PageStorage
  voice: SpeechVoice & {
    chatFollower(authorId: string, creatorId: string): Promise<Partial<ServiceAnswer<'chat-follower'>>>
  }
  names: SpokenNames
  audience: CreatorAudience
  output: SpeechOutput
  play: Loudspeaker
  reports: SpeechReports
  /** Writes the speech status line. */
  say: StatusLine['say']
  /** Writes under the choice of the audience. */
  sayOfAudience(sentence: string): void
}

export function createSpeech(parts: SpeechOptions): Speech {
  const { status, storage, voice, names, audience, output, play, reports, say } = parts
  let speechPaused = false
  const silentPlatforms = new Set<string>()
  const rules = createSpeechRules({ status, storage, speechPaused: () => speechPaused })
  const beginning = new Listeners<SpeechQueueItem>()
  const pauseChanged = new Listeners<boolean>()
  const paidMessages = new PaidMessages()
  const dispatcher = new SpeechDispatcher({
    voice,
    rules,
    play,
    reports: {
      ...reports,
      changed(active) {
        reports.changed(active)
        if (!active) return
        paidMessages.begins(active)
        void beginning.tell(active)
      },
    },
    blocked: () => output.blocked !== '',
  })
  const { waiting } = dispatcher
  const isMention = createMentions(status)
  const namesAreRead = () => readSenderNames(storage, status.creator)
  const flow = new SpeechFlow(dispatcher, (active) => reports.changed(active))
  const withdraw = (unwanted: (item: SpeechQueueItem) => boolean) => flow.withdraw(unwanted)

  const readChatAloud = createChatSpeechIntake({
    isSilent: (platform) => speechPaused || silentPlatforms.has(platform),
    removals: flow.removals,
    audience: () => audience.current,
    verifyFollower: createChatFollowers({
      chatFollower: voice.chatFollower,
      scope: () => ({ creatorId: status.creator, audience: audience.current, stops: flow.stops }),
      say: parts.sayOfAudience,
    }),
    muted: rules.muted,
    isMention,
    readsAll: () => status.current?.tavrinProfile.readAllChat !== false,
    customBots: () => customBotAccounts(storage, status.creator),
    safeSenderName: names.safeSenderName,
    readSenderNames: namesAreRead,
    waiting: () => waiting.items,
    add(item) {
      if (!paidMessages.isTold(item)) flow.addChat(item)
    },
    say,
  })
  const unread = new BetweenReaders<{ platform: PlatformId; readAloud(): void }>()

  followChatSwitches(status, withdraw)
  audience.saved.add(() => flow.dropWaiting(isScheduledChat))
  names.committed.add(() => void flow.stop())
  output.changed.add(() => {
    if (output.blocked && dispatcher.active) void dispatcher.interrupt()
    else dispatcher.speakNext()
  })
  let { blockedWords } = names.spokenNameOptions()
  status.arrive(({ answeredSince }, { creatorChanged }) => {
    const before = blockedWords
    blockedWords = names.spokenNameOptions().blockedWords
    // Whoever bears a word that is blocked while they wait is “A viewer” by now, and not passed over.
    if (blockedWords !== before) for (const item of waiting.items) Object.assign(item, item.reword?.(item.about))
    if (creatorChanged) unread.forget()
    for (const { readAloud } of unread.take(answeredSince)) readAloud()
    if (!creatorChanged) return
    flow.removals.forget()
    silentPlatforms.clear()
    void flow.stop()
  })

  return {
    ...createTeamSpeech(dispatcher, say),
    get speechQueue() {
      return waiting.items
    },
    get activeSpeech() {
      return dispatcher.active
    },
    queueSpeech: (...items) => flow.add(...items),
    announce(announcement) {
      flow.add({ ...announcement, profile: status.current?.tavrinProfile ?? {}, priority: true })
    },
    queueTavrinSpeech(text, profile, kind, about) {
      const segments = speechSegments(text)
      const ownWords = [dispatcher.active, ...waiting.items].map(
        (item) => item?.blocksListening && item.about?.[0]?.id === about?.id && item.text,
      )
      // Asked for again while it is still being said, such as with a second click. Two viewers each get their answer.
      if (segments.every((segment) => ownWords.includes(segment))) return
      const own = {
        profile: { ...profile, chatCooldownSeconds: 0 },
        kind,
        priority: 100,
        blocksListening: true,
        about: about ? [about] : [],
      }
      // In a busy chat a question may still wait to be read, and nobody would know what the answer is about.
      if (about && kind === 'reply') waiting.bringForward(about)
      flow.addFirst(...segments.map((segment) => ({ text: segment, ...own })))
    },
    queueWelcomeSpeech(text, welcome) {
      flow.add({ ...welcome, text, kind: 'welcome', queuedAt: performance.now() })
    },
    isMention,
    queueChatSpeech(message, paid) {
      // What viewers redeem comes to both computers.
      const { platform, publishedAt } = message
      if (!status.current?.standbyPlatforms.includes(platform)) readChatAloud(message, paid)
      else if (paid) unread.keep({ platform, readAloud: () => readChatAloud(message, paid) }, publishedAt)
    },
    wasReadInChat(event) {
      if (!event.message) return false
      const read = paidMessages.wasRead(event)
      if (!read) flow.dropWaiting((item) => isScheduledChat(item) && paidMessages.isTold(item))
      return read
    },

    whySilent: (text) => (rules.muted(text) ? MUTED : output.blocked),
    stopQueuedSpeech: () => flow.stop(),
    stopGuideSpeech: () => withdraw(({ kind }) => kind === 'guide'),
    skipSpeech: () => dispatcher.interrupt(),
    withdraw,
    withdrawMessages: (unwanted) => flow.withdrawMessages(unwanted),
    hold() {
      const release = dispatcher.hold()
      reports.changed(dispatcher.active)
      return () => {
        release()
        reports.changed(dispatcher.active)
      }
    },
    get held() {
      return dispatcher.held
    },
    beginning,
    removeModeratedChat: (event) => flow.moderate(event),

    dropChat: (unwanted) => flow.dropWaiting((item) => isScheduledChat(item) && unwanted(item)),

    get speechPaused() {
      return speechPaused
    },
    pauseSpeech(paused) {
      if (!paused && silentPlatforms.size > 0) {
        silentPlatforms.clear()
        reports.changed(dispatcher.active)
      }
      if (paused === speechPaused) return
      speechPaused = paused
      if (paused) {
        waiting.keep(rules.maySpeak)
        void withdraw(pausesWithChat)
      }
      void pauseChanged.tell(paused)
    },
    pauseChanged,
    silentPlatforms,
    readAloud(platform, wanted) {
      if (wanted) silentPlatforms.delete(platform)
      else {
        silentPlatforms.add(platform)
        void withdraw((item) => isChatOf(item, (each) => each === platform))
      }
      reports.changed(dispatcher.active)
    },
    get readSenderNames() {
      return namesAreRead()
    },
    setReadSenderNames(enabled) {
      saveReadSenderNames(storage, status.creator, enabled)
      for (const item of waiting.items) {
        if (item.chatSpeechInput) {
          item.text = summarizeChatSpeech({ ...item.chatSpeechInput, readSenderNames: enabled }).speech
        }
      }
    },
  }
}

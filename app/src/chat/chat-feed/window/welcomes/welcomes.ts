import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import { forgetOldest } from '../../../../base/core/forget-oldest.ts'
import type { ChatScope, ChatView, StatusView } from '../../../../base/window-shell/window/index.ts'
import { interactsOn } from '../../../../voice/interactions/interaction-settings.ts'
import type { Interactions } from '../../../../voice/interactions/window/index.ts'
import { trimPendingWelcomes } from '../../../../voice/speech/speech-backlog.ts'
import type { MountedSpeech } from '../../../../voice/speech/window/index.ts'
import type { TavrinChatMessage } from '../../../chat-readers/chat-message.ts'
import { chatsHandedOn } from '../../../chat-readers/chats-being-read.ts'
import { isKnownChatBot } from '../../../chat-rules/chat-bots.ts'
import { isFromCreator, unnamedViewer } from '../../../chat-rules/sender-names.ts'
import { creatorChatPreferenceKey, readSpokenWelcomes } from '../../chat-preferences.ts'
import { groupWelcomeText, MOST_IN_GROUP, type WelcomeSettings, welcomeText } from '../../welcome-settings.ts'

const MINUTE = 60_000
/** Viewers who come together are greeted together. */
const COLLECTING = 900
const SAVE_PAUSE = 1000
const MOST_REMEMBERED = 20_000

const skipped = 'Older queued welcomes were skipped to keep up with chat.'
const unsaved = 'Welcome history could not be saved on this computer. Chat continues.'

type WelcomeSource = 'arrival' | 'chat'

interface PendingWelcome {
  message: TavrinChatMessage
  source: WelcomeSource
  queuedAt: number
  scope: ChatScope
}

export interface WelcomeOptions {
  status: StatusView
  view: ChatView
  speech: Pick<MountedSpeech, 'speechPaused' | 'silentPlatforms' | 'queueWelcomeSpeech' | 'names' | 'say' | 'leftOut'>
  settings(): WelcomeSettings
  interactions: Pick<Interactions, 'settings'>
  customBots(): readonly string[]
  welcomed(name: string, platform: string, source: string): void
  storage?: Storage
}

/** Greets each viewer once, a few words at a time, however many come. */
export class Welcomes {
  readonly #parts: WelcomeOptions
  readonly #storage: Storage
  readonly #pending = new Map<string, PendingWelcome>()
  #welcomed = new Set<string>()
  /** The storage key of the history, kept for the sign-out, of which the window hears when the creator is gone already. */
  #historyKey: string | undefined
  /** When the lines of the last minute were said, the oldest first. */
  #spokenAt: number[] = []
  #lastAt = Number.NEGATIVE_INFINITY
  #flushTimer: { at: number; timer: ReturnType<typeof setTimeout> } | undefined
  #saveTimer: ReturnType<typeof setTimeout> | undefined

  constructor(parts: WelcomeOptions) {
    this.#parts = parts
    this.#storage = parts.storage ?? localStorage
    parts.view.onCreator((creator) => this.#begin(creator))
  }

  /** Greets a viewer who has just arrived, or written for the first time. */
  welcomeViewer(message: TavrinChatMessage, source: WelcomeSource): void {
    const { customBots, speech, view, welcomed } = this.#parts
    if (!this.#isWanted(message, source)) return
    const { platform, authorName, authorUsername } = message
    const key = `${platform}:${(authorUsername || authorName).trim().toLowerCase()}`
    if (this.#welcomed.has(key) || isKnownChatBot(authorName, customBots())) return
    if (message.greeted) {
      this.#remember(key)
      return
    }
    const name = speech.names.safeSenderName(message)
    if (!name || name === unnamedViewer) return
    this.#remember(key)
    this.#pending.set(key, { message, source, queuedAt: performance.now(), scope: view.scope() })
    this.#trim()
    welcomed(name, platform, source)
    this.#scheduleFlush(COLLECTING)
  }

  /** Greets nobody any more who turned out to be a bot, or must not be named. */
  dropPending(unwanted: (message: TavrinChatMessage) => boolean): void {
    this.#drop(({ message }) => unwanted(message))
  }

  /** A platform removed what somebody wrote, or banned them. */
  moderate(removal: Removal): void {
    this.#drop(({ message }) => chatRemovedBy(removal, message))
  }

  /** The evening is over: everybody may be greeted again. */
  forgetHistory(): void {
    this.#reset()
    this.#welcomed = new Set()
    try {
      if (this.#historyKey) this.#storage.removeItem(this.#historyKey)
    } catch {
      // If the storage refuses, the old names stay and those viewers aren't greeted again.
    }
  }

  #begin(creator: string): void {
    this.#reset()
    const key = creatorChatPreferenceKey('welcomes', creator)
    this.#welcomed = readSpokenWelcomes(() => key && this.#storage.getItem(key))
    this.#historyKey = key ?? this.#historyKey
  }

  #reset(): void {
    this.#pending.clear()
    this.#spokenAt = []
    this.#lastAt = Number.NEGATIVE_INFINITY
    clearTimeout(this.#flushTimer?.timer)
    clearTimeout(this.#saveTimer)
    this.#flushTimer = undefined
    this.#saveTimer = undefined
  }

  /** Whether the creator's settings greet such viewers. */
  #isOn({ message, source }: Pick<PendingWelcome, 'message' | 'source'>): boolean {
    const { enabled, tiktokArrivals, firstChat } = this.#parts.settings()
    if (!enabled || !interactsOn(this.#parts.interactions.settings, message.platform)) return false
    return source === 'arrival' ? tiktokArrivals : firstChat
  }

  #isWanted(message: TavrinChatMessage, source: WelcomeSource): boolean {
    const { speech, status, view } = this.#parts
    if (isFromCreator(message) || !this.#isOn({ message, source })) return false
    if (speech.speechPaused || speech.silentPlatforms.has(message.platform)) return false
    return status.sessionActive && view.scope().isCurrent()
  }

  /** The creator may have switched welcomes off, or stopped reading some platforms, since their viewers came. */
  #isStillWanted(welcome: PendingWelcome): boolean {
    const { speech, status } = this.#parts
    const { platform } = welcome.message
    const isRead = chatsHandedOn(status.current).includes(platform) && !speech.silentPlatforms.has(platform)
    return isRead && this.#isOn(welcome)
  }

  /** Also when this welcome is dropped later: by then it would come too late. */
  #remember(key: string): void {
    this.#welcomed.add(key)
    forgetOldest(this.#welcomed, MOST_REMEMBERED)
    this.#scheduleSave()
  }

  #drop(unwanted: (welcome: PendingWelcome) => boolean): void {
    for (const [key, welcome] of this.#pending) if (unwanted(welcome)) this.#pending.delete(key)
  }

  #trim(): void {
    const dropped = trimPendingWelcomes(this.#pending, performance.now(), ({ scope }) => scope.isCurrent())
    if (dropped > 0) this.#parts.speech.leftOut(skipped)
  }

  /** An earlier timer stays, or a steady stream of arrivals would put the greeting off for ever. */
  #scheduleFlush(delay: number): void {
    const at = performance.now() + delay
    if (this.#flushTimer && this.#flushTimer.at <= at) return
    clearTimeout(this.#flushTimer?.timer)
    this.#flushTimer = { at, timer: setTimeout(() => this.#flush(), delay) }
  }

  #flush(): void {
    const { settings, speech, status } = this.#parts
    this.#flushTimer = undefined
    this.#drop((welcome) => !this.#isStillWanted(welcome))
    this.#trim()
    if (this.#pending.size === 0 || !status.sessionActive || speech.speechPaused) return
    const wait = this.#waitingTime()
    if (wait > 0) {
      this.#scheduleFlush(wait)
      return
    }
    const welcomes = this.#takeNext()
    const messages = welcomes.map(({ message }) => message)
    speech.queueWelcomeSpeech(this.#greeting(welcomes), {
      profile: messages[0]!.profile,
      about: messages,
      isFor: (source) => welcomes.some((welcome) => welcome.message === source && this.#isStillWanted(welcome)),
      reword: (about = messages) => ({
        text: this.#greeting(welcomes.filter(({ message }) => about.includes(message))),
      }),
    })
    this.#lastAt = performance.now()
    this.#spokenAt.push(this.#lastAt)
    if (this.#pending.size > 0) this.#scheduleFlush(settings().minimumSeconds * 1000)
  }

  #waitingTime(): number {
    const now = performance.now()
    const { minimumSeconds, maximumPerMinute } = this.#parts.settings()
    this.#spokenAt = this.#spokenAt.filter((time) => time > now - MINUTE)
    if (this.#spokenAt.length >= maximumPerMinute) return this.#spokenAt[0]! + MINUTE - now
    return this.#lastAt + minimumSeconds * 1000 - now
  }

  #takeNext(): PendingWelcome[] {
    const { groupBusy } = this.#parts.settings()
    const next = [...this.#pending].slice(0, groupBusy ? MOST_IN_GROUP : 1)
    for (const [key] of next) this.#pending.delete(key)
    return next.map(([, welcome]) => welcome)
  }

  /** By the names that may be said now. Whose name was blocked meanwhile costs nobody else their welcome. */
  #greeting(welcomes: readonly PendingWelcome[]): string {
    const { settings, speech } = this.#parts
    // Some viewers write on two platforms at once.
    const names = new Set(welcomes.map(({ message }) => speech.names.safeSenderName(message)))
    names.delete(unnamedViewer)
    const [first = '', ...others] = names
    if (others.length > 0) return groupWelcomeText([...names])
    return first && welcomeText(settings().template, first)
  }

  #scheduleSave(): void {
    if (this.#saveTimer) return
    const scope = this.#parts.view.scope()
    this.#saveTimer = setTimeout(() => {
      this.#saveTimer = undefined
      const key = creatorChatPreferenceKey('welcomes', scope.creator)
      if (!key || !scope.isCurrent()) return
      try {
        this.#storage.setItem(key, JSON.stringify([...this.#welcomed]))
      } catch {
        this.#parts.speech.say(unsaved)
      }
    }, SAVE_PAUSE)
  }
}

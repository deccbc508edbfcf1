import { chatRemovedBy, type Removal } from '@qiv/events/chat-moderation'
import type { ChatScope, ChatView, StatusView } from '../../../../base/window-shell/window/index.ts'
import { interactsOn } from '../../../../voice/interactions/interaction-settings.ts'
import type { Interactions } from '../../../../voice/interactions/window/index.ts'
import { trimPendingWelcomes } from '../../../../voice/speech/speech-backlog.ts'
import { unnamedViewer } from '../../../../voice/speech/speech-text.ts'
import type { MountedSpeech } from '../../../../voice/speech/window/index.ts'
import type { TavrinChatMessage } from '../../../chat-readers/chat-message.ts'
import { chatsHandedOn } from '../../../chat-readers/chats-being-read.ts'
import { isKnownChatBot } from '../../../chat-rules/chat-bots.ts'
import { isFromCreator } from '../../../chat-rules/sender-names.ts'
import { creatorChatPreferenceKey, readSpokenWelcomes } from '../../chat-preferences.ts'
import { groupWelcomeText, MOST_IN_GROUP, type WelcomeSettings, welcomeText } from '../../welcome-settings.ts'

const MINUTE = 60_000
/** Viewers who come together are greeted together. */
const COLLECTING = 900
const SAVE_PAUSE = 1000
const MOST_REMEMBERED = 20_000

const skipped = 'Older queued welcomes were skipped to keep up with chat.'
const unsaved = 'Welcome history could not be saved on this computer. Chat continues.'

interface PendingWelcome {
  message: TavrinChatMessage
  name: string
  queuedAt: number
  scope: ChatScope
}

export interface WelcomeOptions {
  status: StatusView
  view: ChatView
  speech: Pick<MountedSpeech, 'speechPaused' | 'queueWelcomeSpeech' | 'names' | 'say'>
  settings(): WelcomeSettings
  interactions: Pick<Interactions, 'settings'>
  customBots(): readonly string[]
  welcomed(name: string, platform: string, source: string): void
  storage?: Storage
}

export interface Welcomes {
  /** Greets a viewer who has just arrived, or written for the first time. */
  welcomeViewer(message: TavrinChatMessage, source: 'arrival' | 'chat'): void
  /** Greets nobody any more who turned out to be a bot, or must not be named. */
  dropPending(unwanted: (name: string) => boolean): void
  /** A platform removed what somebody wrote, or banned them. */
  moderate(removal: Removal): void
  /** The evening is over: everybody may be greeted again. */
  forgetHistory(): void
}

/** Greets each viewer once, a few words at a time, however many come. */
export function createWelcomes(parts: WelcomeOptions): Welcomes {
  const { status, view, speech, settings, customBots, storage = localStorage } = parts
  const pending = new Map<string, PendingWelcome>()
  let spokenWelcomes = new Set<string>()
  /** Its storage key, kept for the sign-out, of which the window hears when the creator is gone already. */
  let historyKey: string | undefined
  /** When the lines of the last minute were said, the oldest first. */
  let welcomeSpokenTimes: number[] = []
  let lastWelcomeAt = Number.NEGATIVE_INFINITY
  let flushTimer: { at: number; timer: ReturnType<typeof setTimeout> } | undefined
  let saveTimer: ReturnType<typeof setTimeout> | undefined

  function isWanted(message: TavrinChatMessage, source: 'arrival' | 'chat'): boolean {
    const { enabled, tiktokArrivals, firstChat } = settings()
    if (!enabled || isFromCreator(message) || !interactsOn(parts.interactions.settings, message.platform)) return false
    if (source === 'arrival' ? !tiktokArrivals : !firstChat) return false
    return status.sessionActive && view.scope().isCurrent() && !speech.speechPaused
  }

  function trim(): void {
    if (trimPendingWelcomes(pending, performance.now(), ({ scope }) => scope.isCurrent()) > 0) speech.say(skipped)
  }

  /** An earlier timer stays, or a steady stream of arrivals would put the greeting off for ever. */
  function scheduleFlush(delay: number): void {
    const at = performance.now() + delay
    if (flushTimer && flushTimer.at <= at) return
    clearTimeout(flushTimer?.timer)
    flushTimer = { at, timer: setTimeout(flush, delay) }
  }

  function waitingTime(): number {
    const now = performance.now()
    const { minimumSeconds, maximumPerMinute } = settings()
    welcomeSpokenTimes = welcomeSpokenTimes.filter((time) => time > now - MINUTE)
    if (welcomeSpokenTimes.length >= maximumPerMinute) return welcomeSpokenTimes[0]! + MINUTE - now
    return lastWelcomeAt + minimumSeconds * 1000 - now
  }

  function takeNext(): { text: string; messages: TavrinChatMessage[] } {
    const { groupBusy, template } = settings()
    const next = [...pending].slice(0, groupBusy ? MOST_IN_GROUP : 1)
    for (const [key] of next) pending.delete(key)
    // Some viewers write on two platforms at once.
    const names = [...new Set(next.map(([, { name }]) => name))]
    const text = names.length > 1 ? groupWelcomeText(names) : welcomeText(template, names[0]!)
    return { text, messages: next.map(([, { message }]) => message) }
  }

  /** The creator stopped reading some platforms, or all chat, since their viewers came. */
  function dropUnread(): void {
    const read = chatsHandedOn(status.current)
    for (const [key, { message }] of pending) if (!read.includes(message.platform)) pending.delete(key)
  }

  function flush(): void {
    flushTimer = undefined
    dropUnread()
    trim()
    if (pending.size === 0 || !status.sessionActive || speech.speechPaused) return
    const wait = waitingTime()
    if (wait > 0) {
      scheduleFlush(wait)
      return
    }
    const { text, messages } = takeNext()
    speech.queueWelcomeSpeech(text, messages[0]!.profile, messages)
    lastWelcomeAt = performance.now()
    welcomeSpokenTimes.push(lastWelcomeAt)
    if (pending.size > 0) scheduleFlush(settings().minimumSeconds * 1000)
  }

  function scheduleSave(): void {
    if (saveTimer) return
    const scope = view.scope()
    saveTimer = setTimeout(() => {
      saveTimer = undefined
      const key = creatorChatPreferenceKey('welcomes', scope.creator)
      if (!key || !scope.isCurrent()) return
      try {
        storage.setItem(key, JSON.stringify([...spokenWelcomes]))
      } catch {
        speech.say(unsaved)
      }
    }, SAVE_PAUSE)
  }

  function reset(): void {
    pending.clear()
    welcomeSpokenTimes = []
    lastWelcomeAt = Number.NEGATIVE_INFINITY
    clearTimeout(flushTimer?.timer)
    clearTimeout(saveTimer)
    flushTimer = undefined
    saveTimer = undefined
  }

  view.onCreator((creator) => {
    reset()
    const key = creatorChatPreferenceKey('welcomes', creator)
    spokenWelcomes = readSpokenWelcomes(() => key && storage.getItem(key))
    historyKey = key ?? historyKey
  })

  return {
    welcomeViewer(message, source) {
      if (!isWanted(message, source)) return
      const { platform, authorName, authorUsername } = message
      const key = `${platform}:${(authorUsername || authorName).trim().toLowerCase()}`
      if (spokenWelcomes.has(key) || isKnownChatBot(authorName, customBots())) return
      const name = speech.names.safeViewerName(authorName, authorUsername ? [authorUsername] : [])
      if (!name || name === unnamedViewer) return
      // Remembered even if this welcome is dropped later: by then it would come too late.
      spokenWelcomes.add(key)
      if (spokenWelcomes.size > MOST_REMEMBERED) spokenWelcomes.delete(spokenWelcomes.values().next().value!)
      scheduleSave()
      pending.set(key, { message, name, queuedAt: performance.now(), scope: view.scope() })
      trim()
      parts.welcomed(name, platform, source)
      scheduleFlush(COLLECTING)
    },
    dropPending(unwanted) {
      for (const [key, { name }] of pending) if (unwanted(name)) pending.delete(key)
    },
    moderate(removal) {
      for (const [key, { message }] of pending) if (chatRemovedBy(removal, message)) pending.delete(key)
    },
    forgetHistory() {
      reset()
      spokenWelcomes = new Set()
      try {
        if (historyKey) storage.removeItem(historyKey)
      } catch {
        // If the storage refuses, the old names stay and those viewers aren't greeted again.
      }
    },
  }
}

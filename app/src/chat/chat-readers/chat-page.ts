import { normalizeProfile } from '../../base/account/tavrin-profile.ts'
import { isRecord, list, record, text, type UnknownRecord, wholeNumber } from '../../base/core/normalize.ts'
import type { PlatformId } from '../../base/core/platforms.ts'
import type { Profile } from '../../base/core/service-contract.ts'
import {
  type ChatLine,
  type ChatModerationEvent,
  normalizeChatLine,
  normalizeChatModerationEvent,
} from './chat-message.ts'
import { REPLAY_WINDOW } from './chat-poll-policy.ts'

const MOST_REMOVALS = 2000
const LONGEST_TOKEN = 500

/** One answer to a poll. */
export interface ChatPage {
  lines: ChatLine[]
  /** How many lines the service handed out, with those that can't be read. */
  size: number
  removals: ChatModerationEvent[]
  /** Empty when the service named none; the reader then goes on with the one that it has. */
  nextPageToken: string
  /** Absent when the answer carried none. */
  profile?: Profile
  /** False while the creator has chat reading switched off. */
  reading: boolean
  pollingIntervalMillis: unknown
  teamControl: unknown
  serverInstanceId: string
  gapVersion: number
  /** Up to when another computer read this chat; 0 when the service doesn't say. */
  readBefore: number
}

/** Throws for an answer without a list of messages, such as the sign-in page of a hotel's network. */
export function normalizeChatPage(answer: UnknownRecord, platform: PlatformId): ChatPage {
  const { messages, profile } = answer
  if (!Array.isArray(messages)) throw new Error('The answer to a chat poll holds no messages.')
  return {
    // A reader remembers only so many lines, and would show any others again with the next page.
    lines: list(messages.slice(-REPLAY_WINDOW), REPLAY_WINDOW, (message) => normalizeChatLine(message, platform)),
    size: messages.length,
    removals: list(answer.moderationEvents, MOST_REMOVALS, normalizeChatModerationEvent),
    nextPageToken: text(answer.nextPageToken, LONGEST_TOKEN),
    profile: isRecord(profile) ? normalizeProfile(profile) : undefined,
    reading: record(profile).chatReaderEnabled !== false,
    pollingIntervalMillis: answer.pollingIntervalMillis,
    teamControl: answer.teamControl,
    serverInstanceId: text(answer.serverInstanceId, 100),
    gapVersion: wholeNumber(answer.gapVersion, 0, Number.MAX_SAFE_INTEGER, 0),
    readBefore: wholeNumber(answer.readBefore, 0, Number.MAX_SAFE_INTEGER, 0),
  }
}

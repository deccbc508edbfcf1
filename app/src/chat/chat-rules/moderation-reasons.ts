/*
 * Judges one chat message by the creator's settings and lists what speaks against it. Settings
 * that are missing or off end it first, then an exempt sender, and only then is the text tested.
 * The tests don't depend on one another, so one message can have several reasons, in the order of
 * the table. Nothing is kept between calls.
 */
import type { ModerationSettings } from '../../base/core/service-contract.ts'
import type { ChatClassification } from './chat-classifier.ts'
import { isPromotionalSpam } from './promotional-spam.ts'
import { isFromCreator, isSenderIn, type Sender } from './sender-names.ts'

export type ModerationReason =
  | 'link'
  | 'unsolicited promotion'
  | 'promotional account follow-up'
  | 'repeated characters'
  | 'excessive capitals'
  | 'blocked phrase'

/** What is judged of a message. */
interface JudgedMessage extends Sender, Pick<ChatClassification, 'blockedPhraseMatched'> {
  message: string
  roles?: readonly string[]
  /** Its sender advertised earlier in this stream. */
  promotionFollowUp?: boolean
}

/**
 * The lookahead keeps “example.community” from matching through its “.com”. Without a `g` flag,
 * `test` keeps no position, so other modules can share this pattern.
 */
export const link = /https?:\/\/|www\.|(?<![a-z0-9-])[a-z0-9-]+\.(?:com|net|org|gg|io)(?![a-z0-9_])/i
const FEWEST_CAPITALS = 12

/**
 * Only A to Z count: “STOP DOING THAT” has 13 letters and shouts, “WHY???” has three and doesn't.
 */
function shouts(text: string): boolean {
  const letters = text.replace(/[^A-Za-z]/g, '')
  return letters.length >= FEWEST_CAPITALS && letters === letters.toUpperCase()
}

/** What the creator's moderation settings find against a message; nothing against the creator and trusted senders. */
export function moderationReasons(
  message: JudgedMessage,
  settings: Partial<ModerationSettings> | undefined,
): ModerationReason[] {
  if (!settings || settings.mode === 'off') return []
  if (isFromCreator(message) || isSenderIn(settings.trustedUsers, message)) return []

  const { message: text } = message
  const { blockLinks = false, mode } = settings
  // A setting left undefined counts as not found. Repetition takes eight equal characters in a
  // row, whatever their case.
  const found: [ModerationReason, boolean | undefined][] = [
    ['link', blockLinks && link.test(text)],
    ['unsolicited promotion', blockLinks && isPromotionalSpam(text)],
    ['promotional account follow-up', blockLinks && mode === 'automatic' && message.promotionFollowUp],
    ['repeated characters', settings.filterRepeatedCharacters && /(.)\1{7}/iu.test(text)],
    ['excessive capitals', settings.filterExcessiveCaps && shouts(text)],
    ['blocked phrase', settings.filterBlockedWords && message.blockedPhraseMatched],
  ]
  return found.filter(([, applies]) => applies).map(([reason]) => reason)
}

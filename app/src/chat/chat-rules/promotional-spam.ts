import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { record, type UnknownRecord } from '../../base/core/normalize.ts'
import { isFromCreator, isSenderIn, type Sender } from './sender-names.ts'

const LONGEST_INSPECTED = 4000
const MOST_PROMOTERS = 2000
const LONGEST_AUTHOR_ID = 256

/** Viewers who warn of such offers quote them. */
const warns = /\b(?:report|reported|reporting|scam|spam|block|avoid)\b/
const warnsOfIt = /\b(?:how|this|that|these|please|don't|do not|watch out|is)\b/

const domain = /\b[a-z0-9][a-z0-9-]{1,62}(?: ?(?:\.|\[dot\]|\(dot\)|\bdot\b) ?| )(?:com|net|org|gg|io|xyz|shop|site)\b/
const streamOffer =
  /\b(?:stream|streaming) (?:upgrades?|promotion|services?)\b|\b(?:grow|boost|increase) (?:your )?(?:stream|channel|audience)\b/
const salesCue = /\b(?:free|zero[- ]cost|cheap|buy|purchase|order|visit|check out|discount|offer|sale)\b/

const greeting = /^(?:hey|hi|hello)[,! ]+/
const audienceSale =
  /(?:^|[.!?] ?)(?:buy|sell|selling|purchase|order) (?:(?:cheap|real|live|more|new|instant|twitch|kick|tiktok|youtube) ){0,3}(?:follower|viewer|subscriber)s?\b/

/** Whether a message is an unsolicited advertisement for stream growth or for bought followers. */
export function isPromotionalSpam(message: string): boolean {
  const text = message
    .slice(0, LONGEST_INSPECTED)
    .normalize('NFKC')
    .toLowerCase()
    .replace(/[\u200b-\u200f\u2060\ufeff]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  if (warns.test(text) && warnsOfIt.test(text)) return false
  if (audienceSale.test(text.replace(greeting, ''))) return true
  return streamOffer.test(text) && salesCue.test(text) && domain.test(text)
}

function filtersPromotion({ mode, blockLinks, trustedUsers }: UnknownRecord, sender: Sender): boolean {
  return mode === 'automatic' && blockLinks === true && !isSenderIn(trustedUsers, sender)
}

export interface PromotionVerdict {
  /** Keep the message out of the stream's chat widget and the chat game queue. */
  omit: boolean
  /** Only because its sender advertised earlier. */
  followUp: boolean
}

export interface InspectedMessage extends Sender {
  /** Names the creator and the stream for which promoters are remembered. */
  scope: string
  platform: string
  authorId?: string
  roles?: readonly string[]
  fromCreator?: boolean
  message: string
  /** The creator's moderation settings. */
  preferences: unknown
}

export interface PromotionSessionFilter {
  reset(): void
  inspect(input: InspectedMessage): PromotionVerdict
}

function accountKey(platform: string, authorId: unknown): string {
  const id = typeof authorId === 'string' ? authorId.trim() : ''
  return id && id.length <= LONGEST_AUTHOR_ID ? `${platform}:${id}` : ''
}

/** Remembers for one stream who advertised, and hides whatever those accounts write after it. */
export function createPromotionSessionFilter(): PromotionSessionFilter {
  let current = ''
  const promoters = new Set<string>()

  return {
    reset() {
      current = ''
      promoters.clear()
    },
    inspect({ scope, platform, authorId, message, preferences, ...sender }) {
      if (scope !== current) {
        current = scope
        promoters.clear()
      }
      const isJudged = !isFromCreator(sender) && filtersPromotion(record(preferences), sender)
      if (!isJudged) return { omit: false, followUp: false }
      const key = accountKey(platform, authorId)
      if (promoters.has(key)) return { omit: true, followUp: true }
      if (!isPromotionalSpam(message)) return { omit: false, followUp: false }
      if (key) {
        promoters.add(key)
        forgetOldest(promoters, MOST_PROMOTERS)
      }
      return { omit: true, followUp: false }
    },
  }
}

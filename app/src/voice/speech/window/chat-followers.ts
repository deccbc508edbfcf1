import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'

/** The most lookups at once. Messages beyond that are not read aloud. */
const MOST_LOOKUPS = 20

const unknown =
  'Follower status could not be verified. Unverified messages stay visible and are skipped for speech. Check Twitch follower permission and the lookup limit.'
const unavailable = 'Follower verification is unavailable. Unverified messages stay visible and are skipped for speech.'

export interface ChatFollowersOptions {
  chatFollower(authorId: string, creatorId: string): Promise<{ follower?: boolean | null }>
  /** When any of these has changed since the question, the answer is ignored. */
  scope(): { creatorId: string; audience: unknown; stops: number }
  say(sentence: string): void
}

/** Asks Twitch whether a message's author follows the creator, and hands the message on when they do. */
export function createChatFollowers({ chatFollower, scope, say }: ChatFollowersOptions) {
  let lookups = 0
  /** The choice of the audience under which the latest trouble stands. */
  let troubled: unknown

  return async (message: TavrinChatMessage, verified: (message: TavrinChatMessage) => void): Promise<void> => {
    const { platform, authorId } = message
    const { creatorId, audience, stops } = scope()
    if (platform !== 'twitch' || !authorId || !creatorId || lookups >= MOST_LOOKUPS) return
    const current = () => {
      const now = scope()
      return now.creatorId === creatorId && now.audience === audience && now.stops === stops
    }
    const tell = (trouble: string) => {
      if (!trouble && troubled !== audience) return
      troubled = trouble ? audience : undefined
      say(trouble)
    }
    lookups += 1
    try {
      const { follower } = await chatFollower(authorId, creatorId)
      if (!current()) return
      tell(typeof follower === 'boolean' ? '' : unknown)
      if (follower) verified({ ...message, isFollower: true })
    } catch {
      if (current()) tell(unavailable)
    } finally {
      lookups -= 1
    }
  }
}

import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'

/** So many questions may be on their way at once; whoever writes meanwhile stays unverified. */
const MOST_LOOKUPS = 20

const unknown =
  'Follower status could not be verified. Unverified messages stay visible and are skipped for speech. Check Twitch follower permission and the lookup limit.'
const unavailable = 'Follower verification is unavailable. Unverified messages stay visible and are skipped for speech.'

export interface ChatFollowersOptions {
  chatFollower(authorId: string, creatorId: string): Promise<{ follower?: boolean | null }>
  /** The creator, the audience as it was last chosen, and the stops of all speech: an older answer counts no more. */
  scope(): { creatorId: string; audience: unknown; stops: number }
  say(sentence: string): void
}

/** Asks Twitch whether a message's author follows the creator, and hands the message on when they do. */
export function createChatFollowers({ chatFollower, scope, say }: ChatFollowersOptions) {
  let lookups = 0

  return async (message: TavrinChatMessage, verified: (message: TavrinChatMessage) => void): Promise<void> => {
    const { platform, authorId } = message
    const { creatorId, audience, stops } = scope()
    if (platform !== 'twitch' || !authorId || !creatorId || lookups >= MOST_LOOKUPS) return
    const current = () => {
      const now = scope()
      return now.creatorId === creatorId && now.audience === audience && now.stops === stops
    }
    lookups += 1
    try {
      const { follower } = await chatFollower(authorId, creatorId)
      if (!current()) return
      if (follower) verified({ ...message, isFollower: true })
      else if (follower !== false) say(unknown)
    } catch {
      if (current()) say(unavailable)
    } finally {
      lookups -= 1
    }
  }
}

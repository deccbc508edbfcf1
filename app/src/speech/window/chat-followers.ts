import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'

/** So many questions may be on their way at once; whoever writes meanwhile stays unverified. */
const MOST_LOOKUPS = 20

const unknown =
  'Follower status could not be verified. Unverified messages stay visible and are skipped for speech. Check Twitch follower permission and the lookup limit.'
const unavailable = 'Follower verification is unavailable. Unverified messages stay visible and are skipped for speech.'

export interface ChatFollowersParts {
  chatFollower(authorId: string, creatorId: string): Promise<{ follower?: boolean | null }>
  /** The creator, and the audience as it was last chosen: an answer counts only for the ones it was asked for. */
  scope(): { creatorId: string; audience: unknown }
  say(sentence: string): void
}

/** Asks Twitch whether a message's author follows the creator, and hands the message on when they do. */
export function createChatFollowers({ chatFollower, scope, say }: ChatFollowersParts) {
  let lookups = 0

  return async (message: TavrinChatMessage, verified: (message: TavrinChatMessage) => void): Promise<void> => {
    const { platform, authorId } = message
    const { creatorId, audience } = scope()
    if (platform !== 'twitch' || !authorId || !creatorId || lookups >= MOST_LOOKUPS) return
    const current = () => scope().creatorId === creatorId && scope().audience === audience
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

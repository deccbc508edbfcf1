import { authorOf, chatRemovedBy, type RemovableMessage, type Removal } from '@qiv/events/chat-moderation'
import { keepNewest } from '../../base/core/forget-oldest.ts'

const MOST_REMOVALS = 2000

function targetOf({ platform, kind, messageId, authorId }: Removal): string {
  return [platform, kind, messageId ?? authorId].join(':')
}

/** What platforms confirmed as removed, so that a message which arrives late is neither shown nor spoken. */
export class ChatRemovals {
  /** Found by what each one removes: every new message is looked up, and a raid can end in a thousand bans. */
  readonly #removals = new Map<string, Removal>()

  remember(removal: Removal): void {
    const target = targetOf(removal)
    const known = this.#removals.get(target)
    if (known && Date.parse(known.occurredAt) > Date.parse(removal.occurredAt)) return
    keepNewest(this.#removals, target, removal, MOST_REMOVALS)
  }

  has(message: RemovableMessage): boolean {
    const { platform, id } = message
    const targets = [`${platform}:message:${id}`, `${platform}:user:${authorOf(message)}`, `${platform}:clear:`]
    return targets.some((target) => {
      const removal = this.#removals.get(target)
      return removal !== undefined && chatRemovedBy(removal, message)
    })
  }

  forget(): void {
    this.#removals.clear()
  }
}

import { Listeners } from '../../../base/core/listeners.ts'
import { remembered } from '../../../base/core/remembered.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { type ChatAudience, chatAudience, saveChatAudience } from '../chat-audience.ts'

/** Whose chat the creator who is connected has read aloud. */
export interface CreatorAudience {
  /** The same object until another choice, or another creator, is in force. */
  readonly current: ChatAudience
  /** Throws when the choice can't be kept; the old one stays then. */
  save(audience: ChatAudience): void
  readonly saved: Listeners<void>
}

export function createCreatorAudience(status: StatusView, storage: Storage = localStorage): CreatorAudience {
  const saved = new Listeners<void>()
  const load = () => remembered((creatorId: string) => chatAudience(storage, creatorId))
  let audienceOf = load()
  return {
    get current() {
      return audienceOf(status.creator)
    },
    save(audience) {
      saveChatAudience(storage, status.creator, audience)
      audienceOf = load()
      void saved.tell()
    },
    saved,
  }
}

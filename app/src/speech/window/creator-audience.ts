import { remembered } from '../../core/remembered.ts'
import type { StatusView } from '../../window-shell/window/index.ts'
import { type ChatAudience, chatAudience, saveChatAudience } from '../chat-audience.ts'

/** Whose chat the creator who is connected has read aloud. */
export interface CreatorAudience {
  /** The same object until another choice, or another creator, is in force. */
  readonly current: ChatAudience
  /** Throws when the choice can't be kept; the old one stays then. */
  save(audience: ChatAudience): void
  onSave(listener: () => void): void
}

export function createCreatorAudience(status: StatusView, storage: Storage = localStorage): CreatorAudience {
  const listeners: (() => void)[] = []
  const load = () => remembered((creatorId: string) => chatAudience(storage, creatorId))
  let audienceOf = load()
  return {
    get current() {
      return audienceOf(status.creator)
    },
    save(audience) {
      saveChatAudience(storage, status.creator, audience)
      audienceOf = load()
      for (const listener of listeners) listener()
    },
    onSave: (listener) => void listeners.push(listener),
  }
}

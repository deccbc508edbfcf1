import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { chatViewer } from '../../../chat/chat-readers/chat-viewer.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { Viewer } from '../../../chat/chat-rules/viewer.ts'
import { UNTOLD } from '../giveaway-answers.ts'

const MOST = 10_000

export type EntrantJudge = Pick<StreamWords, 'name' | 'posted' | 'isRemoved' | 'state'>

const accountOf = ({ platform, id, account }: Viewer) => [platform, id || account].join(':')
const keyOf = (name: string) => name.trim().toLowerCase()

/**
 * Who entered in the chats that this computer reads. Where the service tells names alone, this says whose they are, unless
 * several viewers entered under one name: a ban of one must not cost another the prize.
 */
export class Entrants {
  readonly #viewers = new Map<string, Viewer | 'several'>()

  entered(line: TavrinChatMessage): void {
    const viewer = { ...chatViewer(line), at: new Date().toISOString() }
    const key = keyOf(viewer.name)
    const known = this.#viewers.get(key)
    const isOther = known === 'several' || (known && accountOf(known) !== accountOf(viewer))
    keepNewest(this.#viewers, key, isOther ? 'several' : viewer, MOST)
  }

  forget(): void {
    this.#viewers.clear()
  }

  /** The judge of those whom the service names. */
  judge(words: EntrantJudge): EntrantJudge {
    const whose = (viewer: Viewer): Viewer => {
      const known = viewer.platform === UNTOLD && this.#viewers.get(keyOf(viewer.name))
      return known && known !== 'several' ? { ...known, name: viewer.name } : viewer
    }
    const named = (who: Viewer | string) => (typeof who === 'string' ? who : whose(who))
    return {
      get state() {
        return words.state
      },
      name: (who) => words.name(named(who)),
      posted: (who) => words.posted(named(who)),
      isRemoved: (viewer) => words.isRemoved(whose(viewer)),
    }
  }
}

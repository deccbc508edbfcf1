import type { PlatformId } from '../../../base/core/platforms.ts'
import type { BridgeStatus } from '../../../base/core/status.ts'
import { element, setState, show } from '../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import { chatStanding, chatsStarted } from '../../../chat/chat-readers/chats-being-read.ts'
import { readerFailureNote } from '../reader-failures.ts'

export interface SessionNote {
  readonly root: HTMLElement
  /** Says one more thing that went wrong, for as long as it is true. */
  add(sentence: string, stillTrue?: () => boolean): void
  /** Says what went well without the creator's doing. */
  tell(sentence: string): void
  /** Says why a reader didn't start, for as long as it is off. */
  readerFailed(platform: PlatformId, sentence: string): void
  clear(): void
}

/** The line beside the session's button that says what went wrong, or what happened by itself. Else it isn't there. */
export function createSessionNote(status: StatusView): SessionNote {
  const root = element('p', {
    id: 'streamSessionStatus',
    class: 'state headerNotice',
    role: 'status',
    hidden: true,
  })
  const failures = new Map<PlatformId, string>()
  const said = new Map<string, () => boolean>()
  let news = ''

  /** The header says how the chats stand that run or are tried again, so they aren't named here as well. */
  function forgetTold(current: BridgeStatus): void {
    for (const platform of chatsStarted(current)) {
      const runs = current.activePlatforms.includes(platform)
      if (runs || chatStanding(platform, current) !== 'connecting') failures.delete(platform)
    }
  }

  function render(): void {
    if (status.current) forgetTold(status.current)
    for (const [sentence, stillTrue] of said) if (!stillTrue()) said.delete(sentence)
    const trouble = [...said.keys(), readerFailureNote(failures)].filter(Boolean).join(' ')
    setState(root, trouble ? 'waiting' : 'good', trouble || news)
    show(root, root.textContent !== '')
  }

  status.draw(render)
  return {
    root,
    add(sentence, stillTrue = () => true) {
      said.set(sentence, stillTrue)
      render()
    },
    readerFailed(platform, sentence) {
      failures.set(platform, sentence)
      render()
    },
    tell(sentence) {
      news = sentence
      render()
    },
    clear() {
      news = ''
      said.clear()
      failures.clear()
      render()
    },
  }
}

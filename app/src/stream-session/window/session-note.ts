import { chatsMissing } from '../../chat-readers/chats-being-read.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { BridgeStatus } from '../../core/status.ts'
import { element, setText, show } from '../../page-tools/window/index.ts'
import type { StatusView } from '../../window-shell/window/index.ts'
import { readerFailureNote } from '../reader-failures.ts'

export interface SessionNote {
  readonly root: HTMLElement
  /** Says one more thing that went wrong, for as long as it is true. */
  add(sentence: string, stillTrue?: () => boolean): void
  /** Says why a reader didn't start, for as long as it is off. */
  readerFailed(platform: PlatformId, sentence: string): void
  clear(): void
}

/** The line beside the session's button that says what went wrong. While all is well it isn't there. */
export function createSessionNote(status: StatusView): SessionNote {
  const root = element('p', {
    id: 'streamSessionStatus',
    class: 'state waiting headerNotice',
    role: 'status',
    hidden: true,
  })
  const failures = new Map<PlatformId, string>()
  const said = new Map<string, () => boolean>()

  /** The header names the chats that the main process tries again, so they aren't named here as well. */
  function forgetTold(current: BridgeStatus): void {
    for (const platform of [...current.activePlatforms, ...chatsMissing(current)]) failures.delete(platform)
  }

  function render(): void {
    if (status.current) forgetTold(status.current)
    for (const [sentence, stillTrue] of said) if (!stillTrue()) said.delete(sentence)
    setText(root, [...said.keys(), readerFailureNote(failures)].filter(Boolean).join(' '))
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
    clear() {
      said.clear()
      failures.clear()
      render()
    },
  }
}

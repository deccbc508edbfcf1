import type { PlatformId } from '../../core/platforms.ts'
import { element, setText, show } from '../../page-tools/window/index.ts'
import type { StatusView } from '../../window-shell/window/index.ts'
import { readerFailureNote } from '../reader-failures.ts'

export interface SessionNote {
  readonly root: HTMLElement
  /** The readers that could not start and are still off. */
  readonly failedReaders: PlatformId[]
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

  function render(): void {
    for (const [sentence, stillTrue] of said) if (!stillTrue()) said.delete(sentence)
    for (const platform of status.current?.activePlatforms ?? []) failures.delete(platform)
    setText(root, [...said.keys(), readerFailureNote(failures)].filter(Boolean).join(' '))
    show(root, root.textContent !== '')
  }

  status.draw('header', render)
  return {
    root,
    get failedReaders() {
      return [...failures.keys()]
    },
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

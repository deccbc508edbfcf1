import { chatsMissing } from '../../chat-readers/chats-being-read.ts'
import type { PlatformId } from '../../core/platforms.ts'
import type { ChatReaderHealth } from '../../core/status.ts'
import { element, setText, show } from '../../page-tools/window/index.ts'
import type { StatusView } from '../../window-shell/window/index.ts'
import { readerFailureNote } from '../reader-failures.ts'

const NOT_STARTED = 'This chat could not be started yet. The app tries again by itself.'

/** A reader that is off rests for a reason that it names; any other is just being tried again. */
function whyMissing(health: ChatReaderHealth | undefined): string {
  return health?.state === 'off' ? health.detail : NOT_STARTED
}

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

  /** The main process tries these again, and knows of them also after the window was loaded anew. */
  function stillMissing(): Map<PlatformId, string> {
    const { current } = status
    for (const platform of current?.activePlatforms ?? []) failures.delete(platform)
    const missing = new Map<PlatformId, string>()
    for (const platform of current ? chatsMissing(current) : []) {
      missing.set(platform, whyMissing(current?.readerHealth[platform]))
    }
    return new Map([...missing, ...failures])
  }

  function render(): void {
    for (const [sentence, stillTrue] of said) if (!stillTrue()) said.delete(sentence)
    setText(root, [...said.keys(), readerFailureNote(stillMissing())].filter(Boolean).join(' '))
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

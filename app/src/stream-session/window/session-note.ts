import type { PlatformId } from '../../core/platforms.ts'
import type { StatusView } from '../../window-shell/window/index.ts'
import { createStatusLine } from '../../window-shell/window/index.ts'
import { readerFailureNote } from '../reader-failures.ts'

export interface SessionNote {
  readonly root: HTMLElement
  /** Replaces everything that was said before. */
  say(sentence: string): void
  /** Says why a reader didn't start, for as long as it is off. */
  readerFailed(platform: PlatformId, sentence: string): void
}

/** The line beside the session's button that says what went wrong. While all is well it isn't there. */
export function createSessionNote(status: StatusView): SessionNote {
  const line = createStatusLine('streamSessionStatus')
  const failures = new Map<PlatformId, string>()
  let said = ''

  function render(): void {
    for (const platform of status.current?.activePlatforms ?? []) failures.delete(platform)
    line.say([said, readerFailureNote(failures)].filter(Boolean).join(' '), 'waiting')
  }

  status.draw('header', render)
  return {
    root: line.root,
    say(sentence) {
      said = sentence
      failures.clear()
      render()
    },
    readerFailed(platform, sentence) {
      failures.set(platform, sentence)
      render()
    },
  }
}

import type { StateName } from './dom.ts'
import { createStatusLine } from './pieces.ts'

/** Milliseconds until the line clears itself. Trouble stays longer, for a creator who is busy with a game. */
const GOOD_NEWS = 8000
const OTHER_NEWS = 60_000

/**
 * For how long, in milliseconds, what came of a press stays in sight: twice the time that it takes to read, for somebody
 * who plays.
 */
export const readingTime = (sentence: string) => Math.max(6000, 250 * sentence.length)

export interface FadingLine {
  readonly root: HTMLElement
  say(sentence: string, state?: StateName): void
}

/** A status line that clears itself. */
export function createFadingLine(id: string, goodNews = GOOD_NEWS): FadingLine {
  const { root, say } = createStatusLine(id)
  let fading: ReturnType<typeof setTimeout> | undefined
  return {
    root,
    say(sentence, state = 'quiet') {
      clearTimeout(fading)
      fading = setTimeout(() => say(''), state === 'good' || state === 'quiet' ? goodNews : OTHER_NEWS)
      say(sentence, state)
    },
  }
}

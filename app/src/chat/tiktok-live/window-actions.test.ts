/*
 * Runs the window actions against a make-believe reader and compares both the answer and the calls
 * made, in order. Each case names an action and a situation, and expects the answer first and then
 * the recorded steps.
 */
import { expect, test } from 'vitest'
import { runDirectTikTokNavigation } from './window-actions.ts'

interface Situation {
  reading?: boolean
  /** A start that goes through all the same may leave TikTok off. */
  starts?: boolean | 'fails'
  /**
   * 'fails' makes the lookup reject, which must count as not signed in and lead to the sign-in
   * window.
   */
  signedIn?: boolean | 'fails'
}

async function ask(action: unknown, { reading = false, starts = true, signedIn = false }: Situation) {
  // Records start and navigate only; the sign-in lookup leaves no trace, so [true] alone means the
  // window was left as it was.
  const done: string[] = []
  let running = reading
  const answer = await runDirectTikTokNavigation(action, {
    reading: () => running,
    // Reading changes only here. With starts false the call succeeds but reading stays off, so the
    // second check must answer false.
    async start() {
      done.push('start')
      if (starts === 'fails') throw new Error('Enter your TikTok handle first.')
      running = starts
    },
    navigate(wanted) {
      done.push(wanted)
      return true
    },
    async signedIn() {
      if (signedIn === 'fails') throw new Error('The cookies can’t be read.')
      return signedIn
    },
  })
  return [answer, ...done]
}

// The object whose toString gives 'show' must be refused: actions are compared strictly, without
// conversion to text.
test.each<[unknown, Situation, unknown[]]>([
  ['show', {}, [true, 'start', 'show']],
  ['room', { reading: true }, [true, 'room']],
  ['sign-in-if-needed', {}, [true, 'start', 'sign-in']],
  ['sign-in-if-needed', { reading: true, signedIn: true }, [true]],
  ['sign-in-if-needed', { reading: true, signedIn: 'fails' }, [true, 'sign-in']],
  ['hide', {}, [true]],
  ['show', { starts: 'fails' }, [false, 'start']],
  ['show', { starts: false }, [false, 'start']],
  ['forget-sign-in', { reading: true }, [false]],
  [{ toString: () => 'show' }, {}, [false]],
])('%j with %j', async (action, situation, expected) => {
  expect(await ask(action, situation)).toEqual(expected)
})

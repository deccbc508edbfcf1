/*
 * Runs the wheel reminder against a hand-made bridge and trouble list, so no window or service is
 * needed. `begin` keeps the function that the wheel hands to `provide`, which lets `trouble()`
 * read the current trouble at any moment, and `asked` records the calls of `showGiveaway`.
 */
import { expect, test } from 'vitest'
import type { CounterTrouble } from '../../../support/support-feed/window/index.ts'
import type { GiveawayQuickState } from '../bridge.ts'
import { UnseenWheel } from './unseen-wheel.ts'

function begin(answer: () => Promise<GiveawayQuickState>) {
  let read = (): CounterTrouble | undefined => undefined
  const asked: string[] = []
  const bridge = {
    giveawayQuickState: answer,
    async showGiveaway() {
      asked.push('show')
    },
  }
  const troubles = {
    provide(trouble: typeof read) {
      read = trouble
      return () => {}
    },
  }
  return { wheel: new UnseenWheel(bridge, troubles), trouble: () => read(), asked }
}

test('a stream that begins without the wheel of an open giveaway says so until it is shown', async () => {
  const { wheel, trouble, asked } = begin(async () => ({ chatStatus: '', hidden: true }))
  expect(trouble()).toBeUndefined()
  await wheel.look()
  await trouble()!.mend()
  expect([asked, trouble()]).toEqual([['show'], undefined])
})

test('nothing is said of a wheel that is seen, that nobody knows of, or that was another creator’s', async () => {
  const answer = Promise.withResolvers<GiveawayQuickState>()
  const late = begin(() => answer.promise)
  const looked = late.wheel.look()
  // `forget` raises the turn while the answer is still pending, so the `hidden: true` that arrives
  // next is dropped.
  late.wheel.forget()
  answer.resolve({ chatStatus: '', hidden: true })
  await looked
  const seen = begin(async () => ({ chatStatus: '', hidden: false }))
  // `look` catches the rejection, and a missing state counts as not hidden.
  const away = begin(() => Promise.reject(new Error('The service is away.')))
  await Promise.all([seen.wheel.look(), away.wheel.look()])
  expect([late, seen, away].map(({ trouble }) => trouble())).toEqual([undefined, undefined, undefined])
})

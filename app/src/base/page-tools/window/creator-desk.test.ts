/*
 * Checks which late or failed answers may change a desk. Requests stay open as promises that the
 * test settles by hand, in whatever order it needs. `load` and `act` share one `ask`, so `asked`
 * holds both kinds in the order they were sent.
 */
import { expect, test } from 'vitest'
import { CreatorDesk } from './creator-desk.ts'

function openDesk() {
  let creator = 'ada'
  const asked: PromiseWithResolvers<string>[] = []
  const ask = () => {
    const answer = Promise.withResolvers<string>()
    asked.push(answer)
    return answer.promise
  }
  const desk = new CreatorDesk<string, string>({
    creator: () => creator,
    load: ask,
    act: ask,
    notLoaded: 'Not loaded.',
    notDone: 'Not confirmed.',
  })
  return {
    desk,
    asked,
    become(next: string) {
      creator = next
      desk.creatorChanged()
    },
  }
}

test('what was asked before an action, or for another creator, changes nothing', async () => {
  const { desk, asked, become } = openDesk()
  const reading = desk.load()
  const acting = desk.act('open')
  // The action is answered before the older reading. Starting it raised `#news`, so the reading's
  // "closed" no longer counts as current and "open" stays.
  asked[1]!.resolve('open')
  await acting
  asked[0]!.resolve('closed')
  await reading
  expect(desk.state).toBe('open')

  const late = desk.act('call')
  become('bob')
  asked[2]!.resolve('of Ada')
  expect(await late).toBeUndefined()
  expect([desk.state, desk.ready]).toEqual([undefined, false])
})

test('after a lost answer nothing can be pressed until it is known how things stand, and the reason stays', async () => {
  const { desk, asked } = openDesk()
  desk.take('open')
  const acting = desk.act('call')
  // Returns before sending anything because the desk is busy, hence the single entry in `asked`
  // below.
  expect(await desk.act('call')).toBeUndefined()
  asked[0]!.reject(new TypeError('fetch failed'))
  await acting
  expect([desk.ready, desk.trouble, asked.length]).toEqual([false, 'Not confirmed.', 1])
  const reading = desk.load()
  asked[1]!.resolve('open')
  await reading
  // A reading makes the desk sure again but keeps the trouble of an action, which is cleared when
  // the next action starts.
  expect([desk.ready, desk.trouble]).toEqual([true, 'Not confirmed.'])
})

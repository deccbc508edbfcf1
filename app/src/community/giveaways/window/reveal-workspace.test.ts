/*
 * Checks the reveal workspace with answers that the test gives by hand. `load` stores its
 * resolvers in `answers`, so a test decides which opening is answered first, and the fake preview
 * writes what it is asked to do into `played`. The creator is a plain variable, which a test can
 * change between an opening and a save.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import type { GiveawayRevealStyle } from '../giveaway-reveal.ts'
import { createRevealWorkspace } from './reveal-workspace.ts'

const played: string[] = []
let creator = 'ada'
let answers: ((style: GiveawayRevealStyle) => void)[] = []
const save = vi.fn(async () => {})

function open() {
  const workspace = createRevealWorkspace({
    creator: () => creator,
    // The index is the order of the load calls. An opening without a creator loads nothing and
    // adds no entry.
    load: () => new Promise((resolve) => answers.push(resolve)),
    save,
    preview: {
      root: document.createElement('div'),
      play: (style) => played.push(style),
      playCrowd: (...crowd) => played.push(crowd.join(' ')),
      clear: () => played.push('cleared'),
    },
    estimate: async () => ({ entries: 40, spinSeconds: 10 }),
  })
  const { root } = workspace
  const button = (label: string) => [...root.querySelectorAll('button')].find((each) => each.textContent === label)!
  const words = () => root.querySelector('#giveawayRevealStatus')!.textContent
  const choose = (style: string) => root.querySelector<HTMLInputElement>(`[value="${style}"]`)!.click()
  const chosen = () => root.querySelector<HTMLInputElement>('input:checked')?.value
  return { ...workspace, button, words, choose, chosen }
}

beforeEach(() => {
  creator = 'ada'
  answers = []
  // Emptied in place, because the fake preview goes on pushing to this same array.
  played.length = 0
  save.mockReset()
})

test('shows the saved style and saves another', async () => {
  const { show, button, words, choose, chosen } = open()
  const shown = show()
  expect([words(), button('Save reveal').disabled]).toEqual(['Loading…', true])
  answers[0]!('shuffle')
  await shown
  expect([chosen(), words()]).toEqual(['shuffle', ''])
  choose('standing')
  button('Save reveal').click()
  await vi.waitFor(() => expect(words()).toBe('Saved for this creator. The next draw uses this reveal.'))
  expect(save).toHaveBeenCalledWith('ada', 'standing')
})

test('a second opening keeps its style when the first one answers late', async () => {
  const { show, chosen } = open()
  const both = [show(), show()]
  // The later opening is answered first. When the first one's `simple` follows, its version is out
  // of date and the choice stays.
  answers[1]!('vault')
  answers[0]!('simple')
  await Promise.all(both)
  expect(chosen()).toBe('vault')
})

test('nothing is saved for somebody else, whose own style is shown instead', async () => {
  const { show, button, words, chosen } = open()
  const shown = show()
  answers[0]!('vault')
  await shown
  creator = 'bo'
  // The click runs as far as the second load without waiting, so `answers[1]` exists on the next
  // line.
  button('Save reveal').click()
  answers[1]!('simple')
  await vi.waitFor(() => expect(chosen()).toBe('simple'))
  expect(save).not.toHaveBeenCalled()
  creator = ''
  // Settles without an answer from the test, since nothing is loaded for an empty creator.
  await show()
  expect(words()).toBe('Preview a style privately. Choose a creator before saving.')
  expect(button('Save reveal').disabled).toBe(true)
})

test('the wheel has its preview elsewhere', async () => {
  const { show, button, choose } = open()
  // Left unanswered on purpose: previews work before a saved style has arrived.
  void show()
  choose('vault')
  button('Preview privately').click()
  expect(played.at(-1)).toBe('vault')
  choose('wheel')
  button('Preview privately').click()
  expect(played.at(-1)).toBe('cleared')
  // Lets the estimate arrive. In `wheel 10 10` the first number is the crowd and the second its
  // spin seconds, which would be missing without this wait.
  await wait(0)
  button('Test with a pretend crowd').click()
  expect(played.at(-1)).toBe('wheel 10 10')
})

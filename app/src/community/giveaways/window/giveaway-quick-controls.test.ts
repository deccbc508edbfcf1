/*
 * Tests the quick controls through their buttons and sentences, with the calls to the main process
 * replaced by mocks. `card()` keeps the creator and the giveaway in one `now` object that the
 * mocks read late, so a test can change either while a call is running. Most of the cases turn on
 * order: double clicks, late answers and failures.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { Giveaway } from '../../../base/core/service-contract.ts'
import type { GiveawayQuickState } from '../bridge.ts'
import { GiveawayQuickControls, type QuickControlsOptions } from './giveaway-quick-controls.ts'

// Every card is attached to the same document body, so it is emptied before the next test.
afterEach(() => document.body.replaceChildren())

function card(giveaway?: Partial<Giveaway>) {
  const now = { creator: 'ann', giveaway }
  const deps = {
    creator: () => now.creator,
    onStream: () => undefined,
    besideAnother: () => false,
    load: vi.fn(async () => ({ giveaway: now.giveaway ?? null, chatStatus: '' }) as unknown as GiveawayQuickState),
    start: vi.fn<QuickControlsOptions['start']>(async ({ prizeName, keyword }) => {
      // The opened giveaway is kept, because the controls load again after an action and have to
      // find it collecting.
      now.giveaway = { prizeName, keyword, status: 'collecting' }
    }),
    editSetup: vi.fn(),
    spin: vi.fn<() => Promise<unknown>>(async () => {}),
    hide: vi.fn(async () => {}),
  }
  const controls = new GiveawayQuickControls(deps)
  document.body.append(controls.root)
  // Found by the whole text, since the buttons have no ids; the `!` means that a misspelt name
  // fails at its first use.
  const button = (name: string) =>
    [...controls.root.querySelectorAll('button')].find(({ textContent }) => textContent === name)!
  return {
    ...deps,
    now,
    controls,
    prize: controls.root.querySelector<HTMLInputElement>('[name=prizeName]')!,
    // `Working…` stands on the card while an action runs. The click sets it before this wait
    // begins, so its absence means that the action has ended.
    press: async (name: string) => {
      button(name).click()
      await vi.waitFor(() => expect(controls.root.textContent).not.toContain('Working…'))
    },
    // Names the buttons that can be pressed, in this fixed order, which the expected lists have to
    // follow.
    open: () =>
      ['Refresh giveaway', 'Spin wheel', 'Open entries', 'Hide wheel from stream'].filter(
        (name) => !button(name).disabled,
      ),
    says: (sentence: string) => controls.root.textContent!.includes(sentence),
  }
}

// Entries can be opened when there is no giveaway or a closed one, and the wheel can be spun while
// one is collecting. A paused giveaway allows neither: it is still active, yet takes no draw.
// Recovery blocks the draw even while collecting.
test.each<[Partial<Giveaway> | undefined, line: string, open: string[]]>([
  [undefined, 'No active giveaway.', ['Refresh giveaway', 'Open entries', 'Hide wheel from stream']],
  [{ status: 'collecting' }, 'a mug · !mug · collecting', ['Refresh giveaway', 'Spin wheel', 'Hide wheel from stream']],
  [{ status: 'paused' }, 'a mug · !mug · paused', ['Refresh giveaway', 'Hide wheel from stream']],
  [{ status: 'closed' }, 'a mug · !mug · closed', ['Refresh giveaway', 'Open entries', 'Hide wheel from stream']],
  [
    { status: 'collecting', recoveryRequired: true },
    'a mug · !mug · Needs recovery',
    ['Refresh giveaway', 'Hide wheel from stream'],
  ],
])('with the giveaway %o the creator can do what it allows', async (giveaway, line, open) => {
  const { controls, says, open: opened } = card(giveaway && { prizeName: 'a mug', keyword: '!mug', ...giveaway })
  // Nothing can be pressed before the first refresh, as the card has no owner yet.
  expect(opened()).toEqual([])
  await controls.refresh()
  expect(says(line)).toBe(true)
  expect(opened()).toEqual(open)
})

test('two clicks in a row open one giveaway', async () => {
  const { controls, prize, press, start, says } = card()
  await controls.refresh()
  prize.value = ' a mug '
  // The form's own submission comes first and makes the card busy at once, so the click after it
  // finds the work already begun.
  controls.root.querySelector('form')!.requestSubmit()
  await press('Open entries')
  expect(start.mock.calls).toEqual([[{ prizeName: 'a mug', keyword: '!giveaway' }]])
  expect(says('Giveaway opened with your saved setup.')).toBe(true)
})

test('a double click draws one winner', async () => {
  const { controls, spin, press } = card({ prizeName: 'a mug', keyword: '!mug', status: 'collecting' })
  await controls.refresh()
  await press('Spin wheel')
  // `detail: 2` marks the second click of a double click. The first draw is over by now and the
  // button is free again, so it is the click's own count that has to stop it.
  controls.root.querySelector('.hurried')!.dispatchEvent(new MouseEvent('click', { detail: 2 }))
  expect(spin).toHaveBeenCalledTimes(1)
})

test('what comes late for another creator is not shown', async () => {
  const { controls, spin, now, says, open } = card({ prizeName: 'a mug', keyword: '!mug', status: 'collecting' })
  await controls.refresh()
  // A promise settled by hand keeps the draw unfinished while the creator changes.
  const drawn = Promise.withResolvers<unknown>()
  spin.mockReturnValue(drawn.promise)
  controls.root.querySelector<HTMLButtonElement>('.hurried')!.click()
  now.creator = 'bea'
  controls.clear()
  drawn.reject(new Error('Nobody has entered yet.'))
  // The rejection is awaited here, and one more turn is given, so that the controls have handled
  // it before the card is read.
  await drawn.promise.catch(() => {})
  await Promise.resolve()
  expect([says('Nobody has entered yet.'), says('No active giveaway.'), open()]).toEqual([false, true, []])
})

test('a failure is said in the main process’s words, and nothing can be drawn until a refresh', async () => {
  const { controls, spin, press, says, open } = card({ prizeName: 'a mug', keyword: '!mug', status: 'collecting' })
  await controls.refresh()
  spin.mockRejectedValue(new Error('Nobody has entered yet.'))
  await press('Spin wheel')
  // After a failure the state is unknown, which must not be shown as having no giveaway.
  expect([says('Nobody has entered yet.'), says('No active giveaway.')]).toEqual([true, false])
  // Refreshing and hiding need an owner but no known state, so they remain as the ways out.
  expect(open()).toEqual(['Refresh giveaway', 'Hide wheel from stream'])
  await press('Refresh giveaway')
  expect(open()).toContain('Spin wheel')
})

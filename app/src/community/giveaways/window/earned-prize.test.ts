/*
 * Checks that a prize earned by a goal is reported as given once, when a giveaway for it opens.
 * `earn` mounts the giveaways in a fake window, catches the callbacks that they register, and
 * hands over a prize with a `given` callback. The tests then play the events of the app: a
 * giveaway opens, another goal earns a prize, the creator or the modules change.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import { mountStreamTools } from '../../../evening/stream-tools/window/index.ts'
import type { StartGiveaway } from '../../../support/goals/window/earned-notice.ts'
import type { GiveawayOpened } from '../bridge.ts'
import { mountGiveaways } from './index.ts'

/** A goal has earned `prize`, and its creator presses “Start giveaway”. */
async function earn(prize: string) {
  const { shell, push } = openFakeWindow()
  let opened = (_: GiveawayOpened) => {}
  let start: StartGiveaway = () => {}
  const nothing = () => () => {}
  const bridge = {
    // This never settles, so a submitted form stays in the middle of opening, and only `opened`
    // can tell that the giveaway has begun.
    startGiveaway: () => new Promise(() => {}),
    giveawayQuickState: async () => ({ giveaway: null, chatStatus: '' }),
    onGiveawayOpened(listener: typeof opened) {
      opened = listener
      return () => {}
    },
    onGiveawayWinner: nothing,
    onGiveawayAnnouncement: nothing,
  }
  const goals = {
    provideGiveaway(given: StartGiveaway) {
      start = given
    },
  }
  const others = { chat: {}, speech: {}, stream: { atStart() {} }, troubles: { provide: () => () => {} } }
  const tools = mountStreamTools(shell, { bringForward() {} }, fakeLiveScreen(shell))
  mountGiveaways(shell, bridge as never, { ...others, tools, goals, editor: { unseen() {} } } as never)
  push({ paired: true, creatorId: 'ann' })
  shell.navigation.provide('feature-library', { panel: 'libraryPanel' })
  shell.navigation.openSidebarRoute('live')
  const given = vi.fn()
  start({ prize, label: 'Subs' } as never, given)
  // The prize has to reach the form before a test goes on.
  await vi.waitFor(() => expect(document.querySelector('[name=prizeName]')).toHaveProperty('value', prize))
  return {
    given,
    push,
    /** Another goal has earned one. */
    earn: (next: string, then: () => void) => start({ prize: next, label: 'Follows' } as never, then),
    start: () => start({ prize, label: 'Subs' } as never, given),
    route: () => shell.navigation.route,
    opened: (prizeName: string) => opened({ prizeName }),
  }
}

// "a mug" matches "A Mug!" although case and punctuation differ, and the second opening must not
// count again.
test('a prize that a goal earned counts as given once, whoever opened its giveaway and however they said it', async () => {
  const { given, opened } = await earn('A Mug!')
  opened('a hat')
  expect(given).not.toHaveBeenCalled()
  // As voice hears it.
  opened('a mug')
  opened('A Mug!')
  expect(given).toHaveBeenCalledTimes(1)
})

// With "A mug" as the next prize too, both goals have the same words, so one opening must settle
// the first goal alone.
test.each(['A hat', 'A mug'])(
  '“%s” waits in the form when it is earned while a mug’s entries are being opened',
  async (next) => {
    const { given, earn: earnNext, opened } = await earn('A mug')
    const form = document.querySelector<HTMLFormElement>('form:has([name=prizeName])')!
    // From here the first prize is on its way, and the next one may take the form without
    // replacing it.
    form.requestSubmit()
    const nextGiven = vi.fn()
    earnNext(next, nextGiven)
    opened('A mug')
    expect(given).toHaveBeenCalledTimes(1)
    expect(nextGiven).not.toHaveBeenCalled()
    expect(form.querySelector('input')!.value).toBe(next)
    opened(next)
    expect(nextGiven).toHaveBeenCalledTimes(1)
  },
)

// The second `start` comes after the module was disabled, so it must change the route instead of
// filling the form.
test('while giveaways are switched off, the notice leads to their switch', async () => {
  const { push, start, route } = await earn('A mug')
  push({
    paired: true,
    creatorId: 'ann',
    widgetModules: [{ id: 'giveaways', enabled: false, revision: '1', changedAt: null }],
  })
  start()
  expect(route()).toBe('feature-library')
})

// The prize stays with ann while ben is signed in: his opening is ignored, and hers still counts
// after the switch back.
test('another creator’s giveaway for the same prize gives nothing of it', async () => {
  const { given, opened, push } = await earn('🍕')
  push({ paired: true, creatorId: 'ben' })
  opened('🍕')
  push({ paired: true, creatorId: 'ann' })
  // Neither emoji has letters or digits. A comparison that dropped all other characters would take
  // the two prizes for the same.
  opened('🎁')
  expect(given).not.toHaveBeenCalled()
  opened('🍕')
  expect(given).toHaveBeenCalledTimes(1)
})

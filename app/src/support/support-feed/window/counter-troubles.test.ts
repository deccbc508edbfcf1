/*
 * Mounts the card of troubles in a fake window and follows one trouble from the counter that
 * provides it to the card and the header. Pushed status decides whether a stream runs, the
 * provider’s `read` decides whether something is wrong, and the route and the live view decide
 * which of the two places speaks. A change in what `read` answers shows only after a redraw.
 */
import { expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import { type CounterTrouble, mountCounterTroubles } from './index.ts'

/**
 * The panels must be there before the card is mounted, because `frame.place` puts it into
 * `localPanel`.
 */
const openWindow = () => {
  const { shell, push } = openFakeWindow()
  const { navigation } = shell
  navigation.provide('command', { panel: 'localPanel' })
  navigation.provide('goals', { panel: 'goalsPanel' })
  const live = fakeLiveScreen(shell)
  const troubles = mountCounterTroubles(shell, live)
  navigation.openSidebarRoute('command')
  return { shell, push, live, troubles, root: document.querySelector<HTMLElement>('.counterTroubles')! }
}

test('while a stream runs, a counter that rests is told until it is mended or left', async () => {
  const { push, troubles, root } = openWindow()
  // `provide` gets a function that reads this variable anew at each draw, so the test changes the
  // trouble by assigning to it and then calls `tell`.
  let trouble: CounterTrouble | undefined
  const tell = troubles.provide(() => trouble)
  const shown = () => (root.hidden ? '' : root.querySelector('p')!.textContent)
  const press = async (label: string) => {
    ;[...root.querySelectorAll('button')].find(({ textContent }) => textContent === label)!.click()
    // Lets the promise of `mend` settle, so that its failure or success is on the page before the
    // next check.
    await wait(0)
  }
  push({ paired: true, serverOnline: true, creatorId: 'ada' })

  let tries = 0
  const sentence = 'Your goals rest.'
  trouble = {
    sentence,
    action: 'Start counting',
    async mend() {
      tries += 1
      if (tries === 1) throw new Error('The service is away.')
      trouble = undefined
      // `mendNow` doesn’t redraw after a success. Without this call the mended row would stay in
      // sight.
      tell()
    },
  }
  tell()
  // No platform is active yet, so the row keeps silent although `read` answers a trouble.
  expect(shown()).toBe('')
  push({ activePlatforms: ['twitch'] })
  expect(shown()).toBe(sentence)
  await press('Start counting')
  expect(root.textContent).toContain('The service is away.')
  await press('Start counting')
  expect(shown()).toBe('')

  trouble = { sentence, action: 'Start counting', mend: async () => {} }
  tell()
  await press('Leave it')
  expect(shown()).toBe('')
  // “Leave it” holds for one stream. The draw without an active platform resets it, and the same
  // trouble is told again in the next stream.
  push({ activePlatforms: [] })
  push({ activePlatforms: ['twitch'] })
  expect(shown()).toBe(sentence)
})

test('says it once: the header speaks only where the card isn’t in sight', async () => {
  const { shell, push, live, troubles } = openWindow()
  const [sentence, action] = ['Your goals rest.', 'Start counting']
  // Mends nothing, so the trouble lasts through all the pages below.
  const mend = vi.fn(async () => {})
  troubles.provide(() => ({ sentence, action, mend }))
  push({ paired: true, serverOnline: true, creatorId: 'ada', activePlatforms: ['twitch'] })
  const told = () => {
    const header = document.getElementById('headerTrouble')!
    const session = document.getElementById('headerStreamStatus')!.textContent
    return [header.hidden ? '' : header.textContent, session]
  }
  for (const [route, inHeader] of [
    ['command', ''],
    ['goals', sentence + action],
    ['live', ''],
    ['goals', sentence + action],
  ] as const) {
    shell.navigation.openSidebarRoute(route)
    expect([route, ...told()]).toEqual([route, inHeader, 'Needs a look'])
  }
  // In the studio the card lies beneath the chats.
  live.dock(shell.frame.panel('goalsPanel'))
  // The route is still `goals`, but docking alone counts as out of sight.
  expect(told()[0]).toBe(sentence + action)
  document.querySelector<HTMLButtonElement>('#headerTrouble button')!.click()
  expect(mend).toHaveBeenCalledOnce()
  live.dock(undefined)
  shell.navigation.openSidebarRoute('live')
  ;[...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Live Mode')!.click()
  await vi.waitFor(() => expect(live.view).toBe('compact'))
  const beside = document.getElementById('compactLivePanel')!
  expect(beside.querySelector('.counterTroubles')!.textContent).toContain(sentence)
  // The header’s element moves into the compact panel too, yet stays silent because the card is in
  // sight there.
  expect([beside.contains(document.getElementById('headerTrouble')), told()[0]]).toEqual([true, ''])
})

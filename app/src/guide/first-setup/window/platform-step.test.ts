/*
 * Checks the platform step against invented statuses, without a window shell or a service. The
 * tests cover the words after a connection check, the state and button of a platform's row, when
 * the step lets the creator go on, and when an arrival starts a check by itself. Each builds a
 * fresh record, so choices don't leak from one to the next.
 */
import { expect, test, vi } from 'vitest'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { quietStatus } from '../../../base/core/status.ts'
import { SetupRecord } from '../setup-record.ts'
import { createPlatformStep } from './platform-step.ts'

// The last case rejects where the second answers false; both must end in the same words.
test.each([
  ['an answer', async () => true, 'Your connections are up to date.'],
  ['no answer', async () => false, 'Could not refresh connections.'],
  ['a failure', async () => Promise.reject(new Error('Gone')), 'Could not refresh connections.'],
])('a check of the connections says what came of it: %s', async (_, refresh, sentence) => {
  const nothing = () => {}
  const record = new SetupRecord()
  const { root } = createPlatformStep({
    record,
    connectComputer: nothing,
    connectPlatform: nothing,
    openMicrophone: nothing,
    lostPlatforms: () => [],
    refresh,
  })
  const check = [...root.querySelectorAll('button')].find((button) => button.textContent === 'Check connections again')!
  check.click()
  // The outcome is written only after the awaited refresh, so the sentence is waited for.
  await vi.waitFor(() => expect(root.querySelector('#setupConnectionCheck')!.textContent).toContain(sentence))
  // The button is disabled during the check and must come back in all three cases, the rejection
  // included.
  expect(check.disabled).toBe(false)
})

// In the last case Kick is both connected and lost, and the loss must win. An empty button name
// means that no button is visible; `filter(Boolean)` drops it from the expected list.
test.each<[string, PlatformId[], PlatformId[], string, string]>([
  ['is connected', ['kick'], [], 'Connected', ''],
  ['is not', [], [], 'Not connected', 'Connect Kick'],
  ['has lost its access', ['kick'], ['kick'], 'Needs attention', 'Reconnect Kick'],
])(
  'tells of a chosen platform what the Connection Center does, when it %s',
  (_, connectedPlatforms, lost, state, button) => {
    const record = new SetupRecord()
    record.choosePlatforms(['kick'])
    const nothing = () => {}
    const step = createPlatformStep({
      record,
      connectComputer: nothing,
      connectPlatform: nothing,
      openMicrophone: nothing,
      lostPlatforms: () => lost,
      refresh: async () => true,
    })
    step.update({ ...quietStatus(), paired: true, serverOnline: true, connectedPlatforms })
    const row = step.root.querySelector('#setupPlatform-kick')!.closest('li')!
    // State and button always exist in the row and are only hidden, so the visible ones are picked
    // by the missing `hidden` attribute.
    const shown = [...row.querySelectorAll('.rowActions > :not([hidden])')].map(({ textContent }) => textContent)
    expect(shown).toEqual([state, button].filter(Boolean))
  },
)

test('whoever streams on TikTok alone goes on once their username is saved', () => {
  const record = new SetupRecord()
  record.choosePlatforms(['tiktok'])
  const nothing = () => {}
  const step = createPlatformStep({
    record,
    connectComputer: nothing,
    connectPlatform: nothing,
    openMicrophone: nothing,
    lostPlatforms: () => [],
    refresh: async () => true,
  })
  const status = { ...quietStatus(), paired: true, serverOnline: true }
  expect(step.obstacle!(status)).not.toBe('')
  // A saved username is enough to go on, even though the state still asks to sign in. The row goes
  // on asking for it, as the last expectation shows.
  const directTikTok = { ...status.directTikTok, handle: 'nina', state: 'sign-in' }
  expect(step.obstacle!({ ...status, directTikTok })).toBe('')
  step.update({ ...status, directTikTok })
  const row = step.root.querySelector('#setupPlatform-tiktok')!.closest('li')!
  expect(row.querySelector('.state')!.textContent).toBe('Sign in to TikTok')
})

test('who comes back from connecting a platform needn’t wait for the next regular check', () => {
  const record = new SetupRecord()
  record.choosePlatforms(['kick'])
  const nothing = () => {}
  const refresh = vi.fn(async () => true)
  const options = {
    record,
    connectComputer: nothing,
    connectPlatform: nothing,
    openMicrophone: nothing,
    lostPlatforms: () => [],
    refresh,
  }
  const step = createPlatformStep(options)
  const status = { ...quietStatus(), paired: true, serverOnline: true }
  // Kick is chosen and connected, so nothing is missing and no check starts.
  step.arrive({ ...status, connectedPlatforms: ['kick'] })
  expect(refresh).not.toHaveBeenCalled()
  // Now Kick is missing. `refresh` is called before the first `await` of the check, so the
  // expectation can follow without waiting.
  step.arrive(status)
  expect(refresh).toHaveBeenCalledOnce()
})

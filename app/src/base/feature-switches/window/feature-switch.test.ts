/*
 * Drives one switch control in the document, with real FeatureSwitches behind it and a mocked
 * bridge in place of the service. A test refreshes, clicks or passes in a snapshot, lets pending
 * work finish with settled, and then compares the button's text and the status line. Fake timers
 * run throughout, so retries that take over half a minute pass at once.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { WidgetModulePreference } from '../../core/service-contract.ts'
import { createWidgetModuleControl } from './feature-switch.ts'
import { FeatureSwitches } from './feature-switches.ts'

/**
 * The time is left null, so two states of the switch differ only in enabled and revision.
 */
const chat = (enabled: boolean, revision: string): WidgetModulePreference => ({
  id: 'chat',
  enabled,
  revision,
  changedAt: null,
})

/**
 * Unless a test says otherwise, a reading finds chat on at revision 1, and a change answers with
 * the wanted state at revision 2.
 */
function mounted({ creator = 'ann', confirmed = true } = {}) {
  const bridge = {
    widgetModules: vi.fn(async (_creator: string) => [chat(true, '1')]),
    setWidgetModule: vi.fn(async ({ enabled }: { enabled: boolean }) => [chat(enabled, '2')]),
  }
  // The creator is asked for through a function, so that signIn can put another one in force after
  // the switches were made.
  const switches = new FeatureSwitches(bridge, () => creator)
  const options = { switches, confirmInApp: vi.fn(async () => confirmed), connect: vi.fn() }
  const made = createWidgetModuleControl('chat', options)
  document.body.replaceChildren(made.root)
  const button = made.root.querySelector<HTMLButtonElement>('.featureButton')!
  const says = () => [button.textContent, made.root.querySelector('.statusLine')?.textContent]
  // Paired follows from the creator at the time of the call, unless a test sets it. The snapshot
  // names no switches, so their state comes from the bridge.
  const check = (serverOnline: boolean, paired = creator !== '') =>
    switches.takeSnapshot({ widgetModules: [], paired, serverOnline })
  // The creator has to change first, because the snapshot works out paired from it.
  function signIn(next: string): void {
    creator = next
    check(true)
  }
  return { ...made, ...options, bridge, button, says, signIn, check }
}

/**
 * Runs pending promise callbacks and timers that are due now; a retry set for later stays where it
 * is.
 */
const settled = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a feature is switched off once the creator confirms, with the revision that they saw', async () => {
  const { refresh, button, bridge, confirmInApp, says } = mounted()
  refresh()
  await settled()
  expect(says()).toEqual(['Enabled', 'Enabling does not start an activity.'])
  // Holds for one question only. The second press gets the default answer, which confirms.
  confirmInApp.mockResolvedValueOnce(false)
  button.click()
  await settled()
  expect(bridge.setWidgetModule).not.toHaveBeenCalled()
  button.click()
  await settled()
  expect(bridge.setWidgetModule).toHaveBeenCalledWith({ creatorId: 'ann', id: 'chat', enabled: false, revision: '1' })
  expect(says()).toEqual(['Disabled', 'Live output is off. Saved settings are kept.'])
})

test('a press counts although the service answers while the creator is asked', async () => {
  const { refresh, button, bridge, confirmInApp, switches, says } = mounted()
  await switches.read()
  // A placeholder until the promise below is made, which puts its own settle function here at
  // once.
  let answer = (_modules: WidgetModulePreference[]) => {}
  bridge.widgetModules.mockReturnValueOnce(new Promise((settle) => (answer = settle)))
  refresh()
  // The reading is answered while the question is still open, so the press has to outlast the
  // update that comes with it.
  confirmInApp.mockImplementationOnce(async () => {
    answer([chat(true, '1')])
    await settled()
    return true
  })
  button.click()
  await settled()
  // The confirmation waits on settled itself, so a single pass may end before the change has
  // reached the button.
  await settled()
  expect([bridge.setWidgetModule.mock.calls.length, says()[0]]).toEqual([1, 'Disabled'])
})

test.each([
  ['Module changed elsewhere. Refresh and try again.', /^This module changed elsewhere/],
  ['Close the current giveaway first.', /^Close the current giveaway before/],
  ["Error invoking remote method 'x': Error: Stop the current round first.", /^Stop the current round first\.$/],
  ['SQLITE_BUSY', /^Could not confirm the change/],
])('of the refusal "%s" the creator reads what to do', async (refusal, told) => {
  const { refresh, button, bridge, says } = mounted()
  refresh()
  await settled()
  bridge.setWidgetModule.mockRejectedValueOnce(new Error(refusal))
  button.click()
  await settled()
  // The third refusal arrives wrapped in Electron's own words, and its pattern is anchored at both
  // ends, so the wrapping must be gone. A text that means nothing to a creator, such as
  // SQLITE_BUSY, gives way to a general sentence.
  expect(says()).toEqual(['Refresh status', expect.stringMatching(told)])
})

test('while the service is away it tries again by itself, three times, and once more when it is back', async () => {
  const { refresh, bridge, says, check } = mounted()
  check(false)
  bridge.widgetModules.mockRejectedValue(new Error('away'))
  refresh()
  for (const pause of [0, 3000, 10_000, 30_000, 60_000]) await vi.advanceTimersByTimeAsync(pause)
  // The first reading and three more tries make four. The pauses add up to 103 seconds, the last
  // minute of which would have shown a fifth.
  expect(bridge.widgetModules).toHaveBeenCalledTimes(4)
  expect(says()).toEqual(['Retry loading', expect.stringContaining('select Retry loading')])
  // Replaces the standing rejection. The snapshot alone then has to bring the new reading, as
  // nothing is pressed or refreshed.
  bridge.widgetModules.mockResolvedValue([chat(true, '1')])
  check(true)
  await settled()
  expect(says()[0]).toBe('Enabled')
})

test('a reading that began before a change never takes the change back', async () => {
  const { switches, bridge } = mounted()
  let answer = (_modules: WidgetModulePreference[]) => {}
  bridge.widgetModules.mockReturnValueOnce(new Promise((settle) => (answer = settle)))
  // Both calls wait on the same open request, which is why the bridge counts one reading at the
  // end.
  const readings = [switches.read(), switches.read()]
  await switches.change(chat(true, '1'), false)
  // This answer still says on at revision 1, after the change has already brought off at revision
  // 2.
  answer([chat(true, '1')])
  await Promise.all(readings)
  expect([switches.isOff('chat'), bridge.widgetModules.mock.calls.length]).toEqual([true, 1])
})

test('another creator finds the switch as their own feature stands', async () => {
  const { bridge, refresh, button, signIn, says } = mounted()
  refresh()
  await settled()
  // From here each reading says off, while the control still shows the on that Ann's first reading
  // gave.
  bridge.widgetModules.mockResolvedValue([chat(false, '1')])
  const seen = []
  for (const creator of ['ben', '', 'ann']) {
    signIn(creator)
    await settled()
    // Noted at each step, since the same button is updated for the next creator. Ann ends on
    // Disabled, so her earlier state was not simply brought back.
    seen.push([says()[0], button.disabled])
  }
  expect(seen).toEqual([
    ['Disabled', false],
    ['Not connected', true],
    ['Disabled', false],
  ])
})

test('a computer that was removed from the account is told apart from a service that can’t be reached', async () => {
  const { bridge, refresh, check, says } = mounted()
  refresh()
  await settled()
  bridge.widgetModules.mockRejectedValue(new Error('Reconnect your creator account.'))
  // Service online but computer not paired, though the creator is still Ann: the explicit false
  // overrides the default.
  check(true, false)
  await settled()
  expect(says()).toEqual(['Not connected', expect.stringMatching(/^Connect this computer/)])
  bridge.widgetModules.mockResolvedValue([chat(true, '1')])
  check(true)
  await settled()
  expect(says()[0]).toBe('Enabled')
})

/*
 * Checks when a session report counts as open and when listeners of `newEvening` are told. Each
 * test drives `createSessionReport` with a fake window, whose `push` changes the status, and with
 * a bridge that stubs just the calls the test reaches.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { createSessionReport, type SessionReportOptions } from './session-report.ts'

test('a creator who comes back opens their report again, also without another one in between', async () => {
  const { shell, push } = openFakeWindow()
  const bridge = { startStreamRecap: vi.fn(async () => ({ history: [] })), onStreamRecapChanged: () => () => {} }
  const report = createSessionReport({
    shell,
    bridge: bridge as unknown as SessionReportOptions['bridge'],
    plan: () => ({ name: 'Friday', goal: '' }),
  })
  push({ paired: true, creatorId: 'ada' })
  await report.start()
  push({ activePlatforms: ['twitch'] })
  expect(report.open).toBe(true)
  // The report's owner is dropped here. The next line signs the same creator in again, so a mere
  // comparison of ids would match, yet the report must stay closed until another `start()`.
  push({ paired: false, creatorId: '', activePlatforms: [] })
  push({ paired: true, creatorId: 'ada' })
  expect(report.open).toBe(false)
})

test('what the window shows of an evening goes when the next one begins, not when the same one goes on', async () => {
  // The id of the last evening lives in `sessionStorage`. A leftover value would make the first
  // `start()` below look like a change of evening.
  sessionStorage.clear()
  let id = 'friday'
  const begun = vi.fn()
  const load = () => {
    const { shell, push } = openFakeWindow()
    const bridge = {
      startStreamRecap: async () => ({ active: { id }, history: [] }),
      onStreamRecapChanged: () => () => {},
    }
    const report = createSessionReport({
      shell,
      bridge: bridge as unknown as SessionReportOptions['bridge'],
      plan: () => ({ name: '', goal: '' }),
    })
    shell.session.newEvening.add(begun)
    push({ paired: true, creatorId: 'ada' })
    return report
  }
  const report = load()
  await report.start()
  await report.start()
  expect(begun).not.toHaveBeenCalled()
  id = 'saturday'
  await report.start()
  expect(begun).toHaveBeenCalledOnce()

  // The window is loaded anew, in the middle of an evening and between two.
  await load().start()
  expect(begun).toHaveBeenCalledOnce()
  id = 'sunday'
  await load().start()
  expect(begun).toHaveBeenCalledTimes(2)
})

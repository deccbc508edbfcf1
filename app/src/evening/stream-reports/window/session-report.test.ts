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
  push({ paired: false, creatorId: '', activePlatforms: [] })
  push({ paired: true, creatorId: 'ada' })
  expect(report.open).toBe(false)
})

test('what the window shows of an evening goes when the next one begins, not when the same one goes on', async () => {
  const { shell, push } = openFakeWindow()
  let id = 'friday'
  const bridge = {
    startStreamRecap: async () => ({ active: { id }, history: [] }),
    onStreamRecapChanged: () => () => {},
  }
  const report = createSessionReport({
    shell,
    bridge: bridge as unknown as SessionReportOptions['bridge'],
    plan: () => ({ name: '', goal: '' }),
  })
  const begun = vi.fn()
  shell.session.newEvening.add(begun)
  push({ paired: true, creatorId: 'ada' })
  await report.start()
  await report.start()
  expect(begun).not.toHaveBeenCalled()
  id = 'saturday'
  await report.start()
  expect(begun).toHaveBeenCalledOnce()
})

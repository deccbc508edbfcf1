import { expect, test, vi } from 'vitest'
import { wait } from '../../base/core/wait.ts'
import { createOwnerPreviewAvailability } from './owner-preview-availability.ts'

test('an answer counts for whoever asked, and one check runs at a time', async () => {
  const answers: ((available: boolean) => void)[] = []
  const check = vi.fn(() => new Promise<boolean>((resolve) => answers.push(resolve)))
  let shown: boolean | undefined
  const refresh = createOwnerPreviewAvailability({ check, show: (available) => (shown = available) })
  const settled = () => wait(0)
  refresh('ann')
  answers[0]!(true)
  await settled()
  expect(shown).toBe(true)
  refresh('ann')
  refresh('ann')
  expect([check.mock.calls.length, shown]).toEqual([2, true])
  refresh('')
  expect(shown).toBe(false)
  refresh('ann')
  answers[1]!(true)
  await settled()
  expect([check.mock.calls.length, shown]).toEqual([3, false])
  answers[2]!(true)
  await settled()
  expect(shown).toBe(true)
  refresh('ben')
  expect(shown).toBe(false)
})

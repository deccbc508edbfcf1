import { expect, test, vi } from 'vitest'
import { SetupRecord } from '../setup-record.ts'
import { createPlatformStep } from './platform-step.ts'

test.each([
  ['an answer', async () => true, 'Your connections are up to date.'],
  ['no answer', async () => false, 'Could not refresh connections.'],
  ['a failure', async () => Promise.reject(new Error('Gone')), 'Could not refresh connections.'],
])('a check of the connections says what came of it: %s', async (_, refresh, sentence) => {
  const nothing = () => {}
  const record = new SetupRecord()
  const { root } = createPlatformStep({ record, connectComputer: nothing, connectPlatform: nothing, refresh })
  const check = [...root.querySelectorAll('button')].find((button) => button.textContent === 'Check connections again')!
  check.click()
  await vi.waitFor(() => expect(root.querySelector('#setupConnectionCheck')!.textContent).toContain(sentence))
  expect(check.disabled).toBe(false)
})

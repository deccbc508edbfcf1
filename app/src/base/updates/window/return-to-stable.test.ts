/*
 * Walks one recovery card through its states in order: hidden on a stable release, refused while
 * the assistant runs, completed, failed, and disabled during an update. The steps share one card
 * and one status object, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import { quietStatus } from '../../core/status.ts'
import { wait } from '../../core/wait.ts'
import { createStableRecovery } from './return-to-stable.ts'

const beta = { ...quietStatus(), installedReleaseChannel: 'beta' as const, installedVersion: '1.2.0' }

test('leads back from a beta, but not while the creator streams or an update is under way', async () => {
  const status = { assistantRunning: true }
  const returnToStable = vi.fn(async () => {})
  const { root, draw } = createStableRecovery(status, returnToStable)
  const button = root.querySelector('button')!
  const press = async () => {
    button.click()
    await wait(0)
    return root.querySelector('#stableRecoveryStatus')!.textContent
  }
  draw(quietStatus())
  expect(root.hidden).toBe(true)
  draw(beta)
  expect(root.hidden).toBe(false)
  expect(await press()).toContain('finish your stream')
  expect(returnToStable).not.toHaveBeenCalled()

  // Changes the object that the card already holds; no draw is needed, as the flag is read on each
  // press.
  status.assistantRunning = false
  expect(await press()).toContain('If you chose Later')
  returnToStable.mockRejectedValueOnce(new Error('The stable installer cannot be verified. Please try again later.'))
  expect(await press()).toContain('cannot be verified')
  draw({ ...beta, updateInProgress: true })
  expect(button.disabled).toBe(true)
})

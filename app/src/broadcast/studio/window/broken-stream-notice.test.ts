import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { createBrokenStreamNotice } from './broken-stream-notice.ts'

test('the first thing that a creator reads is that their stream broke off, until they are in the studio', async () => {
  const { shell, push } = openFakeWindow()
  const bridge = { broadcastBrokeOff: vi.fn(async () => true), brokenBroadcastSeen: vi.fn() }
  let told: () => boolean = () => false
  const openStudio = vi.fn()
  const stream = {
    provideBrokenStream(read: typeof told) {
      told = read
    },
  }
  const seen = createBrokenStreamNotice(shell, bridge, { stream, openStudio })
  push({ paired: true, serverOnline: true, creatorId: 'nina', savingTrouble: 'Your disk is full.' })
  const line = document.querySelector<HTMLElement>('#headerTrouble')!
  await vi.waitFor(() => expect([line.textContent, told()]).toEqual([expect.stringContaining('broke off'), true]))
  line.querySelector('button')!.click()
  expect(openStudio).toHaveBeenCalledOnce()
  seen()
  seen()
  expect([line.textContent, bridge.brokenBroadcastSeen.mock.calls.length]).toEqual(['Your disk is full.', 1])
  bridge.broadcastBrokeOff.mockResolvedValue(false)
  push({ paired: true, creatorId: 'omar' })
  await Promise.resolve()
  expect(told()).toBe(false)
})

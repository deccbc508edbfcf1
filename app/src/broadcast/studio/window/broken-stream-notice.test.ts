/*
 * Runs the notice in a fake window with a bridge whose answer about the earlier broadcast is fixed
 * per test. The tests follow that answer to two places: the trouble line in the header, and the
 * reader handed to the stream session.
 */
import { expect, test, vi } from 'vitest'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { EarlierBroadcast } from '../../live/bridge.ts'
import { createBrokenStreamNotice } from './broken-stream-notice.ts'

function open(became: EarlierBroadcast) {
  const { shell, push } = openFakeWindow()
  const bridge = { earlierBroadcast: vi.fn(async () => became), brokenBroadcastSeen: vi.fn() }
  // Holds the reader that the notice hands over, so a test can ask at any moment whether an
  // earlier end is still reported.
  let told: () => boolean = () => false
  const openStudio = vi.fn()
  const stream = {
    provideEarlierEnd(read: typeof told) {
      told = read
    },
  }
  const seen = createBrokenStreamNotice(shell, bridge, { stream, openStudio })
  push({ paired: true, serverOnline: true, creatorId: 'nina', savingTrouble: 'Your disk is full.' })
  const line = document.querySelector<HTMLElement>('#headerTrouble')!
  return { push, bridge, openStudio, seen, line, told: () => told() }
}

test('whoever ended their stream with the app isn’t called live, until their next session', async () => {
  const { push, line, told } = open('over')
  // The bridge answers asynchronously after the creator is pushed, hence the waiting.
  await vi.waitFor(() => expect(told()).toBe(true))
  // A stream that is over adds no sentence of its own, so the other trouble stays in the line.
  expect(line.textContent).toBe('Your disk is full.')
  push({ activePlatforms: ['twitch'] })
  expect(told()).toBe(false)
})

test('the first thing that a creator reads is that their stream broke off, until they are in the studio', async () => {
  const { push, bridge, openStudio, seen, line, told } = open('broken')
  await vi.waitFor(() => expect([line.textContent, told()]).toEqual([expect.stringContaining('broke off'), true]))
  line.querySelector('button')!.click()
  expect(openStudio).toHaveBeenCalledOnce()
  seen()
  // The second call finds the notice already withdrawn and must not report to the bridge again.
  seen()
  expect([line.textContent, bridge.brokenBroadcastSeen.mock.calls.length]).toEqual(['Your disk is full.', 1])
  bridge.earlierBroadcast.mockResolvedValue('none')
  push({ paired: true, creatorId: 'omar' })
  await Promise.resolve()
  expect(told()).toBe(false)
})

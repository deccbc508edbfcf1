/*
 * Follows one reader's health object through several emits, changing it in place between them, and
 * counts what reaches the window.
 */
import { expect, test } from 'vitest'
import { coreBridge } from '../bridge.ts'
import type { ChatReaderHealth } from '../status.ts'
import { createFakeCore } from './fake-core.ts'

test('pushes what changed to the window, but no mere counters', async () => {
  const core = await createFakeCore()
  const diagnostics = { successfulPolls: 1 } as NonNullable<ChatReaderHealth['diagnostics']>
  const kick: ChatReaderHealth = { state: 'waiting', detail: '', lastMessageAt: '', diagnostics }
  core.status.provide({ readerHealth: () => ({ kick }) })
  // Answers the running total of pushes, so an unchanged number means that this emit sent nothing.
  const pushed = () => {
    core.status.emit()
    return core.valuesOf(coreBridge.onStatus).length
  }
  expect([pushed(), pushed()]).toEqual([1, 1])
  diagnostics.successfulPolls = 2
  expect(pushed()).toBe(1)
  expect(core.status.status().readerHealth.kick?.diagnostics?.successfulPolls).toBe(2)
  kick.state = 'receiving'
  expect(pushed()).toBe(2)
  // The snapshot is the same as before; it goes out again only because the gate forgot it.
  core.status.startOver()
  expect(pushed()).toBe(3)

  core.quit.announce()
  kick.state = 'off'
  expect(pushed()).toBe(3)
})

/*
 * Checks what the status board sends to the window, what it tells features, and how it words
 * trouble. Each test runs on a fake core, whose pushes are counted or caught. A push needs a
 * change that matters to the window, while listeners hear of changes without one.
 */
import { expect, test, vi } from 'vitest'
import { coreBridge } from '../bridge.ts'
import type { BridgeStatus, ChatReaderHealth } from '../status.ts'
import { createFakeCore } from './fake-core.ts'

test('pushes what changed to the window, but no mere counters', async () => {
  const core = await createFakeCore()
  const diagnostics = { successfulPolls: 1 } as NonNullable<ChatReaderHealth['diagnostics']>
  const kick: ChatReaderHealth = { state: 'waiting', detail: '', lastMessageAt: '', diagnostics }
  const tiktok = { connected: true, state: 'observing', handle: 'ada', chatObservations: 1 }
  core.status.provide({ readerHealth: () => ({ kick }), directTikTok: () => tiktok })
  // Emits and returns how many snapshots were pushed so far, so an unchanged number means that
  // this emit pushed nothing.
  const pushed = () => {
    core.status.emit()
    return core.valuesOf(coreBridge.onStatus).length
  }
  expect([pushed(), pushed()]).toEqual([1, 1])
  // The provider hands out this same object, so changing it here changes the next status.
  diagnostics.successfulPolls = 2
  expect(pushed()).toBe(1)
  expect(core.status.status().readerHealth.kick?.diagnostics?.successfulPolls).toBe(2)
  tiktok.chatObservations = 2
  expect(pushed()).toBe(1)
  kick.lastMessageAt = '2026-05-01T20:00:00.000Z'
  expect(pushed()).toBe(2)
  // Going back and forth between these two states is no news for the window.
  for (const state of ['receiving', 'waiting', 'receiving'] as const) {
    kick.state = state
    expect(pushed()).toBe(2)
  }
  // After this the next emit pushes, though nothing that counts has changed since the last one.
  core.status.startOver()
  expect(pushed()).toBe(3)

  core.quit.announce()
  kick.state = 'off'
  expect(pushed()).toBe(3)
})

test('features hear of every change, also without a window and while the app quits', async () => {
  const core = await createFakeCore()
  const heard: string[] = []
  core.status.changed.add(({ detail }) => heard.push(detail))
  core.window.current = undefined
  core.status.say('One.')
  core.status.emit()
  core.quit.announce()
  core.status.say('Two.')
  // "One." is heard once, although `emit` ran again after it without a change.
  await vi.waitFor(() => expect(heard).toEqual(['One.', 'Two.']))
})

test('tells a window that missed the last snapshot with the next word', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  let reachable = false
  const seen: string[] = []
  const core = await createFakeCore({
    onPush(_channel, value) {
      // The first push fails like this and must not count as sent, or the later `emit` would find
      // nothing new to push.
      if (!reachable) throw new Error('Object has been destroyed')
      seen.push((value as BridgeStatus).detail)
    },
  })
  core.status.say('Twitch chat is on.')
  reachable = true
  core.status.emit()
  expect(seen).toEqual(['Twitch chat is on.'])
})

test('trouble has its field for as long as it lasts, and its beginning and end are news', async () => {
  const { status } = await createFakeCore()
  const state = status.trouble('overlayTrouble')
  const now = () => [status.status().overlayTrouble, status.detail]
  state('The port is taken.')
  expect(now()).toEqual(['The port is taken.', 'The port is taken.'])
  state('', 'The port is free.')
  expect(now()).toEqual(['', 'The port is free.'])
  state('The port is taken.')
  status.say('Twitch chat is on.')
  // The same trouble told again is no news, so it leaves the line to what was said since.
  state('The port is taken.')
  expect(now()).toEqual(['The port is taken.', 'Twitch chat is on.'])
  // The end takes over the line only where the trouble still stands in it, as above; here another
  // message has replaced it.
  state('', 'The port is free.')
  expect(now()).toEqual(['', 'Twitch chat is on.'])
})

test('a full disk is named as long as it lasts, whatever the line says meanwhile', async () => {
  const { files, status } = await createFakeCore()
  await files.trouble.changed.tell('full')
  expect(status.detail).toContain('disk is full')
  status.say('Twitch chat is on.')
  expect(status.status().savingTrouble).toContain('disk is full')
  // Clears the field, while the line keeps what was said in the meantime.
  await files.trouble.changed.tell('none')
  expect(status.status()).toMatchObject({ savingTrouble: '', detail: 'Twitch chat is on.' })
})

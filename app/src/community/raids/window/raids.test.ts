/*
 * Drives the whole raid tool in a document, with a replaceable answer in place of the bridge and
 * fake timers for the countdown. Each test starts with the tool opened and its first status drawn
 * for creator ann. The cases cover where the focus goes, the Kick undo countdown and the typed
 * text on a change of creator.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RaidRequestInput, RaidToolResponse } from '../raid-request.ts'
import { createRaidTool, type RaidTool } from './raid-tool-ui.ts'

const status = { twitch: { connected: true, live: true }, kick: { connected: true } }
let creator: string
let tool: RaidTool
/**
 * Looked up at each request, so a test can swap it after the tool has been built.
 */
let answer: (input: RaidRequestInput) => Promise<RaidToolResponse>
const openConnection = vi.fn()

const find = <Found extends HTMLElement>(selector: string) => tool.root.querySelector<Found>(selector)!
const row = (platform: string) => `[data-raid-platform=${platform}]`

beforeEach(async () => {
  vi.useFakeTimers()
  creator = 'ann'
  answer = async () => ({ ok: true, status: 200, body: status })
  tool = createRaidTool({ creator: () => creator, request: (input) => answer(input), openConnection })
  document.body.replaceChildren(tool.root)
  tool.open()
  // Advancing by zero lets the pending promises settle, so the rows are drawn before a test looks
  // for them.
  await vi.advanceTimersByTimeAsync(0)
})
afterEach(() => void vi.useRealTimers())

test('a name that is none leaves the focus in its field; a button that worked has it back', async () => {
  const input = find<HTMLInputElement>(`${row('twitch')} input`)
  const button = find<HTMLButtonElement>(`${row('twitch')} button[type=submit]`)
  input.value = 'not a name'
  button.focus()
  button.click()
  await vi.advanceTimersByTimeAsync(0)
  expect(document.activeElement).toBe(input)
  expect(find(`${row('twitch')} .raidResult`).textContent).toContain('Twitch channel name')

  input.value = 'pal'
  // Held open by hand, so that the button can be examined while the request is still running.
  const press = Promise.withResolvers<RaidToolResponse>()
  answer = () => press.promise
  button.focus()
  button.click()
  expect([button.disabled, button.textContent]).toEqual([true, 'Starting…'])
  // Imitates a browser that drops the focus from a disabled button; without it there would be
  // nothing to bring back.
  button.blur()
  press.resolve({ ok: true, status: 200, body: status })
  await vi.advanceTimersByTimeAsync(0)
  expect(document.activeElement).toBe(button)
})

test('counts down how long a Kick raid can be taken back, and then stops', async () => {
  // Three seconds ahead on the fake clock, so the steps below are exact: after 1000 ms, 2000 are
  // left, and after 2000 more, none.
  const undoUntil = new Date(Date.now() + 3000).toISOString()
  const kick = { connected: true, undoAvailable: true, undoUntil }
  answer = async () => ({ ok: true, status: 200, body: { ...status, undoUntil, kick } })
  void tool.recordKick('somepal')
  expect(find<HTMLInputElement>(`${row('kick')} input`).value).toBe('somepal')
  await vi.advanceTimersByTimeAsync(1000)
  const undo = find(`${row('kick')} .raidOutcome button`)
  expect(undo.textContent).toBe('Undo (0:02)')
  await vi.advanceTimersByTimeAsync(2000)
  expect(undo.hidden).toBe(true)
  // The interval must be gone once there is nothing left to count down.
  expect(vi.getTimerCount()).toBe(0)
})

test('the channel that one creator has typed is not there for the next, whose press would raid it', () => {
  const input = find<HTMLInputElement>(`${row('twitch')} input`)
  input.value = 'pal'
  // A reset with the same creator must keep the text; only the second one, after the change to
  // ben, clears it.
  tool.reset()
  expect(input.value).toBe('pal')
  creator = 'ben'
  tool.reset()
  expect(input.value).toBe('')
})

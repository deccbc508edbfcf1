/*
 * Tests two settings controls in a DOM: the chat length form, driven by pushed statuses, and the
 * chat command control, driven by prepared answers. Each has a helper that builds it with mocks
 * and hands back what the tests press and read.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BridgeStatus } from '../../../../base/core/status.ts'
import { wait } from '../../../../base/core/wait.ts'
import { openFakeWindow } from '../../../../base/window-shell/window/fake-window.ts'
import type { ChatFillResult } from '../../../chat-readers/bridge.ts'
import { createChatFillControl } from './chat-fill-control.ts'
import { createChatLength } from './chat-length.ts'

beforeEach(() => {
  // The command control falls back to `localStorage`, so an answer saved in one test would
  // otherwise become `previous` in the next.
  localStorage.clear()
  sessionStorage.clear()
})
afterEach(() => void vi.restoreAllMocks())

function chatLength() {
  const { shell, push } = openFakeWindow()
  // Answers like the real save, with a whole status; one has to be pushed first, as `current` is
  // taken for granted.
  const save = vi.fn(async (chatMaxLength: number) => ({ ...shell.status.current!, tavrinProfile: { chatMaxLength } }))
  const length = createChatLength(shell.status, save)
  // Each pushed status reaches the form through this, as in the window.
  shell.status.draw(length.syncChatLengthSettings)
  const [field, button, line] = ['input', 'button', '.statusLine'].map((kind) => length.root.querySelector(kind)!)
  const show = (chatMaxLength: number | undefined, more: Partial<BridgeStatus> = {}) =>
    push({ paired: true, serverOnline: true, creatorId: 'nina', tavrinProfile: { chatMaxLength }, ...more })
  return { show, save, field: field as HTMLInputElement, button: button as HTMLButtonElement, line: line! }
}

test('the chat length follows the creator’s profile and leaves a draft alone', () => {
  const { show, field, button, line } = chatLength()
  // No length in the profile, so the usual 200 is shown.
  show(undefined)
  expect([field.value, field.disabled, button.disabled]).toEqual(['200', false, false])
  // A draft: the saved length is 200 and the field says 350. The 180 that arrives next for the
  // same creator must not overwrite it.
  field.value = '350'
  show(180)
  expect(field.value).toBe('350')
  show(180, { serverOnline: false })
  expect([field.disabled, button.disabled, line.textContent]).toEqual([
    false,
    true,
    expect.stringContaining('Reconnect'),
  ])
  // Another creator's settings do replace the draft, or nina's 350 could be saved for omar.
  show(500, { creatorId: 'omar' })
  expect(field.value).toBe('500')
  field.value = '320'
  // Losing the pairing while the creator stays known blocks saving but keeps the draft; only an
  // empty creator disables the field.
  show(500, { paired: false, creatorId: 'omar' })
  expect([field.value, button.disabled, line.textContent]).toEqual([
    '320',
    true,
    expect.stringContaining('Connect this computer'),
  ])
  show(500, { paired: false, creatorId: '' })
  expect(field.disabled).toBe(true)
})

// One below the least, one above the most, nothing at all, and a fraction within the range.
test.each(['19', '501', '', '20.5'])('a chat length of "%s" is never sent', (value) => {
  const { show, save, field, button, line } = chatLength()
  show(200)
  field.value = value
  button.click()
  expect([save.mock.calls.length, line.textContent]).toEqual([0, 'Choose a whole number from 20 to 500 characters.'])
})

const own: ChatFillResult = { ok: false, reason: 'custom_reply', message: 'Taken.', current: 'Ask me' }
const saved: ChatFillResult = { ok: true, message: 'Saved.', response: 'Give here' }

function fillControl(...answers: ChatFillResult[]) {
  const state = { creator: 'nina', reply: 'Give here' }
  // Hands out the answers in order, one for each call, so a test lists as many as it expects
  // calls.
  const fill = vi.fn(async () => answers.shift()!)
  const confirm = vi.fn(async () => true)
  const control = createChatFillControl({
    command: 'charity',
    creator: () => state.creator,
    build: () => state.reply,
    emptyHint: () => 'Add a link first.',
    fill,
    confirm,
  })
  const press = async () => {
    control.root.querySelector('button')!.click()
    // The click doesn't hand back the promise of the save; this lets its steps finish before the
    // line is read.
    await wait(0)
    return control.root.querySelector('.statusLine')!.textContent
  }
  return { state, fill, confirm, press, control }
}

test('a reply of the creator’s own is replaced only on their word', async () => {
  const kept = fillControl(own)
  kept.confirm.mockResolvedValue(false)
  expect(await kept.press()).toBe('Kept your own !charity reply.')
  expect(kept.fill).toHaveBeenCalledTimes(1)

  // The first press uses two answers, the refusal and the confirmed replacement; the second press
  // uses the third.
  const replaced = fillControl(own, saved, saved)
  expect(await replaced.press()).toBe('Saved.')
  // The refusal stored nothing, so `previous` is still empty here. The success then stores “Give
  // here”, which the second press sends along.
  expect(replaced.fill).toHaveBeenLastCalledWith(expect.objectContaining({ previous: '', replaceCustom: true }))
  await replaced.press()
  expect(replaced.fill).toHaveBeenLastCalledWith(expect.objectContaining({ previous: 'Give here' }))
})

test('an answer for the creator before is neither shown nor kept', async () => {
  const { state, fill, press } = fillControl()
  // The creator changes while the request is under way, so the answer is dropped: an empty line
  // and nothing in storage.
  fill.mockImplementation(async () => {
    state.creator = 'omar'
    return saved
  })
  expect([await press(), localStorage.length]).toEqual(['', 0])
})

test('shows which answer viewers still get once another one would be saved', async () => {
  const { state, press, control } = fillControl(saved)
  // Finds a visible paragraph right after another visible one, which is the earlier answer beneath
  // the preview; undefined while that is hidden.
  const shown = () => control.root.querySelector('p:not([hidden]) + p:not([hidden])')?.textContent
  await press()
  // What was saved equals the reply on offer, so there is nothing to tell apart yet.
  expect(shown()).toBeUndefined()
  state.reply = 'Give there'
  control.refresh()
  expect(shown()).toBe('The answer saved so far: Give here')
  // “!charity now answers with this text” was said of the other one.
  expect(control.root.querySelector('.statusLine')!.textContent).toBe('')
})

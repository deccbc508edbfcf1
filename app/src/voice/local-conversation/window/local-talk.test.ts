/*
 * Drives the mounted card through its own form, switch and buttons, with mocks for the bridge,
 * speech, chat and alerts. Each test calls open for a fresh set, changes what the mocks answer,
 * then compares the lines on the card with what was replied and which calls were made. Answers
 * held back by a promise show what happens when the talk ends, or a second question comes, while
 * the model is still busy.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../../base/core/wait.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import type { Microphone } from '../../listening/window/index.ts'
import type { LocalConversationReply } from '../conversation-reply.ts'
import { type LocalConversationOptions, mountLocalConversation } from './index.ts'

// Keeps what one test stored from reaching the next.
beforeEach(() => localStorage.clear())

/** The card, with its switch on, before a conversation that answers what a test gives it. */
function open() {
  const { shell, push } = openFakeWindow()
  // The fake microphone holds this same object and wish changes it in place, so the card sees each
  // new value.
  const wishes = { clipEnabled: false, conversationEnabled: true, conversationRequested: false }
  const changed: (() => void)[] = []
  const microphone = {
    mode: 'off',
    wishes,
    changed: { add: (listener: () => void) => changed.push(listener) },
    closed: { add() {} },
    // Tells the listeners within the call, so the card is already redrawn when wish returns.
    wish(wanted: object) {
      Object.assign(wishes, wanted)
      for (const listener of changed) listener()
    },
  } as unknown as Microphone
  // By default the model answers without an action and every call succeeds. Tests override single
  // answers.
  const bridge = {
    conversationTurn: vi.fn(async (_text: string): Promise<LocalConversationReply> => ({ response: 'Sure.' })),
    conversationResult: vi.fn(async () => {}),
    conversationStatus: vi.fn(async () => ({ ready: true, message: 'Your local model is ready.' })),
    conversationReset: vi.fn(async () => {}),
  }
  const speech = { pauseSpeech: vi.fn() }
  const chat = { tavrinReply: vi.fn() }
  const alerts = { sendStudioTest: vi.fn(async () => true) }
  const options = { microphone, speech, chat, alerts } as unknown as LocalConversationOptions
  shell.navigation.provide(
    { key: 'microphone-commands', label: 'Commands', area: 'tavrin', description: '' },
    { panel: 'microphonePanel' },
  )
  mountLocalConversation(shell, bridge, options)
  // A talk does nothing while the status isn't connected, so the window is paired before any test
  // types.
  push({ paired: true, creatorId: 'nina' })
  // An empty wish changes nothing but calls the listeners, which redraws the card with the paired
  // status.
  microphone.wish({})
  return {
    bridge,
    speech,
    alerts,
    push,
    said: () => chat.tavrinReply.mock.calls.map(([text]) => text),
    lines: () => [...document.querySelectorAll('.conversationLines li')].map(({ textContent }) => textContent),
    async check() {
      const buttons = [...document.querySelectorAll('button')]
      buttons.find(({ textContent }) => textContent === 'Check the local model')!.click()
      // Gives the mocked promises time to settle before the test looks at the card.
      await wait(0)
    },
    switchOff() {
      const input = document.querySelector<HTMLInputElement>('#localConversationEnabled')!
      // Setting checked from code fires no event, so the change is dispatched by hand.
      input.checked = false
      input.dispatchEvent(new Event('change'))
    },
    async type(text: string) {
      const form = document.querySelector<HTMLFormElement>('.conversationForm')!
      form.querySelector('input')!.value = text
      // Cancelable, so that the form's preventDefault takes effect.
      form.dispatchEvent(new Event('submit', { cancelable: true }))
      await wait(0)
    },
  }
}

// The model claims "Done!", but the alert isn't queued. The failure text must replace that claim
// in the reply, on the card and in the result sent back to the model.
test('what is said after an action is what really happened, and the model hears of it', async () => {
  const { bridge, alerts, said, lines, type } = open()
  bridge.conversationTurn.mockResolvedValue({
    response: 'Done!',
    action: { type: 'test_alert', platform: 'kick', eventType: 'gift' },
  })
  alerts.sendStudioTest.mockResolvedValue(false)
  await type('test a Kick gift')
  const outcome = 'The alert test could not be queued. Check Alerts for the error.'
  expect([said(), bridge.conversationResult.mock.calls]).toEqual([[outcome], [[outcome]]])
  expect(lines()).toEqual(['You: test a Kick gift', `Tavrin: ${outcome}`])
})

// Ending words are caught before the bridge is asked, so there are no turns. The one reset comes
// from ending the talk.
test.each(['Hey Wisto, that’s enough.', 'goodbye', 'Stop listening!'])('“%s” ends it without a turn', async (words) => {
  const { bridge, said, type } = open()
  await type(words)
  expect([bridge.conversationTurn.mock.calls.length, bridge.conversationReset.mock.calls.length, said()]).toEqual([
    0,
    1,
    ['Okay, conversation ended.'],
  ])
})

// The wish is on from the start, yet the switch stays locked until a check has run. The second
// check withdraws the wish too, so the switch ends up both locked and off.
test('conversation testing is locked until the local model is ready, and ends when it no longer is', async () => {
  const { bridge, check } = open()
  const input = document.querySelector<HTMLInputElement>('#localConversationEnabled')!
  expect(input.disabled).toBe(true)
  await check()
  expect([input.disabled, input.checked]).toEqual([false, true])
  bridge.conversationStatus.mockResolvedValue({ ready: false, message: 'No local model is ready.' })
  await check()
  expect([input.disabled, input.checked]).toEqual([true, false])
})

// The answer arrives after the switch has ended the talk, so its action isn't carried out either.
// The log is empty because switching off also clears the question.
test('an answer that comes after the end is neither shown nor said', async () => {
  const { bridge, speech, said, lines, type, switchOff } = open()
  const late = Promise.withResolvers<LocalConversationReply>()
  bridge.conversationTurn.mockReturnValue(late.promise)
  await type('pause the chat')
  switchOff()
  late.resolve({ response: 'Paused.', action: { type: 'pause_chat' } })
  await wait(0)
  expect([speech.pauseSpeech.mock.calls, said(), lines()]).toEqual([[], [], []])
})

test('the card says that it waits for an answer, and the talk can be ended then', async () => {
  const { bridge, type } = open()
  const late = Promise.withResolvers<LocalConversationReply>()
  bridge.conversationTurn.mockReturnValue(late.promise)
  const waits = () => !document.querySelector<HTMLElement>('[role=status].help')!.hidden
  const end = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'End conversation')!
  expect([waits(), end.hidden]).toEqual([false, true])
  await type('How many watch?')
  expect([waits(), end.hidden]).toEqual([true, false])
  // The promise is never resolved here: ending frees the card at once instead of waiting for the
  // model.
  end.click()
  expect([waits(), end.hidden, bridge.conversationReset.mock.calls.length]).toEqual([false, true, 1])
})

test('a question that is sent before the last answer came stays in its field', async () => {
  const { bridge, type, lines } = open()
  const { promise, resolve } = Promise.withResolvers<LocalConversationReply>()
  // Only the first turn hangs. Later ones fall back to the default "Sure."
  bridge.conversationTurn.mockReturnValueOnce(promise)
  await type('First?')
  await type('Second?')
  const field = document.querySelector<HTMLInputElement>('.conversationForm input')!
  expect([field.value, lines()]).toEqual(['Second?', ['You: First?']])
  resolve({ response: 'Sure.' })
  // The first answer is resolved but not yet handled, so the talk is still busy and this submit is
  // refused. The wait inside type lets that answer through, and the next submit is the one that
  // goes out.
  await type(field.value)
  await type(field.value)
  expect(lines()).toEqual(['You: First?', 'Tavrin: Sure.', 'You: Second?', 'Tavrin: Sure.'])
})

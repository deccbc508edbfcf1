/*
 * Runs the mounted feature against a fake chat and a mocked help service, from a viewer's message
 * to what is posted, spoken or shown. open() sets up one evening and returns its controls: some
 * send questions, press buttons or end the stream, others read the outcome. Time is moved by hand,
 * so the passes, the age limit and the removal of posted questions happen without real waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { HelpAnswer } from '../../../base/core/service-contract.ts'
import { openFakeChat } from '../../../chat/chat-feed/window/fake-chat.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { normalizeInteractionSettings, type ResponseMode } from '../../interactions/interaction-settings.ts'
import { Interactions } from '../../interactions/window/index.ts'
import { createMentions } from '../../speech/window/mentions.ts'
import { mountViewerQuestions, type ViewerQuestionsOptions } from './index.ts'

/**
 * As long as the interval in index.ts, so that advancing by it lets the autopilot run once.
 */
const PASS = 2500
const toAnn = { messageId: '1', authorName: 'Ann', message: 'I play, too' }

beforeEach(() => {
  localStorage.clear()
  // The clock behind performance.now() has to be faked along with the timers: question ages and
  // the cooldown are measured with it, and would hardly move otherwise.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'] })
})
afterEach(() => void vi.useRealTimers())

/** The chat of an evening whose viewers ask, with a help that knows this answer. */
function open(mode: ResponseMode = 'ask', answer: Partial<HelpAnswer> = {}) {
  const fake = openFakeChat()
  const { chat, shell, bridge, speech } = fake
  const interactions = new Interactions(memoryStorage())
  interactions.save(normalizeInteractionSettings({ questionMode: mode }))
  // The written and the spoken words differ, so a check can tell which of them went where.
  const tavrinHelp = vi.fn(async () => ({
    answered: true,
    response: 'Every day at eight.',
    spoken: 'At eight.',
    ...answer,
  }))
  // Never changes, so listening does not count as ended in these tests.
  const microphone = { voiceListenGeneration: 0 }
  const steps: (() => unknown)[] = []
  const { suggestAnswer } = mountViewerQuestions(shell, { tavrinHelp }, {
    chat,
    microphone,
    interactions,
    stream: { atEnd: (_: string, step: () => unknown) => steps.push(step) },
    speech: { isMention: createMentions(shell.status) },
  } as unknown as ViewerQuestionsOptions)
  bridge.sendChatResponse.mockResolvedValue({ sent: true } as never)
  const pass = () => vi.advanceTimersByTimeAsync(PASS)
  return {
    ...fake,
    interactions,
    tavrinHelp,
    suggestAnswer,
    pass,
    // Runs what the feature registered for the end of a stream: the autopilot forgets its answers,
    // and approvals become old.
    endStream: () => steps.forEach((step) => void step()),
    async ask(message = 'What time do you stream?', platform: PlatformId = 'twitch') {
      const more: Partial<TavrinChatMessage> = { message, platform, responseWorthyQuestion: true }
      const [asked] = await fake.say(more)
      // When the help answers at once, this pass also prepares and delivers. With a promise left
      // open, ask() returns while the answer is still being prepared.
      await pass()
      return asked!
    },
    posted: () => bridge.sendChatResponse.mock.calls.map(([{ platform, message }]) => `${platform}: ${message}`),
    spoken: () => speech.queueTavrinSpeech.mock.calls.map(([text]) => text),
    // Reads the first status line on the page, whichever question it belongs to.
    status: () => document.querySelector('.questionDeliveryStatus')?.textContent,
    draft: () => document.querySelector<HTMLTextAreaElement>('.questionDraft')!,
    press(label: string) {
      const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label)
      button!.click()
      // Advancing by nothing lets the promises behind the click settle without setting off another
      // pass.
      return vi.advanceTimersByTimeAsync(0)
    },
  }
}

// The columns are mode, platform, posts, spoken words and status. YouTube is answered aloud in
// autopilot because only Twitch and Kick are posted to, while 'speak' stays out of the chat even
// on Kick.
test.each<[ResponseMode, PlatformId, string[], string[], string | undefined]>([
  ['autopilot', 'twitch', ['twitch: Every day at eight.'], [], 'Posted to twitch.'],
  [
    'autopilot',
    'youtube',
    [],
    ['At eight.'],
    'youtube posting is not available yet. Autopilot answered aloud instead.',
  ],
  ['ask', 'twitch', [], [], 'Waiting for your approval. Nothing was posted.'],
  ['speak', 'kick', [], ['At eight.'], 'Spoken on stream only. Nothing was posted to chat.'],
  ['suggestions', 'kick', [], [], 'Draft prepared silently. Nothing was posted.'],
  ['off', 'twitch', [], [], ''],
])('in the mode "%s" a question from %s posts %o and says %o', async (mode, platform, posted, spoken, status) => {
  const evening = open(mode)
  await evening.ask(undefined, platform)
  expect([evening.posted(), evening.spoken(), evening.status()]).toEqual([posted, spoken, status])
})

test('what the service can’t vouch for waits in every mode, and so does what only the creator may answer', async () => {
  // An unverified answer is not spoken, but its words say more than that nobody knows, so they
  // remain as a draft.
  const unsure = open('speak', { answered: false })
  await unsure.ask()
  expect([unsure.spoken(), unsure.status()]).toEqual([[], expect.stringMatching(/^Waiting for your answer/)])
  expect(unsure.draft().value).toBe('Every day at eight.')
  // Split at the full stop, this leaves "i don't know that yet" and a blank part. The first
  // matches the uncertain phrases and the second is ignored, so the whole counts as no answer and
  // the draft is empty.
  const unknown = open('ask', { answered: false, response: "I don't know that yet." })
  await unknown.ask()
  expect([unknown.draft().value, unknown.status()]).toEqual(['', expect.stringMatching(/^Waiting for your answer/)])
  const risky = open('autopilot', { response: 'Buy it at www.example.com' })
  await risky.ask()
  expect([risky.posted(), risky.status()]).toEqual([
    [],
    'Autopilot paused this answer: sensitive or uncertain wording.',
  ])
})

test('the same question ten times gets one answer, also once another stream has begun with the old ones waiting', async () => {
  const evening = open('autopilot')
  for (let time = 0; time < 10; time += 1) await evening.ask()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(evening.posted()).toHaveLength(1)
  // This clears the memory of answered questions, but those still waiting keep their mark, so no
  // pass picks them up again.
  evening.endStream()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(evening.posted()).toHaveLength(1)
  // Ten were asked, and the one that was answered left the list 1800 ms after its post.
  expect(evening.chat.questions.viewerQuestions).toHaveLength(9)
})

test('an answer of an earlier evening is posted by itself only once the creator has approved it tonight', async () => {
  // The service vouches for nothing here, so only the creator's approval can make an answer
  // verified.
  const evening = open('autopilot', { answered: false })
  const question = 'What time do you stream?'
  const approve = async () => {
    evening.draft().value = 'At nine today!'
    // Setting the value from a script fires no input event, and without one the edit would not
    // reach the answer.
    evening.draft().dispatchEvent(new Event('input'))
    await evening.press('Approve and Post')
    await vi.advanceTimersByTimeAsync(60_000)
  }
  await evening.ask(question)
  await approve()
  await evening.ask(question)
  // The first post was approved by hand, the second went out by itself. A post by hand does not
  // enter the autopilot's memory, so the repeated question is not taken for a duplicate.
  expect(evening.posted()).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(60_000)
  evening.endStream()
  await evening.ask(question)
  expect(evening.posted()).toHaveLength(2)
  expect(evening.status()).toBe('Autopilot paused this answer: you approved it on an earlier evening.')
  await approve()
  await evening.ask(question)
  // The new approval makes the answer current again: the third post is that approval, the fourth
  // the autopilot's.
  expect(evening.posted()).toHaveLength(4)
})

test('the autopilot that is switched on late leaves out what was asked long before', async () => {
  const evening = open('off')
  const { settings } = evening.interactions
  await evening.ask('What time do you stream?')
  await vi.advanceTimersByTimeAsync(300_000)
  await evening.ask('What game is this?')
  // At the next pass the first question is more than 300 seconds old and the second about five.
  // The limit is 180, so only the second goes to the service.
  evening.interactions.save(normalizeInteractionSettings({ ...settings, platformModes: { twitch: 'autopilot' } }))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(evening.tavrinHelp.mock.calls).toEqual([['What game is this?', 'public']])
})

test('the autopilot leaves alone what viewers ask each other', async () => {
  const evening = open('autopilot')
  evening.push({ tavrinName: 'Pip' })
  await evening.ask('@Ann when do you stream again?')
  // No @ stands in this text; the reply alone marks it as said to somebody else.
  await evening.say({ message: 'What time do you stream?', responseWorthyQuestion: true, reply: toAnn })
  await evening.pass()
  expect(evening.posted()).toEqual([])
  // This is addressed too, but to the assistant's own name, which is found although the case
  // differs.
  await evening.ask('@pip what time do you stream?')
  expect(evening.posted()).toEqual(['twitch: Every day at eight.'])
})

test('in the mode “speak” an answer is heard by everybody who asks', async () => {
  const evening = open('speak')
  for (const platform of ['twitch', 'kick', 'twitch'] as const) await evening.ask(undefined, platform)
  // The mode 'speak' does not ask the blocking rules, so neither the duplicate check nor the
  // cooldown holds back the second question from Twitch.
  expect(evening.spoken()).toEqual(['At eight.', 'At eight.', 'At eight.'])
})

test('the creator edits an answer and posts it once, and it is known the next time', async () => {
  const evening = open()
  await evening.ask()
  evening.draft().value = 'At nine today!'
  evening.draft().dispatchEvent(new Event('input'))
  const [approve] = [...document.querySelectorAll('button')].filter(
    ({ textContent }) => textContent === 'Approve and Post',
  )
  approve!.click()
  // The first click has already set the work to 'posting' and disabled the button. The third click
  // finds it disabled as well, because the work is then 'posted'.
  approve!.click()
  await vi.advanceTimersByTimeAsync(0)
  approve!.click()
  expect(evening.posted()).toEqual(['twitch: At nine today!'])
  // Longer than the 1800 ms for which a posted question stays in the list.
  await vi.advanceTimersByTimeAsync(2000)
  expect(evening.chat.questions.viewerQuestions).toEqual([])
  await evening.ask('what time do you stream')
  // Case and question mark make no difference to the lookup, so the approved words come back and
  // the service has still been called only once.
  expect([evening.draft().value, evening.tavrinHelp.mock.calls.length]).toEqual(['At nine today!', 1])
})

test('an answer that is being written stays, however many questions come meanwhile', async () => {
  const { ask, draft, say, pass } = open('suggestions')
  await ask()
  const writing = draft()
  writing.focus()
  const asked = Array.from({ length: 120 }, (_, place) => ({
    message: `Is it ${place}?`,
    responseWorthyQuestion: true,
  }))
  await say(...asked)
  await pass()
  // With 121 questions waiting, the focused editor must be the same element as before; a rebuilt
  // one would have lost the focus.
  expect(document.activeElement).toBe(writing)
  writing.blur()
  await say({ message: 'And now?', responseWorthyQuestion: true })
  await pass()
  // Once the focus is gone, the next question brings the list down to 100.
  expect(document.querySelectorAll('.questionDraft')).toHaveLength(100)
})

test('a lost answer to a post is never a second post, unless the creator has looked and says so', async () => {
  const evening = open('autopilot')
  // The rejection leaves open whether the post arrived, so the answer is marked as maybe posted
  // and its work goes back to 'none'.
  evening.bridge.sendChatResponse.mockRejectedValue(new DOMException('late', 'TimeoutError'))
  await evening.ask()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(evening.posted()).toHaveLength(1)
  expect(evening.status()).toBe('Delivery could not be confirmed. Check the original chat before sending again.')
  await evening.press('Post Again…')
  // The press only asks for confirmation. Nobody gives it here, so the count stays at one.
  expect(evening.posted()).toHaveLength(1)
  expect(evening.interactions.activity[0]!.kind).toBe('Chat reply needs attention')
})

test('a question that is removed while its answer is prepared is neither posted nor said', async () => {
  const evening = open('autopilot')
  const late = Promise.withResolvers<HelpAnswer>()
  // The promise is left open, so ask() returns with the answer still being prepared.
  evening.tavrinHelp.mockReturnValue(late.promise as never)
  const { id, platform } = await evening.ask()
  evening.remove({ kind: 'message', id: 'removal', platform, messageId: id, occurredAt: new Date().toISOString() })
  // The message counts as removed by now. The answer no longer stands, and the finished draft goes
  // no further.
  late.resolve({ answered: true, response: 'Every day at eight.' })
  await evening.pass()
  expect([evening.posted(), evening.spoken()]).toEqual([[], []])
})

test('an answer that waits to be said belongs to its question, and goes with it', async () => {
  const evening = open('speak')
  const asked = await evening.ask()
  await evening.suggestAnswer(evening.chat.questions.viewerQuestions[0]!)
  // The fourth argument is the message that the speech is about. The autopilot's speech and the
  // requested suggestion must both carry it.
  const about = evening.speech.queueTavrinSpeech.mock.calls.map((call: unknown[]) => call[3])
  expect(about).toEqual([asked, asked])
})

test('an answer that comes for another creator changes nothing', async () => {
  const evening = open()
  const late = Promise.withResolvers<HelpAnswer>()
  evening.tavrinHelp.mockReturnValue(late.promise as never)
  await evening.ask()
  // The question's scope is no longer current after this, so the late answer is dropped before it
  // becomes a draft.
  evening.push({ creatorId: 'omar' })
  late.resolve({ answered: true, response: 'Every day at eight.' })
  await evening.pass()
  expect([evening.spoken(), document.querySelector('.questionItem')]).toEqual([[], null])
})

test('an answer is prepared aloud for a viewer of TikTok by the name that stands in the chat', async () => {
  const evening = open('ask')
  const onPage = { source: 'direct-tiktok', authorName: 'user8374652', authorDisplayName: 'Petra' } as const
  await evening.say({ ...onPage, platform: 'tiktok', message: 'What time is it?', responseWorthyQuestion: true })
  await evening.pass()
  // The autopilot has already drafted silently, hence this label. Only the press has the answer
  // read aloud, with the display name instead of the account name.
  await evening.press('Prepare a New Answer')
  await evening.pass()
  expect(evening.spoken()).toEqual(['Here is a suggested answer for Petra. At eight.'])
})

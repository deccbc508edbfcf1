/*
 * Runs the whole chat window against a fake one and checks what the creator sees, hears and can
 * do. Most tests go the same way: openFakeChat gives the page and its mocks, say brings messages
 * in, press or a dispatched event acts on the page, and settled lets pending answers arrive. What
 * is then compared is the text on the page and the calls that reached the speech, inbox and bridge
 * mocks. Rows stand newest first, so rows()[0] is the last message said.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { ChatFailureCategory } from '../../../base/core/status.ts'
import type { ModerationActionResult } from '../../chat-readers/bridge.ts'
import { chatHeadline } from '../../chat-readers/chat-headline.ts'
import type { TavrinChatMessage } from '../../chat-readers/chat-message.ts'
import { chatsAwaited } from '../../chat-readers/chats-being-read.ts'
import { openFakeChat, settled } from './fake-chat.ts'

beforeEach(() => {
  // Welcomes and their settings are stored per computer. Left over from one test, they would keep
  // the viewers of the next from being greeted.
  localStorage.clear()
  sessionStorage.clear()
  // Date and performance move together with the timers, so removals stamped with the present time
  // fit the messages said before them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
})
afterEach(() => void vi.useRealTimers())

/**
 * Takes the first button whose label matches exactly; an aria-label goes before the text. A label
 * that occurs more than once needs the second argument, and a missing button fails the test right
 * here.
 */
const press = (label: string, within: ParentNode = document) => {
  const buttons = [...within.querySelectorAll('button')]
  buttons.find((button) => (button.getAttribute('aria-label') ?? button.textContent) === label)!.click()
}
/**
 * The event bubbles, so that a handler on the list or the document hears a key pressed inside a
 * row.
 */
const keyDown = (key: string) => new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })
const textOf = (selector: string) => document.querySelector(selector)?.textContent

// Each case changes one ordinary message and names what it sets off besides its row. An empty
// string means that the line is shown and nothing more happens.
test.each<[string, Partial<TavrinChatMessage>, string]>([
  ['an ordinary line', {}, 'welcomed spoken'],
  ['a question', { responseWorthyQuestion: true }, 'question welcomed spoken'],
  ['a bot', { authorName: '@NightBot', responseWorthyQuestion: true }, ''],
  ['the creator’s question', { roles: ['broadcaster'], responseWorthyQuestion: true }, 'spoken'],
  ['a line about a bot', { message: 'is Nightbot here' }, 'welcomed spoken'],
  ['a command', { message: '!tavrin dance', responseWorthyQuestion: true }, ''],
  ['an automation’s command', { automationCommand: true, responseWorthyQuestion: true }, ''],
  ['a TikTok arrival', { platform: 'tiktok', message: '[QIV_VIEWER_JOIN]' }, ''],
  ['a line read late', { platform: 'tiktok', catchUp: true }, ''],
  ['a flagged line', { message: 'look at www.example.com', responseWorthyQuestion: true }, 'flagged'],
  ['a flagged line that begins like a command', { message: '! see www.example.com' }, 'flagged'],
  ['a flagged line under a bot’s name', { authorName: 'NightBot', message: 'www.example.com' }, 'flagged'],
  ['a link of the creator’s own bot', { authorName: 'NightBot', roles: ['moderator'], message: 'www.example.com' }, ''],
  ['an automatic line', { automatic: true, message: 'Give at www.example.com' }, ''],
])('%s is shown, and besides that: %s', async (_, change, expected) => {
  const { say, rows, speech, attention } = openFakeChat({ mode: 'recommend', blockLinks: true })
  await say(change)
  const raised = attention.addLiveAttention.mock.calls.map(([{ kind }]) => (kind === 'moderation' ? 'flagged' : kind))
  // The order of these words is fixed by this array and says nothing about which happened first.
  const done = [
    ...raised,
    speech.queueWelcomeSpeech.mock.calls.length > 0 && 'welcomed',
    speech.queueChatSpeech.mock.calls.length > 0 && 'spoken',
  ]
  expect([rows().length, done.filter(Boolean).join(' ')]).toEqual([1, expected])
})

test('whatever viewers write is text, and nothing of it reaches into the next row', async () => {
  const { say, rows } = openFakeChat()
  const markup = '<img src=x onerror=alert(1)>'
  // The last character turns the direction of the text that follows it. Name and message each
  // stand in a bdi of their own, so its effect ends there.
  await say({ authorName: markup, message: `${markup}\u202e` })
  const [row] = rows()
  expect([...row!.querySelectorAll('bdi')].map(({ textContent }) => textContent)).toEqual([markup, `${markup}\u202e`])
  expect(row!.querySelector('img')).toBeNull()
})

test('new lines wait while somebody points at a row, and the button leads to them', async () => {
  const { say, texts } = openFakeChat()
  await say({ message: 'first' })
  // The movement makes the chat hold still: the first row stays alone while two lines wait behind
  // the button.
  document.querySelector('#chatFeed')!.dispatchEvent(new Event('pointermove', { bubbles: true }))
  await say({ message: 'second' }, { message: 'third' })
  expect([texts(), textOf('#chatNews')]).toEqual([['first'], '2 new'])
  press('2 new')
  expect([texts(), document.querySelector<HTMLElement>('#chatNews')!.hidden]).toEqual([
    ['third', 'second', 'first'],
    true,
  ])
})

test('the count of new lines only rises, however many wait', async () => {
  const { say, rows } = openFakeChat()
  await say({})
  press('Message options', rows()[0])
  // Every fifth message is from Kick: 100 of each 500, so 300 of the 1500 that three batches
  // bring.
  const batch = Array.from({ length: 500 }, (_, index) => ({ platform: index % 5 ? 'twitch' : 'kick' }) as const)
  for (let second = 0; second < 3; second += 1) await say(...batch)
  // The open menu holds all three batches back, and the count must go on past whatever number of
  // waiting lines is kept.
  expect(textOf('#chatNews')).toBe('1500 new')
  // The filter applies to the waiting lines too, so the button now counts the ones from Kick.
  press('Kick')
  expect(textOf('#chatNews')).toBe('300 new')
})

test('no row slides under a pointer when one above it is removed', async () => {
  const { say, remove, texts } = openFakeChat()
  const places = () => [...document.querySelector('#chatFeed')!.children].map(({ className }) => className)
  const [, second] = await say({ message: 'first' }, { message: 'second' })
  document.querySelector('#chatFeed')!.dispatchEvent(new Event('pointermove', { bubbles: true }))
  const event = { id: 'r', platform: 'twitch', occurredAt: new Date().toISOString() } as const
  // Takes away the upper row, since the second message stands above the first.
  remove({ ...event, kind: 'message', messageId: second!.id })
  // A gap fills the place of the removed row, so that the first message does not move up under the
  // pointer. It goes once the pointer has rested for three seconds.
  expect([texts(), places()]).toEqual([['first'], ['chatGap', 'chatMessage']])
  vi.advanceTimersByTime(3000)
  expect(places()).toEqual(['chatMessage'])
})

test('a pointer that only lies there holds up nothing, and presses nothing that slid under it', async () => {
  const { say, texts, rows, bridge } = openFakeChat()
  await say({ message: 'first' })
  document.querySelector('#chatFeed')!.dispatchEvent(new Event('pointermove', { bubbles: true }))
  // After three seconds without movement the pointer no longer holds the chat, so the next line
  // comes in above.
  vi.advanceTimersByTime(3000)
  await say({ message: 'second' })
  expect(texts()).toEqual(['second', 'first'])
  const remove = rows()[0]!.querySelector('[data-action="delete"]')!
  // A detail of 1 marks a click with the mouse; one from the keyboard or from a script has 0. The
  // row has just slid under the resting pointer, so the first such click is taken for a mistake
  // and the second one counts.
  remove.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
  expect(bridge.moderationAction).not.toHaveBeenCalled()
  remove.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
  expect(bridge.moderationAction).toHaveBeenCalledTimes(1)
})

// Four ways of turning away from an open menu. The last sends Escape to the body, where the key
// lands when the focused button is gone from the page.
test.each([
  ['its work is done', () => press('Keep in view')],
  ['somebody turns to something else', () => document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }))],
  ['Escape', () => document.querySelector('.optionsToggle')!.dispatchEvent(keyDown('Escape'))],
  ['Escape after a button has lost the focus', () => document.body.dispatchEvent(keyDown('Escape'))],
])('an open menu holds the chat until %s', async (_, turnAway) => {
  const { say, rows, texts } = openFakeChat()
  await say({ message: 'first' })
  press('Message options', rows()[0])
  await say({ message: 'second' })
  expect(texts()).toEqual(['first'])
  turnAway()
  vi.advanceTimersByTime(1000)
  expect(texts()).toEqual(['second', 'first'])
})

test('the keyboard goes into the chat and out again', async () => {
  const { say, rows } = openFakeChat()
  await say({ message: 'first' }, { message: 'second' })
  const list = document.querySelector<HTMLElement>('#chatFeed')!
  // Each key goes to whatever has the focus at that moment, so every press goes on from where the
  // one before led.
  const key = (name: string) => document.activeElement!.dispatchEvent(keyDown(name))
  list.focus()
  key('Enter')
  key('ArrowDown')
  expect(document.activeElement).toBe(rows()[1])
  rows()[1]!.querySelector<HTMLElement>('.optionsToggle')!.focus()
  // From a button inside a row, one Escape leads straight back to the list.
  key('Escape')
  expect(document.activeElement).toBe(list)
})

test('a raid on one platform leaves the page small and the other chats in reach', async () => {
  const { say, rows, texts } = openFakeChat()
  await say({ platform: 'youtube', message: 'a quiet chat' })
  for (let second = 0; second < 8; second += 1) {
    // The numbers run from 0 to 799, so every raider is another viewer.
    await say(...Array.from({ length: 100 }, (_, index) => ({ authorName: `Raider ${second * 100 + index}` })))
  }
  // The page keeps few rows, while the statistics still count all 800 raiders and the one quiet
  // message.
  expect(rows().length).toBeLessThan(20)
  expect(textOf('#chatStatistics')).toBe('801 messages this session.')
  press('YouTube')
  // The YouTube line was said before the whole raid and must still be there when its filter is
  // chosen.
  expect(texts()).toEqual(['a quiet chat'])
})

test('viewers who arrive leave the chat in view, and aren’t counted as messages', async () => {
  const { say, texts } = openFakeChat()
  await say({ platform: 'tiktok', message: 'a question' })
  const arrivals = (count: number) =>
    Array.from({ length: count }, () => ({ platform: 'tiktok', message: '[QIV_VIEWER_JOIN]' }) as const)
  await say(...arrivals(50))
  // Of fifty arrivals three rows remain, so the question is not pushed out of view.
  expect(texts()).toEqual(['joined', 'joined', 'joined', 'a question'])
  document.querySelector('#chatFeed')!.dispatchEvent(new Event('pointermove', { bubbles: true }))
  // The pointer holds the chat, so all of this waits. The button still says 1, because the 1500
  // arrivals are not counted as news.
  await say(...arrivals(1500), { platform: 'tiktok', message: 'an answer' })
  expect([textOf('#chatNews'), textOf('#chatStatistics')]).toEqual(['1 new', '2 messages this session.'])
})

test('small gifts leave the chat in view, and great ones stay', () => {
  const { chat } = openFakeChat()
  const give = (name: string, isSmall = true) =>
    chat.showEvent({
      id: name,
      platform: 'tiktok',
      card: () => Object.assign(document.createElement('div'), { textContent: name }),
      isSmall: () => isSmall,
    })
  // The great gift comes first and is thus the oldest, the one that fifty later gifts would push
  // out if size did not matter.
  give('lion', false)
  for (let count = 1; count <= 50; count += 1) give(`rose ${count}`)
  vi.advanceTimersByTime(1000)
  const shown = [...document.querySelector('#chatFeed')!.children].map(({ textContent }) => textContent)
  // The three newest small gifts remain above the great one.
  expect(shown).toEqual(['rose 50', 'rose 49', 'rose 48', 'lion'])
})

test('what a platform removes is gone from everywhere, also when it comes late', async () => {
  const { say, remove, rows, chat } = openFakeChat()
  // Both messages bear the usual name Ada, so the author id alone tells the question by ben from
  // the reply below it.
  const question = { authorId: 'ben', responseWorthyQuestion: true }
  const [first] = await say(question, {
    authorId: 'ada',
    reply: { messageId: 'earlier', authorName: 'Ben', message: 'hi' },
  })
  // Row 1 is the older message, the question. Keeping it in view puts a copy of it outside the
  // feed, which the removal must reach as well.
  press('Message options', rows()[1])
  press('Keep in view', rows()[1])
  expect([textOf('.keptMessages bdi'), textOf('.chatReplyContext')]).toEqual([
    '[Twitch] Ada: hello everybody',
    'Replying to Ben: hi',
  ])
  expect(textOf('#chatStatistics')).toMatch(/^2 messages this session.*1 question highlighted/)
  remove({ id: 'r', platform: 'twitch', kind: 'user', authorId: 'ben', occurredAt: new Date().toISOString() })
  expect([rows().length, textOf('#chatStatistics')]).toEqual([1, '1 message this session.'])
  expect(chat.questions.viewerQuestions).toEqual([])
  // The copy kept in view is gone, and so are Ben's words quoted in Ada's reply, although the
  // reply itself stays.
  expect(document.querySelector('.keptMessages li, .chatReplyContext')).toBeNull()
  expect(chat.chatWasRemoved(first!)).toBe(true)
  // The same message with the same id arrives once more after its removal and must not come back.
  await say({ ...first })
  expect(rows()).toHaveLength(1)
})

test('whoever is muted on TikTok gets no answer any more, and what they wrote stays', async () => {
  const { say, remove, rows, chat } = openFakeChat()
  // There is no author id here, so the handle has to match the id that the removal names.
  await say({ platform: 'tiktok', authorId: undefined, authorHandle: 'ben', responseWorthyQuestion: true })
  remove({ id: 'r', platform: 'tiktok', kind: 'user', authorId: 'ben', occurredAt: new Date().toISOString() })
  // The row stays, unlike after a removal of a user on Twitch; what ends is the wait for an
  // answer.
  expect([rows().length, chat.questions.viewerQuestions]).toEqual([1, []])
})

/**
 * Each case gives the bridge's answer, the class of the outcome line and its sentence. An answer
 * that says neither yes nor no counts as waiting, not as a failure, because the platform may have
 * acted all the same.
 */
const outcomes: [string, () => Promise<ModerationActionResult>, string, string][] = [
  ['done', async () => ({ acted: true, message: 'Deleted.' }), 'good', '✓ Deleted.'],
  ['done without a word', async () => ({ acted: true, message: '' }), 'good', '✓ Done.'],
  ['refused', async () => ({ acted: false, message: 'Kick says no.' }), 'bad', 'Kick says no.'],
  [
    'refused by the app',
    async () => {
      // Electron puts the words before the last colon in front of an error from the main process.
      // The creator should read the sentence after it and nothing else.
      throw new Error("Error invoking remote method 'x': Error: Connect this computer first.")
    },
    'bad',
    'Connect this computer first.',
  ],
  [
    'unanswered',
    async () => {
      // A timeout leaves open whether the action was carried out, so this error does not become a
      // refusal.
      throw new Error("Error invoking remote method 'x': TimeoutError: The operation was aborted")
    },
    'waiting',
    'The platform has not confirmed this yet. Check its chat before you try again.',
  ],
  [
    'answered without a word',
    async () => ({}),
    'waiting',
    'The platform has not confirmed this yet. Check its chat before you try again.',
  ],
]

test.each(outcomes)('a moderation action that was %s says so', async (_, answer, state, sentence) => {
  const { say, rows, bridge } = openFakeChat()
  bridge.moderationAction.mockImplementation(answer)
  const [message] = await say({ platform: 'kick' })
  press('Message options', rows()[0])
  press('Delete message', rows()[0]!.querySelector('.optionsPanel')!)
  await settled()
  // The request names the creator it was made for, and manual tells it apart from what automatic
  // moderation does.
  expect(bridge.moderationAction).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ expectedCreatorId: 'nina', manual: true, action: 'delete', messageId: message!.id }),
  )
  const line = document.querySelector('#chatModerationOutcome')!
  expect([line.classList.contains(state), line.textContent]).toEqual([true, `Delete · Ada · Kick: ${sentence}`])
})

// The removal event arrives once after an empty answer and once before any answer. Both orders
// must end with the same sentence.
test.each([
  ['after the answer got lost', false],
  ['while its answer is still awaited', true],
])('a platform’s own word settles an action %s', async (_, early) => {
  const { say, rows, remove, bridge } = openFakeChat({ mode: 'recommend', blockLinks: true })
  const { promise, resolve } = Promise.withResolvers<ModerationActionResult>()
  bridge.moderationAction.mockReturnValue(promise)
  await say({ platform: 'kick', message: 'www.example.com' })
  press('Timeout', rows()[0])
  if (!early) resolve({})
  await settled()
  const event = { id: 'r', platform: 'kick', occurredAt: new Date().toISOString() } as const
  remove({ ...event, kind: 'user', authorId: 'ada' })
  // In the late case the promise is already settled and this does nothing. In the early case the
  // empty answer comes now and must not overwrite what the platform confirmed.
  resolve({})
  await settled()
  expect(textOf('#chatModerationOutcome')).toBe('Timeout · Ada · Kick: ✓ Kick confirmed it.')
})

test.each([
  ['Cancel', []],
  ['Continue', ['ban']],
])('a ban is asked about first, and "%s" is heeded', async (answer, done) => {
  const { say, rows, bridge } = openFakeChat({ mode: 'recommend', blockLinks: true })
  bridge.moderationAction.mockResolvedValue({ acted: true, message: 'Banned.' })
  await say({ message: 'www.example.com' })
  const row = rows()[0]!
  press('Message options', row)
  // A flagged row offers the ban in two places, and both must ask first. That is why the expected
  // actions below are listed twice.
  for (const place of ['.flaggedActions', '.optionsPanel']) {
    press('Ban', row.querySelector(place)!)
    expect(textOf('#desktopConfirmationMessage')).toBe('Ban Ada on Twitch?')
    press(answer)
    await settled()
  }
  expect(bridge.moderationAction.mock.calls.map(([{ action }]) => action)).toEqual([...done, ...done])
})

test.each([
  ['Delete message', ['one']],
  ['Timeout', ['one', 'two']],
])('after "%s" the voice says nothing more of it', async (action, silenced) => {
  const { say, rows, bridge, speech } = openFakeChat()
  bridge.moderationAction.mockResolvedValue({ acted: true, message: 'Done.' })
  // The last one said stands on top, so the row acted on is "one". "two" is by the same author and
  // "three" by another.
  const messages = await say({ message: 'two' }, { message: 'three', authorId: 'ben' }, { message: 'one' })
  press('Message options', rows()[0])
  press(action, rows()[0]!.querySelector('.optionsPanel')!)
  await settled()
  const [[unwanted] = []] = speech.withdrawMessages.mock.calls
  // The speech mock received a predicate, not a list. Trying it on all three messages shows that
  // deleting silences one line and a timeout every line of its author.
  const gone = messages.filter((message) => unwanted!(message))
  expect(gone.map(({ message }) => message).toSorted()).toEqual(silenced)
})

test('an answer for the creator before is heard by nobody, and their chat is gone', async () => {
  const { say, rows, push, bridge, chat, speech } = openFakeChat()
  // The answer stays open until the test resolves it, which is after the creator has changed.
  const { promise, resolve } = Promise.withResolvers<ModerationActionResult>()
  const activity = vi.fn()
  bridge.moderationAction.mockReturnValue(promise)
  await say({ responseWorthyQuestion: true })
  chat.activity.add(activity)
  press('Delete message', rows()[0])
  push({ creatorId: 'omar' })
  // The change of creator empties the rows and the questions and stops the queued speech, all
  // before the answer arrives.
  expect([rows().length, chat.questions.viewerQuestions.length, speech.stopQueuedSpeech.mock.calls.length]).toEqual([
    0, 0, 1,
  ])
  resolve({ acted: true, message: 'Deleted.' })
  await settled()
  // The late answer belongs to the creator before, so neither the activity listener nor the
  // outcome line may show it.
  expect([activity.mock.calls.length, textOf('#chatModerationOutcome')]).toEqual([0, ''])
})

test('automatic moderation deletes an advertisement once and welcomes nobody for it', async () => {
  const { say, bridge, speech } = openFakeChat({ mode: 'automatic', blockLinks: true })
  bridge.moderationAction.mockResolvedValue({ acted: true, message: 'Deleted.' })
  const [spam] = await say({ message: 'hey, buy cheap twitch followers' })
  // The same message is delivered again with its id unchanged. It must not lead to a second
  // deletion.
  await say({ ...spam })
  expect(bridge.moderationAction.mock.calls.map(([{ action, manual }]) => [action, manual])).toEqual([
    ['delete', false],
  ])
  expect(speech.queueWelcomeSpeech).not.toHaveBeenCalled()
})

test('a flagged line from TikTok says who can moderate it there', async () => {
  const { say, rows, bridge } = openFakeChat({ mode: 'automatic', blockLinks: true })
  const line = { platform: 'tiktok', message: 'look at www.example.com' } as const
  await say(line, { ...line, source: 'direct-tiktok' })
  // The second line came straight from TikTok and stands on top. The two sources lead to different
  // advice, and even in automatic mode neither makes the bridge act.
  expect(rows()[0]!.textContent).toContain('in the options of their message')
  expect(rows()[1]!.textContent).toContain('Use TikTok’s own controls')
  expect(bridge.moderationAction).not.toHaveBeenCalled()
})

test('the assistant answers with the name and voice that came with the answer, or else with its own', async () => {
  const { chat, push, rows, speech } = openFakeChat()
  push({ tavrinName: 'Wisto' })
  const profile = { voiceRate: 1.3 } as TavrinChatMessage['profile']
  // The assistant is called Wisto by now, but this answer brings its own name and profile, and
  // both win. The goodbye after it brings none and appears under Wisto.
  chat.tavrinReply('Hello!', { from: { tavrinName: 'Rex', profile } })
  vi.advanceTimersByTime(1000)
  chat.tavrinReply('Bye!')
  vi.advanceTimersByTime(1000)
  expect(rows().map((row) => row.querySelector('bdi')!.textContent)).toEqual(['Wisto', 'Rex'])
  expect(speech.queueTavrinSpeech.mock.calls[0]![1]).toBe(profile)
})

test('a TikTok viewer’s channel opens from their line', async () => {
  const { say, rows, bridge } = openFakeChat()
  // The row shows the display name, but the channel must be opened by the account name.
  const viewer = { authorName: 'neon.nina', authorHandle: 'neon.nina', authorDisplayName: 'Nina 🌟' }
  await say({ platform: 'tiktok', source: 'direct-tiktok', authorId: undefined, ...viewer })
  press('Message options', rows()[0])
  press('Open viewer’s channel')
  expect(bridge.openViewerChannel).toHaveBeenCalledWith(expect.objectContaining({ authorUsername: 'neon.nina' }))
})

test('one line goes to several chats, each says how it went, and the text is held for two minutes', async () => {
  const { bridge, say, rows, speech } = openFakeChat()
  // Twitch accepts the line and Kick fails, so a single press has two different results to tell.
  bridge.sendChatResponse.mockImplementation(async ({ platform }) => {
    if (platform === 'kick') throw new Error("Error invoking remote method 'x': Error: Connection interrupted")
    return { sent: true, messageId: 'twitch:own' }
  })
  const field = document.querySelector<HTMLTextAreaElement>('#broadcastText')!
  const send = document.querySelector<HTMLButtonElement>('#chatComposer button')!
  const write = (text: string) => {
    field.value = text
    field.dispatchEvent(new Event('input'))
  }
  write('Welcome!')
  send.click()
  await settled()
  expect(textOf('#broadcastResult')).toBe(
    'Twitch: Sent · Kick: Connection interrupted Check those chats before resending. The same text can be sent again after two minutes; nothing is retried automatically.',
  )
  // One chat missed the text, so it stays in the field. The button is locked, since sending it
  // again at once would repeat it on Twitch.
  expect([field.value, send.disabled]).toEqual(['Welcome!', true])
  // The hold is on the text, not on the button: other words may be sent at once, and going back to
  // the first ones locks it again.
  write('Something else')
  expect(send.disabled).toBe(false)
  write('Welcome!')
  // One millisecond past two minutes, when both the hold and the old result are gone.
  vi.advanceTimersByTime(120_001)
  expect([send.disabled, textOf('#broadcastResult')]).toEqual([false, ''])
  send.click()
  await settled()
  // Twitch brings the creator's own line back under the id that the bridge reported with the
  // platform in front. It is shown as a row, but not read aloud.
  await say({ id: 'own', message: 'Welcome!' })
  expect([rows().length, speech.queueChatSpeech.mock.calls.length]).toEqual([1, 0])
})

test('a chat that answers late doesn’t take the focus from whoever types elsewhere', async () => {
  const { bridge } = openFakeChat()
  // Keeps the sending open, so that the creator can move to another field before the answer comes.
  const { promise, resolve } = Promise.withResolvers<{ sent: boolean }>()
  bridge.sendChatResponse.mockReturnValue(promise)
  const field = document.querySelector<HTMLTextAreaElement>('#broadcastText')!
  field.value = 'Hi!'
  field.dispatchEvent(new Event('input'))
  press('Send to all')
  // Counts the visible status lines alone: while sending, just one may speak.
  const warnings = [...document.querySelectorAll<HTMLElement>('#chatComposer [role="status"]:not([hidden])')]
  expect(warnings.map(({ textContent }) => textContent)).toEqual(['Sending to your connected chats…'])
  const elsewhere = document.querySelector<HTMLTextAreaElement>('#mutedBotNames')!
  elsewhere.focus()
  resolve({ sent: true })
  await settled()
  // The sent text is cleared from its field, and the focus stays where the creator has gone
  // meanwhile.
  expect([field.value, document.activeElement]).toEqual(['', elsewhere])
})

test('viewers who come together are welcomed in groups, each once', async () => {
  const { say, speech, push } = openFakeChat()
  // Character codes from 65 on give the names ViewerA to ViewerL.
  const viewers = Array.from({ length: 12 }, (_, index) => ({ authorName: `Viewer${String.fromCharCode(65 + index)}` }))
  await say(...viewers)
  vi.advanceTimersByTime(20_000)
  // All twelve write a second time. None of them may start another welcome.
  await say(...viewers)
  vi.advanceTimersByTime(20_000)
  const said = speech.queueWelcomeSpeech.mock.calls.map(([text]) => text)
  // Twelve viewers with at most five in a sentence make groups of five, five and two.
  expect(said).toEqual([
    'Welcome to the stream, ViewerA, ViewerB, ViewerC, ViewerD, and ViewerE!',
    'Welcome to the stream, ViewerF, ViewerG, ViewerH, ViewerI, and ViewerJ!',
    'Welcome to the stream, ViewerK and ViewerL!',
  ])
  expect(JSON.parse(localStorage.getItem('qiv-chat-welcomes:nina')!)).toHaveLength(12)
  // Who was welcomed is remembered for each creator separately, so ViewerA is new to this one.
  push({ creatorId: 'omar' })
  const messages = await say(viewers[0]!)
  vi.advanceTimersByTime(1000)
  expect(speech.queueWelcomeSpeech).toHaveBeenLastCalledWith(
    'Welcome to the stream, ViewerA!',
    expect.objectContaining({ profile: {}, about: messages }),
  )
})

test('a name that is blocked while its welcome waits costs nobody else theirs', async () => {
  const { say, speech, push } = openFakeChat()
  await say({ authorName: 'Ada' }, { authorName: 'Spoiler' })
  // The welcome is handed over together with a way to word it anew, because names may become
  // unwelcome before it is spoken.
  const [text, { reword }] = speech.queueWelcomeSpeech.mock.lastCall!
  expect(text).toBe('Welcome to the stream, Ada and Spoiler!')
  push({ tavrinProfile: { moderation: { customBlockedWords: ['spoiler'] } } as never })
  // Spoiler is now a blocked word and drops out, while Ada keeps her greeting.
  expect(reword()).toEqual({ text: 'Welcome to the stream, Ada!' })
})

test('whoever the other computer has greeted is read aloud, and not greeted anew', async () => {
  const { say, speech } = openFakeChat()
  // The mark says that another computer has already welcomed this viewer. It must hold for their
  // next line too, which comes without it.
  const [line] = await say({ message: 'still here', greeted: true })
  await say({ message: 'and now?' })
  // On TikTok, this computer saw them write to that one.
  const eve = { authorName: 'Eve', authorUsername: 'eve' }
  // The first of Eve's lines is automatic and marked as greeted; the second is an ordinary one
  // without the mark. The welcome is left out for both.
  await say({ ...eve, automatic: true, greeted: true }, eve)
  vi.advanceTimersByTime(20_000)
  expect(speech.queueChatSpeech).toHaveBeenNthCalledWith(1, line)
  expect(speech.queueWelcomeSpeech).not.toHaveBeenCalled()
})

test('TikTok’s viewers are named aloud as the chat shows them, or by their account where that can’t be said', async () => {
  const { say, speech, push } = openFakeChat()
  push({ activePlatforms: ['tiktok'] })
  const viewer = (authorHandle: string, authorDisplayName: string): Partial<TavrinChatMessage> => {
    const who = { authorId: undefined, authorName: authorHandle, authorHandle, authorDisplayName }
    return { platform: 'tiktok', source: 'direct-tiktok', ...who, responseWorthyQuestion: true }
  }
  // Without its emoji the first display name can be spoken. The second consists of nothing else,
  // so the account name stands in, with its dot read as a space.
  await say(viewer('user72615341', 'Jess ✨'), viewer('nina.k', '🌸'))
  expect(speech.queueWelcomeSpeech.mock.calls.map(([text]) => text)).toEqual([
    'Welcome to the stream, Jess and nina k!',
  ])
  // The button's label keeps the emoji that the spoken sentence below leaves out.
  press('Read to Me: Jess ✨ on TikTok')
  expect(speech.queueTavrinSpeech.mock.lastCall![0]).toBe('Question from Jess on TikTok. hello everybody')
})

test('no more welcomes are said in a minute than the creator wants', async () => {
  // Without groups each welcome greets one viewer, so the number of calls is the number of viewers
  // greeted.
  const settings = { groupBusy: false, minimumSeconds: 1, maximumPerMinute: 3 }
  localStorage.setItem('qiv-welcome-settings', JSON.stringify(settings))
  const { say, speech } = openFakeChat()
  const counts: number[] = []
  for (let minute = 0; minute < 3; minute += 1) {
    for (let viewer = 0; viewer < 10; viewer += 1) {
      await say({ authorName: `Viewer ${minute} ${viewer}` })
      // Five seconds between viewers is well above the minimum of one, so the maximum of three a
      // minute is what holds the others back.
      vi.advanceTimersByTime(5000)
    }
    counts.push(speech.queueWelcomeSpeech.mock.calls.length)
  }
  // The counts add up over the passes: three more each time, and nothing made up for later.
  expect(counts).toEqual([3, 6, 9])
})

test('a viewer who is banned in the meantime isn’t welcomed', async () => {
  const { say, remove, speech } = openFakeChat()
  await say({ authorName: 'Ada' })
  // Ada's welcome has just been said, so these two wait out the usual pause of four seconds. The
  // ban falls into that wait.
  await say({ authorName: 'Ben', authorId: 'ben' }, { authorName: 'Cleo' })
  const occurredAt = new Date().toISOString()
  remove({ id: '1', platform: 'twitch', kind: 'user', authorId: 'ben', occurredAt })
  vi.advanceTimersByTime(5000)
  const said = speech.queueWelcomeSpeech.mock.calls.map(([text]) => text)
  expect(said).toEqual(['Welcome to the stream, Ada!', 'Welcome to the stream, Cleo!'])
})

test('a viewer whom the creator names as a bot isn’t welcomed any more, whatever their name is made of', async () => {
  const { say, speech } = openFakeChat()
  await say({ authorName: 'Ada' })
  await say({ authorName: 'song_helper.x' }, { authorName: 'Cleo' })
  const names = document.querySelector<HTMLTextAreaElement>('#mutedBotNames')!
  // The saved name differs from the viewer's in its capitals and contains an underscore and a dot;
  // it must match all the same.
  names.value = 'Song_Helper.x'
  names.dispatchEvent(new Event('input', { bubbles: true }))
  press('Save bot names')
  vi.advanceTimersByTime(5000)
  const said = speech.queueWelcomeSpeech.mock.calls.map(([text]) => text)
  expect(said).toEqual(['Welcome to the stream, Ada!', 'Welcome to the stream, Cleo!'])
})

test('welcomes that wait are never said once they are switched off', async () => {
  const { say, speech } = openFakeChat()
  const [ada] = await say({ authorName: 'Ada' })
  // isFor is asked later, when the welcome is about to be spoken, whether it still applies to a
  // viewer.
  const [, { isFor }] = speech.queueWelcomeSpeech.mock.lastCall!
  await say({ authorName: 'Ben' })
  expect([isFor(ada), speech.queueWelcomeSpeech.mock.calls.length]).toEqual([true, 1])
  document.querySelector<HTMLInputElement>('#welcomeEnabled')!.click()
  press('Save welcomes')
  vi.advanceTimersByTime(20_000)
  // Switching welcomes off stops both kinds of waiting: Ben's is never queued, and Ada's, already
  // queued, no longer applies to her.
  expect([isFor(ada), speech.queueWelcomeSpeech.mock.calls.length]).toEqual([false, 1])
})

test('a welcome that waits is no longer for viewers of a platform that fell silent', async () => {
  const { say, speech } = openFakeChat()
  const viewers = await say({ authorName: 'Ada' }, { authorName: 'Ben', platform: 'kick' })
  const [, { isFor, reword }] = speech.queueWelcomeSpeech.mock.lastCall!
  speech.silentPlatforms.add('kick')
  // One sentence greets viewers of two platforms, so each is asked about separately and the
  // wording is made from those who remain.
  expect(viewers.map(isFor)).toEqual([true, false])
  expect(reword(viewers.filter(isFor))).toEqual({ text: 'Welcome to the stream, Ada!' })
})

test('nobody is welcomed once chat access is off', async () => {
  const { say, push, speech, shell } = openFakeChat()
  await say({ authorName: 'Ada' })
  // Forgets Ada's welcome, so that the check at the end sees nothing but what came after it.
  speech.queueWelcomeSpeech.mockClear()
  await say({ authorName: 'Ben' })
  // Spreads the current profile, so that chat access is the one setting that changes.
  push({ tavrinProfile: { ...shell.status.current!.tavrinProfile, chatReaderEnabled: false } })
  vi.advanceTimersByTime(20_000)
  expect(speech.queueWelcomeSpeech).not.toHaveBeenCalled()
})

test('viewers of a silenced platform aren’t welcomed before it is heard again', async () => {
  const { say, speech } = openFakeChat()
  await say({ authorName: 'Ada' })
  speech.queueWelcomeSpeech.mockClear()
  // This viewer is already waiting when Twitch falls silent, and is not welcomed afterwards
  // without writing again.
  await say({ authorName: 'Waits' })
  speech.silentPlatforms.add('twitch')
  await say({ authorName: 'Ben' }, { authorName: 'Cleo', platform: 'kick' })
  vi.advanceTimersByTime(20_000)
  speech.silentPlatforms.clear()
  // Ben wrote once while Twitch was silent. That must not have used up his welcome, so his next
  // line brings it.
  await say({ authorName: 'Ben' })
  vi.advanceTimersByTime(20_000)
  const said = speech.queueWelcomeSpeech.mock.calls.map(([text]) => text)
  expect(said).toEqual(['Welcome to the stream, Cleo!', 'Welcome to the stream, Ben!'])
})

test('a question that can’t be read aloud says why', async () => {
  const { say, speech } = openFakeChat()
  await say({ responseWorthyQuestion: true })
  // The reason comes from the speech side; the question card has to show it instead of doing
  // nothing.
  speech.whySilent.mockReturnValue('It holds a muted word.')
  press('Read to Me: Ada on Twitch')
  expect(textOf('#questionQueueStatus')).toBe('It holds a muted word.')
})

test('a question that is dismissed is told, and the keyboard stands at the next one', async () => {
  const { chat, say } = openFakeChat()
  const told = vi.fn()
  chat.activity.add(told)
  // The account name is a bare user number, so the activity entry has to take the display name to
  // say who asked.
  const onPage = { platform: 'tiktok', source: 'direct-tiktok', authorName: 'user8374652' } as const
  for (const authorDisplayName of ['Ada', 'Ben']) {
    await say({ ...onPage, authorDisplayName, responseWorthyQuestion: true })
  }
  const waiting = () => document.querySelectorAll<HTMLElement>('#questionQueueCard li')
  // The card is not filled at once, so the test waits for both entries before it takes hold of the
  // first.
  await vi.waitFor(() => expect(waiting()).toHaveLength(2))
  const dismiss = waiting()[0]!.querySelector<HTMLButtonElement>('[aria-label^=Dismiss]')!
  dismiss.focus()
  dismiss.click()
  expect(told).toHaveBeenLastCalledWith({ kind: 'Dismissed question', detail: 'Ada · tiktok · no response' })
  // The focused button vanishes with its entry. The focus moves to the question that is now first,
  // so that the keyboard does not lose its place.
  expect(document.activeElement).toBe(waiting()[0])
})

test('after a sign-out nobody’s welcome is remembered', async () => {
  const { say, push } = openFakeChat()
  await say({})
  vi.advanceTimersByTime(1000)
  // Each entry joins the platform and the author's id, so the same id on two platforms counts as
  // two viewers.
  expect(localStorage.getItem('qiv-chat-welcomes:nina')).toBe('["twitch:ada"]')
  push({ paired: false, creatorId: '' })
  expect(localStorage.getItem('qiv-chat-welcomes:nina')).toBeNull()
})

test('the filter falls back to every chat when its platform is turned off', async () => {
  const { say, push, texts } = openFakeChat()
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('.chatFilters [aria-pressed]')]
      .filter(({ hidden }) => !hidden)
      .map(({ textContent }) => textContent)
  await say({ platform: 'kick', message: 'on Kick' }, { message: 'on Twitch' })
  press('Kick')
  expect(texts()).toEqual(['on Kick'])
  const rest: PlatformId[] = ['twitch', 'youtube']
  push({ connectedPlatforms: rest, activePlatforms: rest })
  // The Kick button is gone, so a filter left on Kick could not be undone. The line already read
  // from Kick stays in the full list.
  expect([texts(), shown()]).toEqual([
    ['on Twitch', 'on Kick'],
    ['All', 'Twitch', 'YouTube'],
  ])
})

// Each case gives the active chats and YouTube's reason, then the headline for all chats and the
// class and word of YouTube's own row. A missing stream leaves the headline to a chat that is
// being read; a failed authorization takes it over.
test.each<[PlatformId[], ChatFailureCategory, string, string]>([
  [['twitch', 'youtube'], 'stream_unavailable', 'Reading Twitch chat', 'state: Waiting for stream'],
  [['youtube'], 'stream_unavailable', 'Waiting for stream', 'state: Waiting for stream'],
  [['twitch', 'youtube'], 'authorization', 'YouTube chat needs a look', 'state bad: Needs a look'],
])('%j with "%s" on YouTube: %s', (activePlatforms, reason, headline, word) => {
  const { push } = openFakeChat()
  const twitch = { state: 'waiting', detail: '', lastMessageAt: '' } as const
  const youtube = { ...twitch, state: 'unavailable', reason } as const
  const status = push({ connectedPlatforms: activePlatforms, activePlatforms, readerHealth: { twitch, youtube } })
  const state = document.querySelector('#chatReadersCard .row:has([data-platform="youtube"]) .state')!
  expect([chatHeadline(status), `${state.className}: ${state.textContent}`]).toEqual([headline, word])
})

test('TikTok that asks for a sign-in offers its setup, and one that waits for the LIVE doesn’t', () => {
  const { push } = openFakeChat()
  const setUp = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Set up TikTok')!
  // Without a reason the key is left out altogether, which stands for TikTok asking for a sign-in.
  const offers = (reason?: ChatFailureCategory) => {
    const tiktok = { state: 'unavailable', detail: '', lastMessageAt: '', ...(reason && { reason }) } as const
    push({ activePlatforms: ['tiktok'], readerHealth: { tiktok } })
    return !setUp.hidden
  }
  expect([offers(), offers('stream_unavailable')]).toEqual([true, false])
})

test('a chat that another computer reads is no trouble of this one', () => {
  const { push } = openFakeChat()
  const twitch = { state: 'reconnecting', reason: 'another_reader', detail: '', lastMessageAt: '' } as const
  const platforms: PlatformId[] = ['twitch']
  // The platform is wanted and active, but on standby here. The reader's state alone would look
  // like a lost connection, so the reason has to decide.
  const status = push({
    activePlatforms: platforms,
    wantedPlatforms: platforms,
    standbyPlatforms: platforms,
    readerHealth: { twitch },
  })
  const state = document.querySelector('#chatReadersCard .row:has([data-platform="twitch"]) .state')!
  // The plain class without "bad" shows that this is not marked as trouble.
  expect([chatHeadline(status), state.className, state.textContent, chatsAwaited(status)]).toEqual([
    'Another computer reads your chat',
    'state',
    'Read elsewhere',
    'Standing by',
  ])
  expect(textOf('.chatEmpty')).toMatch(/^Another computer reads your chat\. /)
})

test('a chat that is still being reached isn’t called read', () => {
  const { push } = openFakeChat()
  const twitch = { state: 'reconnecting', detail: 'Retrying in 3 seconds.', lastMessageAt: '' } as const
  // The same state as in the test before, but without a reason, so here it does mean that the
  // connection is still being made.
  expect(chatHeadline(push({ activePlatforms: ['twitch'], readerHealth: { twitch } }))).toBe('Connecting to your chats')
})

/*
 * Checks how questions and flagged messages enter the creator's inbox and leave it again. Some
 * tests join createChatAttention to a real inbox on a fake window and read its items; the others
 * open a whole fake chat and look at the predicates handed to its resolving mock. Equal questions
 * share one item, so much here is about who still waits when one of the askers is answered or
 * removed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { mountLiveAttention } from '../../../evening/live-attention/window/index.ts'
import { fakeLiveScreen } from '../../../evening/live-screen/window/fake-live-screen.ts'
import { createChatAttention } from './chat-attention.ts'
import { openFakeChat } from './fake-chat.ts'

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }))
afterEach(() => void vi.useRealTimers())

/**
 * Two calls with the same storage act as two starts of the app: the second inbox reads what the
 * first one left, but its chat attention knows none of the earlier questions.
 */
function openInbox(storage = memoryStorage()) {
  const { shell, push } = openFakeWindow()
  const inbox = mountLiveAttention(shell, fakeLiveScreen(shell), storage)
  push({ paired: true, creatorId: 'nina' })
  const items = () => inbox.liveAttentionItems
  return { chat: createChatAttention(inbox), items, open: () => items().filter((item) => !item.resolvedAt) }
}

test('a removal after a restart settles what the inbox kept of its messages, and nothing else', () => {
  const publishedAt = '2026-10-29T20:00:00.000Z'
  const message = {
    id: '1',
    platform: 'twitch',
    authorId: 'ada',
    authorName: 'Ada',
    message: 'hi?',
    publishedAt,
  } as const
  // All four messages derive from this one, each with one thing changed: another id, another
  // author, another platform.
  const said = { ...message, responseWorthyQuestion: true, blockedPhraseMatched: false, profile: {} }
  const storage = memoryStorage()
  const before = openInbox(storage)
  before.chat.raise('question', said, said.message)
  before.chat.resolve('question', said)
  before.chat.raise('moderation', { ...said, id: '2' }, 'link')
  before.chat.raise('moderation', { ...said, id: '3', authorId: 'ben', authorName: 'Ben' }, 'link')
  before.chat.raise('moderation', { ...said, id: '4', platform: 'kick' }, 'link')
  // The page closes here, so the second inbox depends on what was stored by then.
  dispatchEvent(new Event('pagehide'))

  const { chat, items, open } = openInbox(storage)
  // Four items were raised and the question was resolved, which leaves three open.
  expect([items().length, open().length]).toEqual([4, 3])
  // The new chat attention has no waiting questions to go by, so the items' own platform, author
  // and time must be enough. Ada on Twitch is meant, so Ben's item 3 and the Kick item 4 stay
  // open.
  chat.moderate({ platform: 'twitch', kind: 'user', authorId: 'ada', occurredAt: '2026-10-29T20:01:00.000Z' })
  expect(new Set(open().map(({ referenceId }) => referenceId))).toEqual(new Set(['3', '4']))
  // What is handled shows no removed words either.
  expect(items().map(({ referenceId }) => referenceId)).not.toContain('1')
})

test('a question that a hundred newer ones push out asks for nobody any more', async () => {
  const { say, chat, attention } = openFakeChat()
  const questions = Array.from({ length: 101 }, (_, index) => ({
    id: `${index}`,
    message: `What is ${index}?`,
    responseWorthyQuestion: true,
  }))
  await say(...questions)
  // The questions are numbered 0 to 100. The list holds 100, so number 0 is gone and number 1 is
  // now the oldest.
  expect([chat.questions.viewerQuestions.length, chat.questions.viewerQuestions[0]!.message.id]).toEqual([100, '1'])
  // The inbox is a mock here, so the last predicate it was given is tried on two items: it must
  // settle the question that was pushed out and spare the oldest that remains.
  const [settles] = attention.resolveAttentionWhere.mock.calls.at(-1)!
  const item = (referenceId: string) => ({ kind: 'question', platform: 'twitch', referenceId })
  expect([settles(item('0')), settles(item('1'))]).toEqual([true, false])
})

test('a question that several ask needs the creator once, until nobody waits for its answer any more', () => {
  const { chat, open } = openInbox()
  const ask = (id: string, message: string) => {
    const said = { id, message, platform: 'twitch', authorId: id, authorName: id } as const
    const asked = { ...said, publishedAt: '', responseWorthyQuestion: true, blockedPhraseMatched: false, profile: {} }
    chat.raise('question', asked, message)
    return asked
  }
  // The two differ in capitals and in the question mark, and still count as the same question.
  const [first, second] = [ask('ada', 'What song is this?'), ask('ben', 'what song is THIS')]
  ask('kim', 'When do you stream again?')
  // The item keeps the id of whoever asked first and counts the second asker as another
  // occurrence.
  expect(open().map(({ referenceId, occurrences }) => [referenceId, occurrences])).toContainEqual(['ada', 2])
  expect(open()).toHaveLength(2)
  // Ben still waits for the same answer, so the item stays although it bears Ada's id.
  chat.resolve('question', first)
  expect(open()).toHaveLength(2)
  // Now nobody waits any more, and the item is found under Ada's id, not under Ben's.
  chat.resolve('question', second)
  expect(open().map(({ referenceId }) => referenceId)).toEqual(['kim'])
})

test('a question stays open for the others when one who asked it is banned', () => {
  const { chat, open } = openInbox()
  const [ada, ben] = ['ada', 'ben'].map((id) => {
    const said = { id, message: 'What song is this?', platform: 'twitch', authorId: id, authorName: id } as const
    return {
      ...said,
      publishedAt: '2026-10-29T20:00:00.000Z',
      responseWorthyQuestion: true,
      blockedPhraseMatched: false,
      profile: {},
    }
  })
  const askers = () => open().map(({ title }) => title)
  const ban = (authorId: string) =>
    chat.moderate({ platform: 'twitch', kind: 'user', authorId, occurredAt: '2026-10-29T20:01:00.000Z' })
  for (const said of [ada!, ben!]) chat.raise('question', said, said.message)
  // Ada's item is forgotten, since it repeats her words, and the question is told anew under Ben's
  // name.
  ban('ada')
  expect(askers()).toEqual(['Question from ben on Twitch'])
  // Ada asks again while the question already stands under Ben's name. Her second ban takes her
  // off the waiting list and leaves the item untouched.
  chat.raise('question', ada!, ada!.message)
  ban('ada')
  expect(askers()).toEqual(['Question from ben on Twitch'])
  chat.resolve('question', ben!)
  expect(askers()).toEqual([])
})

test('clearing the chat settles whatever it asked for', async () => {
  const { say, attention } = openFakeChat({ mode: 'recommend', blockLinks: true })
  await say({ message: 'www.example.com' })
  document.querySelector<HTMLElement>('#clearChat')!.click()
  // Tries each predicate that the inbox was given on three kinds of item. Each chat kind turns up
  // once, so a single call settled both, and a raid is not the chat's to settle.
  const settled = attention.resolveAttentionWhere.mock.calls.flatMap(([settles]) =>
    ['moderation', 'question', 'raid'].filter((kind) => settles({ kind })),
  )
  expect(settled).toEqual(['moderation', 'question'])
})

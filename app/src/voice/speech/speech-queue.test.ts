/*
 * Checks whose turn it is in the speech queue and how long texts are cut. `order` plays a whole
 * queue through: it picks an index, removes that item and feeds the new chat count into the next
 * pick, so the tests can compare complete sequences.
 */
import { expect, test } from 'vitest'
import { nextSpeechIndex, type SpeechQueueItem, speechBurstAfter, speechSegments } from './speech-queue.ts'

type Named = Omit<SpeechQueueItem, 'profile'>

const many = (kind: SpeechQueueItem['kind'], count: number): Named[] =>
  Array.from({ length: count }, (_, index) => ({ text: `${kind} ${index + 1}`, kind }))

/** What is said, one after another. */
function order(waiting: Named[], consecutiveChat = 0): string[] {
  const queue = waiting.map((item) => ({ ...item, profile: {} }))
  const said: string[] = []
  for (let count = consecutiveChat; queue.length > 0; ) {
    // The loop runs only while something waits, so the index is never -1, with which `splice`
    // would remove the last item.
    const [item] = queue.splice(nextSpeechIndex(queue, count), 1)
    count = speechBurstAfter(item!, count)
    said.push(item!.text)
  }
  return said
}

test('chat and welcomes take turns', () => {
  const said = order([...many('welcome', 2), ...many('chat', 7)])
  // Three chats bring the count to 3, welcome 1 sets it back to 0, and three more chats let
  // welcome 2 in.
  expect(said.join(', ')).toBe('chat 1, chat 2, chat 3, welcome 1, chat 4, chat 5, chat 6, welcome 2, chat 7')
  expect(order([...many('welcome', 3), ...many('emote', 1)])).toEqual([
    'emote 1',
    'welcome 1',
    'welcome 2',
    'welcome 3',
  ])
})

test('what is urgent goes first, and the rest when nobody else waits', () => {
  const queue: Named[] = [
    { text: 'thanks' },
    { text: 'urgent welcome', kind: 'welcome', priority: true },
    ...many('chat', 1),
    { text: 'reply', priority: 100 },
  ]
  // Starts with the count at 3. The reply leaves it there, so the welcome goes before chat; its
  // own `priority` has no effect, since welcomes are passed over in the search for urgent items.
  expect(order(queue, 3)).toEqual(['reply', 'urgent welcome', 'chat 1', 'thanks'])
  expect(nextSpeechIndex([], 0)).toBe(-1)
})

test('a long text is cut between its sentences', () => {
  const sentence = `${'a'.repeat(99)}.`
  // Each sentence has 100 characters: two and a space make 201, and a third would make 302, over
  // the limit of 240.
  expect(speechSegments(` ${sentence} ${sentence} ${sentence} Bye`)).toEqual([
    `${sentence} ${sentence}`,
    `${sentence} Bye`,
  ])
  // Without a sentence end there is nowhere to cut, so a part may be longer than the limit.
  expect(speechSegments('a'.repeat(300))).toHaveLength(1)
  const priced = `${sentence} ${sentence} It costs $5.50 at example.com! ${sentence}`
  // A cut needs a space after the mark. One inside “$5.50” or “example.com” would show up here as
  // an added space.
  expect(speechSegments(priced).join(' ')).toBe(priced)
  expect(speechSegments(' 💜 ')).toEqual([])
})

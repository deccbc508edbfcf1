/*
 * Feeds `parseAppMessages` with made-up messages. `message(1)` is valid and has an id of 36 ones,
 * and `ids` reads back the first digit of each id that got through, so [1, 2, 3] shows both the
 * selection and its order.
 */
import { expect, test } from 'vitest'
import { parseAppMessages } from './service-messages.ts'

const message = (digit: number, change: object = {}) => ({
  id: String(digit).repeat(36),
  title: ' Maintenance ',
  body: 'At noon.',
  tone: 'warning',
  action: 'account',
  ...change,
})
const ids = (value: unknown) => parseAppMessages(value).map(({ id }) => Number(id[0]))

test('takes the first three well-formed messages, each once', () => {
  expect(parseAppMessages([message(1)])).toEqual([{ ...message(1), title: 'Maintenance' }])
  expect(ids([message(1), message(1), message(2), message(3), message(4)])).toEqual([1, 2, 3])
  // The ten empty entries use up all that is read of a list, so the valid eleventh isn't reached.
  expect(ids([...Array(10).fill({}), message(1)])).toEqual([])
  expect(ids({ 0: message(1) })).toEqual([])
})

test.each([
  { id: 'x' },
  { id: 'A'.repeat(36) },
  { title: '  ' },
  { title: 'a'.repeat(81) },
  { body: 'one\nline too many' },
  { body: 7 },
])('drops a message with %j', (change) => {
  expect(ids([message(1, change), message(2)])).toEqual([2])
})

test('offers no action and no tone of its own making', () => {
  const [read] = parseAppMessages([message(1, { action: 'https://example.org', tone: 'loud' })])
  expect(read).toMatchObject({ action: '', tone: 'info' })
})

/*
 * Checks which console lines lead to an action, given their level, their source and the page
 * shown.
 */
import { expect, test } from 'vitest'
import { consoleAction } from './hosted-console.ts'

/**
 * The look-alike host begins with this very text, so comparing prefixes would let it through;
 * comparing parsed origins doesn't.
 */
const origin = 'https://center.example'
/**
 * Matches the fault pattern, so in the rows that use it only level and source decide: level 2 is
 * enough, level 1 is not.
 */
const fault = 'Uncaught ReferenceError: x is not defined'

test.each([
  ['a fault of the page', { level: 3, message: fault, sourceId: `${origin}/page.js` }, 'broken-page'],
  ['a fault without a source', { level: 2, message: fault, sourceId: '' }, 'broken-page'],
  ['a fault that is only told', { level: 1, message: fault, sourceId: '' }, undefined],
  ['another error', { level: 3, message: 'No picture', sourceId: '' }, undefined],
  ['a foreign script', { level: 3, message: fault, sourceId: 'https://cdn.example/x.js' }, undefined],
  ['a look-alike host', { level: 3, message: fault, sourceId: 'https://center.example.net/x.js' }, undefined],
  ['no address', { level: 3, message: fault, sourceId: 'data:text/javascript,x' }, undefined],
  ['the chat length marker', { level: 1, message: 'QIV_OPEN_CHAT_LENGTH', sourceId: '' }, 'open-chat-length'],
  ['the search marker', { level: 1, message: 'QIV_OPEN_SEARCH', sourceId: '' }, 'open-search'],
  ['a foreign marker', { level: 1, message: 'QIV_OPEN_CHAT_LENGTH', sourceId: 'https://cdn.example' }, undefined],
])('%s', (_case, line, action) => {
  expect(consoleAction(line, `${origin}/account`, origin)).toBe(action)
})

// The empty `sourceId` excludes nothing here; the address of the shown page alone rules these
// lines out, markers included.
test('a provider’s page asks for nothing and breaks nothing', () => {
  for (const message of [fault, 'QIV_OPEN_CHAT_LENGTH', 'QIV_OPEN_TIKTOK_COMPATIBILITY']) {
    expect(consoleAction({ level: 3, message, sourceId: '' }, 'https://id.twitch.tv/', origin)).toBeUndefined()
  }
})

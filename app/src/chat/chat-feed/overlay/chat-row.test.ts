/*
 * Checks the text and the data attributes of the rows that `createChatRow` builds, from a short
 * line that the cases alter.
 */
import { expect, test } from 'vitest'
import type { ChatWidgetLine } from '../chat-widget-line.ts'
import { createChatRow } from './chat-row.ts'

const row = (line: Partial<ChatWidgetLine>) =>
  createChatRow({ id: '1', platform: 'twitch', authorName: 'Ada', message: 'Hi', ...line })

const marker = '[QIV_VIEWER_JOIN]'
/**
 * The tags must come out as plain text, and the 600 letters show that a long message isn't cut.
 */
const long = `${'x'.repeat(600)}\n<script>alert(1)</script>`

test.each<[string, Partial<ChatWidgetLine>, string]>([
  ['a message', {}, 'Ada · Hi'],
  ['markup and line breaks as they were written', { message: long }, `Ada · ${long}`],
  ['a viewer who came to a TikTok LIVE', { platform: 'tiktok', message: marker }, 'Ada joined'],
  ['the same words on another platform', { platform: 'kick', message: marker }, `Ada · ${marker}`],
  ['the same words in a sentence', { platform: 'tiktok', message: `What is ${marker}?` }, `Ada · What is ${marker}?`],
])('shows %s', (_, line, words) => {
  // `textContent` joins the name, the dot and the message; a join notice has no dot.
  expect(row(line).textContent).toBe(words)
})

test('marks the platform and the role', () => {
  expect(row({ platform: 'kick', role: 'vip' }).dataset).toMatchObject({ platform: 'kick', role: 'vip' })
})

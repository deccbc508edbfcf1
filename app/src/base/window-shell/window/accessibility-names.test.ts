/*
 * Checks on small pieces of markup which name a field ends up with, which headings become
 * focusable, and that elements added after the start are treated the same way.
 */
import { beforeEach, expect, test } from 'vitest'
import { wait } from '../../core/wait.ts'
import { applyAccessibilityNames, keepAccessibilityNames } from './accessibility-names.ts'

beforeEach(() => document.body.replaceChildren())

const names = () => [...document.querySelectorAll('input, textarea')].map((field) => field.getAttribute('aria-label'))

test('names fields that have no name, by the best words there are', () => {
  document.body.innerHTML = `
    <label for="labelled">Read chat</label><input id="labelled" placeholder="Not this">
    <input aria-label="Own name">
    <input id="search" placeholder="Find a viewer">
    <input id="chat_min-length">
    <textarea name="chatLengthInput"></textarea>
    <input>`
  applyAccessibilityNames()
  // The first is null because its label already names it, so the placeholder isn't used.
  // 'chat_min-length' loses its separators, 'chatLengthInput' is split at its capitals, and the
  // bare input falls back to 'setting'.
  expect(names()).toEqual([null, 'Own name', 'Find a viewer', 'Chat min length', 'Chat Length Input', 'Setting'])
})

test('lets script focus headings and keeps the tab stops that others set', () => {
  document.body.innerHTML = '<h2>Chat</h2><h2 tabindex="0">Alerts</h2>'
  applyAccessibilityNames()
  expect([...document.querySelectorAll('h2')].map((heading) => heading.getAttribute('tabindex'))).toEqual(['-1', '0'])
})

test('reaches what is added later', async () => {
  keepAccessibilityNames()
  document.body.innerHTML = '<p id="updateState"></p>'
  document.body.append(Object.assign(document.createElement('input'), { id: 'code' }))
  // A mutation observer reports only after the running code has yielded, so without this pause the
  // input would have no name yet.
  await wait(0)
  expect(names()).toEqual(['Code'])
  expect(document.getElementById('updateState')?.getAttribute('aria-live')).toBe('polite')
})

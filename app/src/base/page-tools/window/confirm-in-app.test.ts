/*
 * Asks questions through the dialog in the page, presses its buttons by their labels and awaits
 * the promises that come back. The dialog is looked up by id, so the body is emptied before each
 * test; otherwise the one from an earlier test would be found first.
 */
import { beforeEach, expect, test } from 'vitest'
import { createConfirmInApp } from './confirm-in-app.ts'

const text = (id: string) => document.getElementById(id)?.textContent
const press = (label: string) =>
  [...document.querySelectorAll('button')].find((button) => button.textContent === label)?.click()

beforeEach(() => document.body.replaceChildren())

test('answers what was pressed', async () => {
  const confirm = createConfirmInApp()
  const kept = confirm('Delete <b>this</b> recap?')
  expect(text('desktopConfirmationTitle')).toBe('Please confirm')
  // The tags are still there in `textContent`, so the question was put in as text and not parsed
  // as markup.
  expect(text('desktopConfirmationMessage')).toBe('Delete <b>this</b> recap?')
  press('Cancel')
  expect(await kept).toBe(false)
  const confirmed = confirm('Delete it?', 'Delete recap')
  expect(text('desktopConfirmationTitle')).toBe('Delete recap')
  press('Continue')
  expect(await confirmed).toBe(true)
})

test('a newer question answers the waiting one with no', async () => {
  const confirm = createConfirmInApp()
  const first = confirm('First?')
  const second = confirm('Second?')
  expect(await first).toBe(false)
  expect(text('desktopConfirmationMessage')).toBe('Second?')
  press('Continue')
  expect(await second).toBe(true)
})

test('Escape after an earlier yes means no', async () => {
  const confirm = createConfirmInApp()
  const first = confirm('First?')
  press('Continue')
  await first
  const second = confirm('Second?')
  // Like Escape, this closes without a value, which leaves `returnValue` as it was. Without the
  // reset for each question, the earlier "confirm" would count as a yes here.
  document.querySelector('dialog')?.close()
  expect(await second).toBe(false)
})

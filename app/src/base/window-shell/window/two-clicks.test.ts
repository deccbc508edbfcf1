/*
 * Sends pairs of mousedown events to a page and checks which second presses the browser may still
 * answer by selecting text.
 */
import { expect, test } from 'vitest'
import { element } from '../../page-tools/window/index.ts'
import { selectNoTextByPressing } from './two-clicks.ts'

test('a second click selects a word only where the first one wasn’t on a button', () => {
  selectNoTextByPressing()
  const [text, field] = [element('p', { text: 'A page' }), element('input')]
  const button = element('button', {}, element('span', { text: 'Finish' }))
  document.body.append(text, button, element('label', { text: 'Name' }, field))
  const press = (target: Element, detail: number) =>
    target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, detail }))
  // `detail` is the click count. `dispatchEvent` returns false once a listener has prevented the
  // default, so false means that nothing gets selected.
  const selects = (first: Element, second: Element) => press(first, 1) && press(second, 2)

  // The press lands on the span inside the button, so the listener has to look up through its
  // ancestors.
  expect(selects(button.firstElementChild!, text)).toBe(false)
  expect(selects(text, text)).toBe(true)
  expect(selects(field, field)).toBe(true)
})

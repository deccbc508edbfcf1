/*
 * Sends clicks with a chosen `detail`, the number of the click in its series, to buttons in the
 * page. Importing the module is enough to put its listeners in place. What it remembers of the
 * last press outlives a test, so each test starts with a click of detail 1, which the guard lets
 * through.
 */
import { expect, test } from 'vitest'
import { element } from './dom.ts'
import { createButton } from './pieces.ts'
import './double-clicks.ts'

test('the second click of a double click presses no button that has only just come under the pointer', () => {
  const presses: string[] = []
  const [call, done] = ['Call', 'Done'].map((label) => createButton(label, 'secondary', () => presses.push(label)))
  document.body.append(call!, done!)
  const click = (button: HTMLElement | undefined, detail: number) =>
    button!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail }))

  // The second click lands on another button and is stopped, which leaves Call remembered as
  // pressed. So the third click, on Call again, goes through, and a first click on Done does too.
  click(call, 1)
  click(done, 2)
  click(call, 3)
  click(done, 1)
  expect(presses).toEqual(['Call', 'Call', 'Done'])
})

test('a double click turns a switch around once, and presses twice what stays the same', () => {
  const chatVoice = createButton('Pause', 'secondary', () => {
    chatVoice.textContent = chatVoice.textContent === 'Pause' ? 'Resume' : 'Pause'
  })
  let subs = 0
  const add = createButton('+1', 'secondary', () => {
    subs += 1
  })
  document.body.append(chatVoice, add)
  // The guard remembers the label before the button's own handler runs: "Pause" has become
  // "Resume" by the second click, which is stopped, while "+1" reads the same and counts twice.
  for (const button of [chatVoice, add]) {
    for (const detail of [1, 2]) button.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }))
  }
  expect([chatVoice.textContent, subs]).toEqual(['Resume', 2])
})

test('a second click selects a word only where the first one wasn’t on a button', () => {
  const text = element('p', { text: 'A page' })
  const finish = createButton('Finish', 'primary', () => {})
  document.body.append(text, finish)
  // `dispatchEvent` answers false when a listener prevented the default, which here is selecting
  // the word.
  const selects = (first: Element, second: Element) => {
    first.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 }))
    return second.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true, detail: 2 }))
  }
  expect(selects(finish, text)).toBe(false)
  expect(selects(text, text)).toBe(true)
})

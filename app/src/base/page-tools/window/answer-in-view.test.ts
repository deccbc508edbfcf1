/*
 * Builds cards that each hold a button and a status line, clicks in one and watches which lines
 * scroll.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { element } from './dom.ts'
import { createButton, createCard, createStatusLine } from './pieces.ts'

afterEach(() => vi.unstubAllGlobals())

function cardWithLine(...around: HTMLElement[]) {
  const line = createStatusLine()
  // Replaced by a spy, so that calls are counted and nothing has to be laid out.
  const scrolled = vi.spyOn(line.root, 'scrollIntoView').mockImplementation(() => {})
  const button = createButton('Save', 'secondary', () => {})
  const [place] = around
  place?.append(line.root)
  document.body.append(createCard({ title: 'Names' }, button, place ?? line.root))
  return { line, button, scrolled }
}

test('the answer to what somebody did comes into view, and nothing else moves the page', () => {
  // A click made by a script doesn't count as a user's activation, so the test claims one.
  vi.stubGlobal('navigator', { userActivation: { isActive: true } })
  const [used, other] = [cardWithLine(), cardWithLine()]
  const inList = cardWithLine(element('div', { class: 'containedHistory' }))

  used.button.click()
  for (const { line } of [used, other]) line.say('Saved.')
  expect([used, other].map(({ scrolled }) => scrolled.mock.calls.length)).toEqual([1, 0])

  inList.button.click()
  inList.line.say('Opening platform chat…')
  // The click was in this very card; the list around the line is what holds it still.
  expect(inList.scrolled).not.toHaveBeenCalled()
})

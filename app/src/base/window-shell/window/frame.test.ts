/*
 * Tests how the frame places and makes cards, moves the focus and words the headline. Each test
 * builds its own frame on a fresh `.wrap`, because `beforeEach` replaces the body.
 * `getClientRects` is mocked, as the frame asks it whether the focused element is drawn, and
 * without layout it would have no boxes to report.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { element } from '../../page-tools/window/dom.ts'
import { createRouteTable } from '../route-table.ts'
import { createFrame } from './frame.ts'

/** Every element that isn't hidden counts as drawn; this page has no layout. */
function drawUnlessHidden(this: Element) {
  // Only the length of the list matters, so one empty object stands for a box. `closest` looks at
  // ancestors too: whatever lies in a hidden panel or an excluded card counts as not drawn.
  return (this.closest('[hidden], [data-task-excluded="true"]') ? [] : [{}]) as unknown as DOMRectList
}

/** The test page computes no visibility of its own. */
function heading(text: string, hidden = false) {
  const made = element('h2', { text, hidden })
  made.style.visibility = 'visible'
  return made
}

beforeEach(() => {
  vi.spyOn(Element.prototype, 'getClientRects').mockImplementation(drawUnlessHidden)
  document.body.innerHTML = '<main class="wrap"></main>'
})

const frame = () =>
  createFrame(
    document.querySelector<HTMLElement>('.wrap')!,
    { topActions: element('div'), headerLines: element('div') },
    createRouteTable(),
  )

test('cards keep their order and show on their own routes only', () => {
  const { place, panel, showPage } = frame()
  const card = (id: string, routes: string[], order?: number) =>
    place(element('section', { id }), { panel: 'localPanel', routes, ...(order !== undefined && { order }) })
  // The orders are 900, then the usual 100, then 0. `usual` goes before `last` as 900 is above
  // 100, and `first` before `usual` as 100 is above 0.
  card('last', ['live'], 900)
  card('usual', ['live', 'command'])
  showPage('live', { panel: 'localPanel' })
  // Placed while `live` is open, so it must be marked as excluded at once, without another
  // `showPage`.
  card('first', ['command'], 0)
  const cards = [...panel('localPanel').querySelectorAll<HTMLElement>('[data-local-sections]')]
  expect(cards.map(({ id, dataset }) => `${id} ${dataset.taskExcluded}`)).toEqual([
    'first true',
    'usual false',
    'last false',
  ])
})

test('a card is made when its page is first opened, and one that fails takes no other away', () => {
  const reported = vi.spyOn(console, 'error').mockImplementation(() => {})
  const { place, panel, showPage, makeCards } = frame()
  const make = vi.fn(() => element('section', { id: 'late' }))
  const broken = () => {
    throw new Error('Not this one.')
  }
  // The broken card waits ahead of the good one: an error that escaped would keep `make` from
  // being called.
  for (const card of [broken, make]) place(card, { panel: 'localPanel', routes: ['live'] })
  showPage('command', { panel: 'localPanel' })
  // Both routes share the panel, so this shows that the route decides, not the panel.
  expect(make).not.toHaveBeenCalled()
  showPage('live', { panel: 'localPanel' })
  showPage('live', { panel: 'localPanel' })
  makeCards()
  // Cards leave the waiting list before they are made, so neither the second opening nor
  // `makeCards` tries the broken one again.
  expect([make.mock.calls.length, reported.mock.calls.length]).toEqual([1, 1])
  expect(panel('localPanel').querySelector<HTMLElement>('#late')!.dataset.taskExcluded).toBe('false')
})

test('a navigation moves the focus to the heading of the page, the first page does not', () => {
  const { panel, showPage } = frame()
  // The hidden heading stands first, so the focus has to pass over it.
  panel('customizePanel').append(heading('Hidden', true), heading('Own heading'))
  showPage('command', { panel: 'localPanel' })
  expect(document.activeElement).toBe(document.body)
  showPage('advanced-overview', { panel: 'customizePanel', ownHeading: true })
  expect(document.activeElement?.textContent).toBe('Own heading')
  expect([panel('localPanel').hidden, panel('customizePanel').hidden]).toEqual([true, false])
})

test('the focus follows to a heading that comes with the opening, and stays where the page has put it', () => {
  const { panel, showPage, focusHeading } = frame()
  showPage('command', { panel: 'localPanel' })
  focusHeading()
  expect(document.activeElement).toBe(document.body)
  showPage('feature-library', { panel: 'customizePanel', ownHeading: true })
  // The heading arrives after `showPage`, which therefore had none to focus; `focusHeading` makes
  // up for it.
  panel('customizePanel').append(heading('Feature Library'), element('button', { text: 'Add' }))
  focusHeading()
  expect(document.activeElement?.textContent).toBe('Feature Library')
  panel('customizePanel').querySelector('button')!.focus()
  focusHeading()
  expect(document.activeElement?.textContent).toBe('Add')
})

test('the headline says how the page stands, under its name', () => {
  const { showPage, refreshHeadline } = frame()
  let chats = 'No chat is read'
  showPage('community', { panel: 'localPanel', headline: () => chats })
  // The frame keeps the function, not its answer, so a refresh picks up the new words.
  chats = 'Reading four chats'
  refreshHeadline()
  expect(document.querySelector('.pageHead h2')?.textContent).toBe('Reading four chats')
  expect(document.querySelector('.pageHead .eyebrow')?.textContent).toBe('AUDIENCE & CHAT')
})

/*
 * Drives the search dialog with clicks, typed input and key events against a small hand-made
 * sidebar, and checks the rows, the status line and what gets opened. One nav element serves every
 * test and is refilled before each; search() then puts a new dialog on the page and returns
 * helpers that read the DOM afresh at each call. Changes to the sidebar reach the dialog through a
 * MutationObserver, so their effect shows once a test has awaited something.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { wait } from '../../../core/wait.ts'
import { createNavigationSearch, type NavigationControlEntry } from './navigation-search.ts'

const sidebar = document.createElement('nav')

beforeEach(() => {
  sidebar.innerHTML = `
    <button data-nav-key="command" title="Home"></button>
    <button data-nav-key="live" title="Live"></button>
    <div data-sidebar-group="studio">
      <button data-nav-key="studio" title="Overlay Studio"></button>
      <div hidden>
        <button data-nav-key="overlay-editor" title="Project Editor"></button>
        <button data-nav-key="alerts" data-search-only="true" title="Alerts"></button>
        <button data-nav-key="overlay-media" title="Media"></button>
      </div>
    </div>
    <div data-feature-hidden="true"><button data-nav-key="charity" data-search-only="true" title="Charity"></button></div>`
  document.body.replaceChildren(sidebar)
})

const wheel: NavigationControlEntry = {
  id: 'wheel',
  label: 'Giveaway wheel',
  keywords: ['wheel'],
  area: 'Stream tools',
  description: 'Spin it.',
  route: 'live',
  state: 'disabled',
  open: vi.fn(),
}

function search(options: { selected?: () => void; isWhole?: () => boolean } = {}) {
  const created = createNavigationSearch(sidebar, {
    canonical: (key) => (key === 'studio' ? 'live' : key),
    describe: (route) => (route === 'live' ? 'What runs now.' : ''),
    ...options,
  })
  const dialog = document.querySelector<HTMLDialogElement>('#navigationSearch')!
  const field = dialog.querySelector('input')!
  const rows = () => [...dialog.querySelectorAll<HTMLButtonElement>('li button')]
  return {
    ...created,
    dialog,
    field,
    rows,
    names: () => rows().map((row) => row.querySelector('strong')?.textContent),
    status: () => dialog.querySelector('[role=status]')?.textContent,
    type(query: string) {
      field.value = query
      field.dispatchEvent(new Event('input'))
    },
    // Keys start where the focus is, as in a browser, because the dialog treats Enter and End
    // differently on the field and on a row.
    press(key: string, isComposing = false) {
      const from = dialog.contains(document.activeElement) ? document.activeElement! : dialog
      from.dispatchEvent(new KeyboardEvent('keydown', { key, isComposing, bubbles: true, cancelable: true }))
    },
  }
}

test('lists what the sidebar would open, and what it marks as findable', () => {
  const { trigger, names, status, type } = search()
  trigger.click()
  // The studio button leads to live by its canonical key and gets no row of its own. Of the three
  // pages in the hidden group, the one marked search-only is listed.
  expect(names()).toEqual(['Home', 'Live', 'Alerts'])
  expect(status()).toBe('Suggested tools')
  type('overlay studio')
  expect(names()).toEqual(['Live', 'Alerts'])
  type('charity')
  // Charity is marked search-only too, but it stands inside a part that is hidden with its
  // feature.
  expect(status()).toBe('No matching tools. Try another name or browse Feature Library.')
})

test('opens a page through its sidebar button, and no page that is gone', () => {
  const selected = vi.fn()
  const clicked = vi.fn()
  const { open, type, press, rows, status, dialog } = search({ selected })
  const live = sidebar.querySelector<HTMLButtonElement>('[data-nav-key=live]')!
  live.addEventListener('click', clicked)
  open()
  type(' live ')
  // The observer can't run before this synchronous click, so the old row is still there and
  // choose() has to find out by itself that the page is gone.
  live.disabled = true
  rows()[0]?.click()
  expect(status()).toBe('That tool is no longer available. Choose another result.')
  expect([dialog.open, clicked.mock.calls.length]).toEqual([true, 0])
  live.disabled = false
  type('live')
  // An Enter that belongs to an input method confirms a word and must not open the result.
  press('Enter', true)
  expect(dialog.open).toBe(true)
  press('Enter')
  expect(dialog.open).toBe(false)
  expect(clicked).toHaveBeenCalledTimes(1)
  expect(selected).toHaveBeenCalledWith('live', 'live')
})

test('offers stream controls above pages, and alone in Live Mode', () => {
  const { open, type, names, rows, status, provideControls, controlsOnly } = search()
  controlsOnly(true)
  // A provider that throws is skipped, and the entries of the next one still arrive.
  provideControls(() => {
    throw new Error('not ready')
  })
  provideControls(() => [
    wheel,
    { ...wheel, id: 'lost', route: 'charity' },
    { ...wheel, id: 'design', route: 'command' },
  ])
  open()
  // Controls are not even asked for while the field is empty, so the status gives a hint instead.
  expect([names(), status()]).toEqual([[], 'Type a stream control, for example wheel, subs, goal or poll.'])
  type('wheel')
  // All three entries match the word, but the one on the hidden charity page and the one on Home
  // are left out.
  expect(names()).toEqual(['Giveaway wheel · Disabled — enable in Feature Library'])
  expect(rows()[0]?.querySelector('small')?.textContent).toBe('Live · Stream tools · Spin it.')
  rows()[0]?.click()
  expect(wheel.open).toHaveBeenCalledTimes(1)
})

test('waits for the pages that are still to come, and opens what was asked for meanwhile', async () => {
  let whole = false
  const { open, type, press, dialog, names, status } = search({ isWhole: () => whole })
  const clicked = vi.fn()
  open()
  type('alerts')
  // There is no result to open yet, so this Enter is remembered.
  press('Enter')
  expect([names(), status(), dialog.open]).toEqual([[], 'Your tools are still loading…', true])
  whole = true
  const alerts = sidebar.querySelector<HTMLElement>('[data-nav-key="alerts"]')!
  alerts.addEventListener('click', clicked)
  // Turning whole to true redraws nothing by itself; the changed title is what wakes the observer,
  // and that draw carries out the remembered Enter.
  alerts.title = 'Alerts & sounds'
  await wait(0)
  expect([clicked.mock.calls.length, dialog.open]).toEqual([1, false])
})

test('offers a card behind the page that answers as well', () => {
  const { open, type, names, status, provideControls } = search()
  provideControls(() => [{ ...wheel, label: 'Live chat', state: 'ready', card: true }])
  open()
  type('live')
  expect([names(), status()]).toEqual([['Live', 'Live chat'], 'Matching tools'])
})

test('moves through the results by keyboard and keeps them while nothing changes', () => {
  const { open, press, rows, dialog, type, field } = search()
  open()
  // The focus is in the field, which counts as no row, so ArrowUp wraps to the last of the three
  // rows.
  press('ArrowUp')
  expect(document.activeElement).toBe(rows()[2])
  press('ArrowDown')
  expect(document.activeElement).toBe(rows()[0])
  press('End')
  expect(document.activeElement).toBe(rows()[2])
  const [first] = rows()
  // The same query gives the same results, so the row elements stay and keep their focus.
  type('')
  expect(rows()[0]).toBe(first)
  // New results replace the focused row, and the focus goes back to the field instead of being
  // lost.
  type('home')
  expect(document.activeElement).toBe(field)
  press('Escape')
  expect(dialog.open).toBe(false)
})

/*
 * Checks createNavigation together with a real sidebar in a nav element that is made anew for each
 * test. Pages are provided by route, keys are opened by call or by key press, and the results are
 * read from the current route, the showPage mock and the sidebar's buttons.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createNavigation } from './navigation.ts'
import type { NavigationSearch } from './navigation-search.ts'
import { createSidebar } from './sidebar.ts'

beforeEach(() => {
  document.body.innerHTML = '<nav></nav>'
})

function navigation(...provided: string[]) {
  const showPage = vi.fn()
  const root = document.querySelector('nav')!
  // The callback names made before it exists, which works as long as the sidebar calls it only
  // after the next line has run.
  const sidebar = createSidebar(root, (route) => made.openSidebarRoute(route))
  // The search is touched only by openSearch and provideControls, which no test here calls, so an
  // empty object will do.
  const made = createNavigation({ sidebar, search: {} as NavigationSearch, showPage })
  for (const route of provided) made.provide(route, { panel: 'localPanel' })
  const entries = () => [...root.querySelectorAll<HTMLButtonElement>('[data-nav-key]')]
  return { made, sidebar, root, showPage, entries, keys: () => entries().map(({ dataset }) => dataset.navKey) }
}

test('the sidebar holds what has a page, in its own order, under its workspace', () => {
  const { keys, root } = navigation('tavrin-voice', 'connections', 'command', 'tavrin-personality')
  // The workspace entry tavrin appears though nobody provided it, ahead of its two pages.
  expect(keys()).toEqual(['command', 'tavrin', 'tavrin-voice', 'tavrin-personality', 'connections'])
  expect(root.querySelector('[data-sidebar-group=tavrin] [data-nav-parent=tavrin]')).not.toBeNull()
})

test.each([
  ['studio', 'overlay-editor'],
  ['giveaways', 'overlay-editor'],
  ['alert-output', 'overlay-output'],
  ['tavrin', 'tavrin-voice'],
  ['live', 'live'],
])('the key "%s" opens "%s"', (key, route) => {
  const { made } = navigation('command', 'overlay-editor', 'overlay-output', 'tavrin-voice', 'live')
  made.openSidebarRoute(key)
  expect(made.route).toBe(route)
})

test('a workspace opens the first page that is there; a key without a page leaves the open one', () => {
  // Without tavrin-voice, which the table above has the workspace open, the next page under it is
  // taken.
  const { made, showPage } = navigation('command', 'tavrin-personality')
  made.openSidebarRoute('tavrin')
  expect(made.route).toBe('tavrin-personality')
  // Forgets the call made by opening tavrin, so the 0 below counts only the two keys that lead
  // nowhere.
  showPage.mockClear()
  for (const key of ['subathon', 'tavrin-voice']) made.openSidebarRoute(key)
  expect([made.route, made.offers('tavrin-voice'), showPage.mock.calls.length]).toEqual([
    'tavrin-personality',
    false,
    0,
  ])
})

test('marks the open page and its workspace', () => {
  const { made, entries } = navigation('command', 'tavrin-voice')
  made.openSidebarRoute('tavrin-voice')
  // In order: command, the workspace tavrin, and its open page.
  expect(entries().map((entry) => entry.getAttribute('aria-current'))).toEqual([null, 'location', 'page'])
})

test('the administration stays hidden until it is allowed', () => {
  const { sidebar, root } = navigation('command', 'admin-accounts')
  const group = root.querySelector<HTMLElement>('[data-sidebar-group=administration]')!
  expect(group.hidden).toBe(true)
  sidebar.showAdministration(true)
  expect(group.hidden).toBe(false)
})

test('arrow keys open pages and keep the focus in the sidebar', () => {
  const { made, root, entries } = navigation('command', 'live', 'connections')
  // Without layout an entry has no boxes, so each is given one by hand.
  for (const entry of entries()) entry.getClientRects = () => [{}] as unknown as DOMRectList
  const press = (key: string) => root.dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }))
  press('ArrowRight')
  expect([made.route, document.activeElement]).toEqual(['live', entries()[1]])
  // End goes to the last entry, from where ArrowRight comes round to the first.
  press('End')
  press('ArrowRight')
  expect(made.route).toBe('command')
})

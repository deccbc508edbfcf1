/*
 * Runs createNavigation together with the real route table and sidebar, and checks which page a
 * key leads to, which entries the menu offers and what a page is told as it opens, stays open or
 * is left. navigation() provides the named routes with a bare panel; a test adds pages with
 * callbacks through provide(), opens keys and then reads the route, the showPage mock or the data
 * attributes of the entries.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { element } from '../../../page-tools/window/index.ts'
import { createRouteTable } from '../../route-table.ts'
import { createNavigation } from './navigation.ts'
import type { NavigationSearch } from './navigation-search.ts'
import { createSidebar } from './sidebar.ts'

beforeEach(() => {
  document.body.innerHTML = '<nav></nav>'
})

function navigation(...provided: string[]) {
  const showPage = vi.fn()
  const root = document.querySelector('nav')!
  const table = createRouteTable()
  // made is set on the next line; the sidebar calls back only when somebody uses it, so the order
  // works.
  const sidebar = createSidebar(root, table, (route) => made.openSidebarRoute(route))
  // An empty search will do, because createNavigation touches it only when one of the search
  // methods is called.
  const made = createNavigation({ table, sidebar, search: {} as NavigationSearch, showPage })
  for (const route of provided) made.provide(route, { panel: 'localPanel' })
  const entries = () => [...root.querySelectorAll<HTMLButtonElement>('[data-nav-key]')]
  return { made, sidebar, root, showPage, entries, keys: () => entries().map(({ dataset }) => dataset.navKey) }
}

test('the sidebar holds what has a page, in its own order, under its group', () => {
  const { keys, root } = navigation('tavrin-voice', 'connections', 'command', 'tavrin-personality')
  // The order comes from the table, not from the calls. The tavrin entry has no page here; it is
  // there as the head of its group.
  expect(keys()).toEqual(['command', 'tavrin', 'tavrin-voice', 'tavrin-personality', 'connections'])
  expect(root.querySelector('[data-sidebar-group=tavrin] [data-nav-parent=tavrin]')).not.toBeNull()
})

// A key is tried as it stands, then in its canonical form, then as a group whose first provided
// page is taken.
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

test('a group opens the first page that is there; a key without a page leaves the open one', () => {
  const { made, showPage } = navigation('command', 'tavrin-personality')
  made.openSidebarRoute('tavrin')
  expect(made.route).toBe('tavrin-personality')
  showPage.mockClear()
  // Neither key finds a page, so openSidebarRoute returns before it changes the route or calls
  // showPage.
  for (const key of ['subathon', 'tavrin-voice']) made.openSidebarRoute(key)
  expect([made.route, made.offers('tavrin-voice'), showPage.mock.calls.length]).toEqual([
    'tavrin-personality',
    false,
    0,
  ])
})

test('a feature brings a page that no table knows, and hears which key led there', () => {
  const { made, keys, entries } = navigation('command', 'live', 'connections', 'overlay-editor')
  const opened = vi.fn()
  // Without a page of its own yet, this key falls back to the editor; once provided below, its own
  // page comes first.
  made.openSidebarRoute('widget-watermark')
  expect(made.route).toBe('overlay-editor')
  const route = {
    key: 'widget-watermark',
    label: 'Watermark',
    area: 'home',
    description: 'Your name in a corner.',
  } as const
  made.provide(route, { panel: 'watermarkPanel', opened })
  // No table knows this key, so it gets a label made from its words and an entry that is hidden
  // from the menu. Links can still open it.
  made.provide('night-shift', { panel: 'localPanel', opened })
  expect(keys()).toEqual([
    'command',
    'live',
    'widget-watermark',
    'night-shift',
    'studio',
    'overlay-editor',
    'connections',
  ])
  expect(entries()[3]!.dataset.featureHidden).toBe('true')
  for (const key of ['widget-watermark', 'night-shift']) made.openSidebarRoute(key)
  expect(made.label).toBe('Night shift')
  expect(opened.mock.calls.flat()).toEqual(['widget-watermark', 'night-shift'])
  made.provide('overlay-editor', { panel: 'localPanel', opened })
  made.openSidebarRoute('widget-chat')
  // The callback gets the key that was asked for, not the route it led to. Providing the editor a
  // second time has replaced its earlier page.
  expect([made.route, opened.mock.lastCall]).toEqual(['overlay-editor', ['widget-chat']])
})

test('the pages of a feature that is switched off are offered nowhere until it is back', () => {
  const { made, entries } = navigation('command', 'subathon-settings')
  made.provide('subathon', { panel: 'localPanel', feature: 'subathon' })
  // Its parent belongs to one feature and the page itself to another; its own feature counts
  // first.
  const own = { key: 'coffee', label: 'Coffee', area: 'home', parent: 'subathon', description: '' } as const
  made.provide(own, { panel: 'localPanel', feature: 'rewards', entry: 'search' })
  const offered = () =>
    entries().flatMap(({ dataset }) => (dataset.featureHidden === 'true' ? [] : [[dataset.navKey, dataset.searchOnly]]))
  // The function answers whether a feature is off. The settings page names no feature and takes
  // that of its parent, so it goes too, while coffee stays.
  made.offerFeatures((feature) => feature === 'subathon')
  expect(offered()).toEqual([
    ['command', 'false'],
    ['coffee', 'true'],
  ])
  made.offerFeatures(() => false)
  expect(offered()).toHaveLength(4)
})

test('a group leaves the menu and comes back, also one that has no page of its own', () => {
  const { made, entries } = navigation('command', 'overlay-editor')
  const hidden = () => entries().flatMap(({ dataset }) => (dataset.featureHidden === 'true' ? [dataset.navKey] : []))
  // Studio has no page here, but a page under it has one, so its entry can be hidden. The second
  // key has neither, and changes nothing.
  made.hideRoutes(['studio', 'community-points'])
  expect(hidden()).toEqual(['studio'])
  // Studio is no longer in the list but is remembered as once hidden, which is how its entry gets
  // offered again.
  made.hideRoutes([])
  expect(hidden()).toEqual([])
})

test('a page hears when it is left', () => {
  const { made } = navigation('command')
  const left = vi.fn()
  made.provide('live', { panel: 'localPanel', left })
  // Opening the page that is already open doesn't count as leaving it.
  for (const key of ['live', 'live']) made.openSidebarRoute(key)
  expect(left).not.toHaveBeenCalled()
  made.openSidebarRoute('command')
  expect(left).toHaveBeenCalledTimes(1)
})

test('marks the open page and its group', () => {
  const { made, entries } = navigation('command', 'tavrin-voice')
  made.openSidebarRoute('tavrin-voice')
  // Home has no mark, the group is marked as the location and the open entry as the page.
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
  for (const entry of entries()) entry.getClientRects = () => [{}] as unknown as DOMRectList
  const press = (key: string) =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  // Stands in for the search trigger, a button in the sidebar that leads to no page.
  root.prepend(element('button', { text: 'Find a tool' }))
  root.querySelector('button')!.focus()
  press('ArrowRight')
  expect([made.route, document.activeElement]).toEqual(['live', entries()[1]])
  press('End')
  // From the last entry the arrow goes round to the first.
  press('ArrowRight')
  expect(made.route).toBe('command')
})

test('a page looks again and again while it is open, and never beside another one', () => {
  vi.useFakeTimers()
  const { made } = navigation('command')
  const look = vi.fn()
  made.provide('live', { panel: 'localPanel', look })
  made.openSidebarRoute('live')
  // The second opening must replace the first timer; with both running, the count below would be
  // 4.
  made.openSidebarRoute('live')
  // Each opening looks once at once; those calls are dropped so that only the timer's are counted,
  // at 2000 and 4000 ms.
  look.mockClear()
  vi.advanceTimersByTime(4000)
  expect(look).toHaveBeenCalledTimes(2)
  made.openSidebarRoute('command')
  vi.advanceTimersByTime(4000)
  expect(look).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

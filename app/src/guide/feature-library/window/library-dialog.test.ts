/*
 * Runs the library dialog in a fake window with real switches, editing and widgets, and with mocks
 * only where it leads out. `opened` builds all of it for a creator, or for none when given an
 * empty id, and waits until the saved project is there. The tests then press buttons by their
 * visible labels and read the status line. They cover switches, adding to a project, the menu, the
 * search and the Escape key.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { memoryStorage } from '../../../base/core/fake-page-storage.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { MODULE_IDS } from '../../../base/core/service-contract.ts'
import { FeatureSwitches } from '../../../base/feature-switches/window/index.ts'
import { element } from '../../../base/page-tools/window/index.ts'
import { openFakeWindow } from '../../../base/window-shell/window/fake-window.ts'
import { Editing } from '../../../stream/overlay-projects/editing.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { OnStream, StudioWidgets } from '../../../stream/overlay-widgets/window/index.ts'
import { saveFeatureMenu } from '../feature-menu.ts'
import { LibraryDialog } from './library-dialog.ts'

const modules = MODULE_IDS.map((id) => ({ id, enabled: true, revision: '1', changedAt: null }))
const saved = normalizeOverlayStudioConfig({})

// The fake window may share the browser's storage between tests, so each starts with none.
beforeEach(() => localStorage.clear())

async function opened(creatorId = 'ann') {
  const { shell, push } = openFakeWindow()
  // An empty id stands for a computer that is not connected.
  push({ paired: creatorId !== '', creatorId })
  const widgetModules = vi.fn(async () => modules)
  const switches = new FeatureSwitches({ widgetModules, setWidgetModule: async () => modules }, () => creatorId)
  const editing = new Editing({ overlayStudioConfig: async () => saved, saveOverlayStudio: async () => saved })
  editing.creatorChanged(creatorId)
  // The project is loaded asynchronously, and the dialog reads its name and format as soon as it
  // opens.
  await vi.waitFor(() => expect(editing.ready).toBe(true))
  const widgets = new StudioWidgets()
  const tools = {
    shell,
    switches,
    editing,
    widgets,
    onStream: new OnStream({ status: shell.status, editing, widgets }),
    libraryAsked: new Listeners(),
    replaceDesign: async () => false,
  }
  const storage = memoryStorage()
  // `data-find-by` gives the group words that its text lacks, so "design packs" finds it as well.
  const group = element('section', { text: 'Looks from files', 'data-find-by': 'design packs' })
  const arcade = { findBy: 'crowd race', create: () => ({ root: element('div'), refresh() {} }) }
  const told = { open: vi.fn(), addWidget: vi.fn(), refreshMenu: vi.fn() }
  const host = { tools, storage, ...told, groups: () => [group], arcade }
  const library = new LibraryDialog(host)
  // The same tie that the mounted library has: without it the cards would not learn what the
  // reading of the switches brought.
  switches.onChange(() => library.refresh())
  return { library, host, editing, storage, widgetModules, group }
}

const card = (id: string) => document.querySelector<HTMLElement>(`[data-library-id="${id}"]`)!
/**
 * `closest` begins at the element itself, so a part counts as gone when it or anything around it
 * is hidden.
 */
const isThere = (part: HTMLElement) => !part.closest('[hidden]')
const labels = (root: Element) =>
  [...root.querySelectorAll('button')].filter(isThere).map(({ textContent }) => textContent)
/**
 * Hidden buttons are passed over, because a card keeps its unused ones in place.
 */
const button = (root: Element, label: string) =>
  [...root.querySelectorAll('button')].find((one) => isThere(one) && one.textContent === label)!
const said = () => document.querySelector('#featureLibrary > .statusLine')!.textContent

test('each card has its one action, and one reading tells all switches how they stand', async () => {
  const { library, host, widgetModules } = await opened()
  library.show('Widgets')
  await vi.waitFor(() => expect(card('chat').querySelector('[role=switch]')).not.toBeNull())
  // Each card with a switch asks for a refresh when the library opens, yet the service is read
  // just once.
  expect(widgetModules).toHaveBeenCalledTimes(1)
  expect(labels(card('reward-cards').querySelector('.libraryActions')!)).toEqual(['Edit in Project Editor'])
  expect(card('reward-cards').querySelector('.libraryIncludes')!.textContent).toBe(
    'Includes: Monthly points standings · Pegfall & bonus wheel',
  )
  button(card('giveaway-entry'), 'Edit in Project Editor').click()
  expect(host.open.mock.calls[0]![0].id).toBe('giveaway-entry')
})

test('without a creator there are pictures, and the way to connect', async () => {
  const { library, widgetModules } = await opened('')
  library.show()
  // The sample buttons stay for everyone and would repeat for each card, so they are left out of
  // the comparison.
  const others = labels(library.root).filter((label) => label !== 'Preview sample')
  expect(others).toEqual([
    'All',
    'Widgets',
    'Features',
    'Design packs',
    'Close',
    'Open Connection Center',
    'Open the Arcade',
    'Close',
  ])
  // Without a creator no control is refreshed, and so nothing is read from the service.
  expect([library.root.querySelector('[role=switch]'), widgetModules.mock.calls.length]).toEqual([null, 0])
})

test('a widget never lands on a project that was opened meanwhile', async () => {
  const { library, host, editing } = await opened()
  library.show('Widgets', 'add')
  await vi.waitFor(() => expect(button(card('chat'), 'Add to project').disabled).toBe(false))
  // The project changes after the library has noted the one it was opened for. Refreshing redraws
  // the title but keeps that note, so the first click asks again.
  editing.open('brb')
  library.refresh()
  button(card('chat'), 'Add to project').click()
  expect(host.addWidget).not.toHaveBeenCalled()
  expect(said()).toContain(`changed to ${editing.project.name}`)
  // The first click took the new project as the chosen one, so the second goes through.
  button(card('chat'), 'Add to project').click()
  expect(host.addWidget).toHaveBeenCalledTimes(1)
})

test('what left the menu can be had back, also when it has no card of its own', async () => {
  const { library, host, storage } = await opened()
  // Saved past the library, so `refreshMenu` is not called for it and the count below covers
  // clicks alone.
  saveFeatureMenu(storage, 'ann', 'giveaways', false)
  library.show()
  button(card('giveaway-entry'), 'Show in menu (Giveaways page)').click()
  // The focus is set first to show that the button is relabelled in place and not replaced.
  button(card('sharing'), 'Hide from menu').focus()
  button(card('sharing'), 'Hide from menu').click()
  expect(document.activeElement).toBe(button(card('sharing'), 'Show in menu'))
  expect(said()).toBe('Sharing is now hidden from your menu.')
  // The giveaways page was shown again, which leaves sharing as the one hidden id; each of the two
  // clicks refreshed the menu once.
  expect([storage.read('qiv-feature-menu-v1:ann'), host.refreshMenu.mock.calls.length]).toEqual([['sharing'], 2])
  // A full storage makes the save fail, and the old menu has to be kept and said to be.
  storage.full = true
  button(card('sharing'), 'Show in menu').click()
  expect(said()).toContain('Your previous menu is unchanged')
})

// Each row gives the words, whether the group shows, and whether the notice that nothing matches
// does. "Crowd race" hides the group but finds the arcade, "chat" finds a card, and only "zebra"
// finds nothing at all.
test.each([
  ['', true, false],
  ['Design packs', true, false],
  ['Crowd race', false, false],
  ['chat', false, false],
  ['zebra', false, true],
])('the search for "%s" means the groups under the cards as well', async (words, shown, nothing) => {
  const { library, group } = await opened()
  // Shown as a page, because over another page the search leaves the groups alone.
  library.showPage(document.body)
  const search = library.root.querySelector('input')!
  search.value = words
  search.dispatchEvent(new Event('input'))
  const empty = [...library.root.children].find(({ textContent }) => textContent?.startsWith('Nothing matches'))!
  expect([!group.classList.contains('notFound'), isThere(empty as HTMLElement)]).toEqual([shown, nothing])
})

test('Escape closes the Arcade first, and then the library that lies over a page', async () => {
  const { library } = await opened()
  library.show()
  button(library.root, 'Open the Arcade').click()
  const arcade = library.root.querySelector('dialog')!
  const press = () => {
    const key = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true })
    // Sent from the arcade's dialog, the key bubbles up to the library, whose one listener decides
    // for both.
    arcade.dispatchEvent(key)
    return [arcade.open, library.root.open, key.defaultPrevented]
  }
  // Each row holds arcade open, library open, and whether the key was taken. The third press finds
  // nothing to close and is left to others.
  expect([press(), press(), press()]).toEqual([
    [false, true, true],
    [false, false, true],
    [false, false, false],
  ])
})

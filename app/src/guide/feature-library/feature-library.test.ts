/*
 * Checks the real library, not a made-up one, so a new or changed entry can break these tests.
 * They cover how items gather on cards, what a search finds, which boxes a scene offers, what the
 * sidebar hides and how a creator's menu is stored. Several lists must match exactly, in their
 * order too.
 */
import { expect, test } from 'vitest'
import { memoryStorage } from '../../base/core/fake-page-storage.ts'
import type { ModuleId, WidgetModulePreference } from '../../base/core/service-contract.ts'
import { type OverlayStudioWidgetId, overlayWidgetIds } from '../../stream/overlay-projects/widget-placement.ts'
import { streamDesignModules } from '../../stream/stream-design/stream-design-modules.ts'
import { featureLibrary } from './feature-library.ts'
import { hiddenFeatureIds, saveFeatureMenu } from './feature-menu.ts'
import {
  firstSentence,
  type LibraryCategory,
  libraryCards,
  libraryParts,
  libraryWidgets,
  sceneWidgets,
  widgetNavigationAvailable,
} from './library-cards.ts'
import { canvasBoxOf } from './library-item.ts'

const idsOf = (items: readonly { id: string }[]) => items.map(({ id }) => id)
const cards = libraryCards('All', '')

test('every item stands on one card, which one switch governs', () => {
  expect(new Set(idsOf(featureLibrary)).size).toBe(featureLibrary.length)
  // Cards and their direct parts together have to give each item exactly once. A part whose partOf
  // names another part, or no item, would be missing here.
  const shown = cards.flatMap((card) => [card, ...libraryParts(card)])
  expect(idsOf(shown).sort()).toEqual(idsOf(featureLibrary).sort())
  // A part with a switch of its own could be off while its card says on.
  for (const card of cards) for (const { moduleId } of libraryParts(card)) expect(moduleId).toBe(card.moduleId)
})

// The modules are listed by item, in the library's order: the monthly box names rewards twice
// because two items appear in it. The last two boxes belong to no item.
test.each<[OverlayStudioWidgetId, string[]]>([
  ['alert', ['alerts', 'rewards']],
  ['monthly', ['rewards', 'rewards']],
  ['entry', ['giveaways']],
  ['wheel', ['giveaways']],
  ['gameplay', []],
  ['camera', []],
])('the box "%s" can be used while one of %o is on', (box, modules) => {
  const owners = featureLibrary.filter((item) => canvasBoxOf(item) === box)
  expect(owners.map(({ moduleId }) => moduleId)).toEqual(modules)
})

// A search that fits only a part finds the part's card. The category is checked on the same item
// as the words, so "giveaways page" is found under All but not under Widgets, and "countdown" not
// under Features. Case and outer spaces don't count.
test.each<[LibraryCategory, string, string[]]>([
  ['All', 'bonus wheel', ['reward-cards']],
  ['Widgets', 'pegfall', ['reward-cards']],
  ['Widgets', 'monthly points standings', ['reward-cards']],
  ['All', 'ticker', ['goal']],
  ['Widgets', 'donor scrolling', ['charity']],
  ['Widgets', 'Winner reveal', ['giveaway-entry']],
  ['All', 'giveaways page', ['giveaway-entry']],
  ['Widgets', 'giveaways page', []],
  ['Widgets', ' STREAM STARTS ', ['countdown']],
  ['Features', 'countdown', []],
  ['All', 'nothing matches here', []],
])('under "%s", "%s" finds %o', (category, search, found) => {
  expect(idsOf(libraryCards(category, search))).toEqual(found)
})

test('the scene library offers the widgets', () => {
  expect(libraryWidgets().length).toBeGreaterThan(8)
  expect(idsOf(libraryWidgets('chat'))).toContain('chat')
  expect(idsOf(libraryWidgets('giveaways page'))).toEqual([])
  // The card comes first and its parts with boxes follow; the search picks the cards, and parts
  // are not filtered by it again.
  expect(idsOf(sceneWidgets('monthly'))).toEqual(['reward-cards', 'monthly-standings'])
})

test('whatever was taken off a scene can be added again', () => {
  const offered = sceneWidgets().map(canvasBoxOf)
  // Those two are guides, which the scene's list always has.
  expect(overlayWidgetIds.filter((id) => !offered.includes(id))).toEqual(['gameplay', 'camera'])
})

// A mark ends the sentence only before a space or the end of the text. The dot in "1.2" stands
// before a digit, so the whole text comes back.
test.each([
  [' Show messages on stream. Preview chat. ', 'Show messages on stream.'],
  ['Ready? Go!', 'Ready?'],
  ['Version 1.2 of it', 'Version 1.2 of it'],
])('the first sentence of "%s"', (text, sentence) => {
  expect(firstSentence(text)).toBe(sentence)
})

test('each creator hides optional features from their own menu', () => {
  const storage = memoryStorage()
  const refusal = 'Choose a creator and an optional feature first.'
  // Hiding the same feature twice must keep one entry, at its first place.
  for (const id of ['sharing', 'studio', 'sharing']) saveFeatureMenu(storage, 'ann/1', id, false)
  expect(hiddenFeatureIds(storage, 'ann/1')).toEqual(['sharing', 'studio'])
  saveFeatureMenu(storage, 'ann/1', 'sharing', true)
  // Reads the raw entry to pin down its key: the slash of the creator's id is encoded, and
  // creators don't share an entry.
  expect(storage.read('qiv-feature-menu-v1:ann%2F1')).toEqual(['studio'])
  expect(hiddenFeatureIds(storage, 'ben')).toEqual([])
  expect(() => saveFeatureMenu(storage, '', 'studio', true)).toThrow(refusal)
  // Chat is in the library but is a widget, so it can't be hidden in this way.
  expect(() => saveFeatureMenu(storage, 'ann/1', 'chat', false)).toThrow(refusal)
  // Written past the saving function: an id that isn't optional and a number are both dropped on
  // reading.
  storage.write('qiv-feature-menu-v1:ben', ['chat', 4, 'studio'])
  expect(hiddenFeatureIds(storage, 'ben')).toEqual(['studio'])
  // A write that is refused has to reach the caller as an error, or the menu would seem saved.
  storage.full = true
  expect(() => saveFeatureMenu(storage, 'ben', 'studio', true)).toThrow('could not be saved')
})

test('every widget says how it follows the design of the stream', () => {
  const widgets = featureLibrary.filter(({ kind }) => kind === 'Widgets').map(({ id }) => id)
  // Works both ways: a widget without an entry fails, and so does an entry without a widget.
  expect(Object.keys(streamDesignModules).sort()).toEqual(widgets.sort())
})

test('the sidebar leaves out what is switched off, and follows the feature of the page itself', () => {
  const off = (...ids: ModuleId[]) => ids.map((id) => ({ id, enabled: false, revision: '1', changedAt: null }))
  const shown = (modules: WidgetModulePreference[]) =>
    ['shared-poll', 'reward-cards', 'widget-alerts', 'widget-countdown', 'overlay-media'].filter((route) =>
      widgetNavigationAvailable(route, featureLibrary, modules),
    )
  expect(shown(off('poll', 'rewards', 'alerts'))).toEqual(['widget-countdown', 'overlay-media'])
  // Rewards can appear in the box of the alerts too, yet the alerts page depends on its own module
  // alone.
  expect(shown(off('rewards'))).toContain('widget-alerts')
  // A module without a stored preference counts as on, so all five routes stay.
  expect(shown([])).toHaveLength(5)
})

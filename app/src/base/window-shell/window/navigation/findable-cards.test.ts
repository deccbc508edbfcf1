/*
 * Puts three cards on one hidden page and checks which become search entries, with what route, and
 * that opening one leads to its page and heading.
 */
import { expect, test, vi } from 'vitest'
import { createCard, element } from '../../../page-tools/window/index.ts'
import { findableCards } from './findable-cards.ts'

test('finds each card that its page would show, and leads to it', () => {
  const voice = createCard({ title: 'Chat voice', help: 'Reads aloud.', findBy: 'mute, TTS' })
  // Live wins although it stands second, so the route is 'live' and card is false.
  voice.dataset.localSections = 'community live'
  const update = createCard({ title: 'An update is required' })
  Object.assign(update, { hidden: true }).dataset.localSections = 'command'
  const row = element('div', { 'data-local-sections': 'alert-studio' }, createCard({ title: 'Sounds' }))
  // A hidden panel is merely a page that isn't open, so its cards still count; the update card is
  // dropped for its own hidden attribute.
  document.body.append(element('section', { class: 'panel', hidden: true }, voice, update, row))

  const navigation = { openSidebarRoute: vi.fn(), focusFoundControl: vi.fn() }
  const found = findableCards(navigation, { makeCards() {} })
  expect(found.map(({ label, route, card, keywords }) => [label, route, card, ...keywords])).toEqual([
    ['Chat voice', 'live', false, 'mute', 'TTS'],
    ['Sounds', 'alert-studio', true],
  ])
  found[0]!.open()
  expect(navigation.openSidebarRoute).toHaveBeenCalledWith('live')
  expect(navigation.focusFoundControl).toHaveBeenCalledWith(`#${voice.querySelector('h3')!.id}`)
})

/*
 * Checks that revising a running roll changes only the words of its lines, never the elements or
 * their order.
 */
import { expect, test, vi } from 'vitest'
import { createCreditsRoll } from './roll.ts'

test('what must not stand in a roll is written anew there, and comes back when it may', () => {
  Element.prototype.animate = vi.fn(() => ({}) as Animation)
  const page = document.createElement('div')
  const roll = createCreditsRoll(page, 'landscape', { preview: false, still: false })
  const rows = ['Ada', 'Troll', 'Spoiler'].map((name) => {
    return { id: name, category: 'followers' as const, title: `${name} followed`, platform: 'Twitch' }
  })
  roll.play(rows, { seconds: 60, closing: '' })
  const items = [...page.querySelectorAll('li')]
  const says = () => items.map(({ textContent }) => textContent.trim())
  const spoiler = { id: 'Spoiler', title: 'A viewer followed' }
  roll.revise([{ id: 'Troll', title: '' }, spoiler, { id: 'gone', title: '' }])
  expect(says()).toEqual(['Ada followed', '', 'A viewer followed'])
  // Spoiler is no longer listed and so regains its first title, while Troll stays blank.
  roll.revise([{ id: 'Troll', title: '' }])
  expect(says()).toEqual(['Ada followed', '', 'Spoiler followed'])
  expect([...page.querySelectorAll('li')]).toEqual(items)
})

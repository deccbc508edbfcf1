/*
 * Walks one `LibraryQuery` through typing, clearing, opening and choosing, since each step depends
 * on the view remembered before.
 */
import { expect, test } from 'vitest'
import { LibraryQuery } from './library-query.ts'

test('a search goes through every part, and leads back to the one that was open', () => {
  const query = new LibraryQuery()
  query.open('pieces')
  query.chip = 'text'
  query.type('sn')
  query.type('snow')
  expect([query.view, query.chip]).toEqual(['all', 'all'])
  query.type('')
  expect(query.view).toBe('pieces')
  query.open('themes', 'snow')
  expect(query.view).toBe('all')
  // Choosing a part forgets 'themes', so emptying the words stays here.
  query.choose('effects')
  query.type('')
  expect(query.view).toBe('effects')
})

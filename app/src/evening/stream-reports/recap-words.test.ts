/*
 * Checks that `dayOf` keeps to English day names even where a formatter without a locale would
 * fall back to French.
 */
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => void vi.restoreAllMocks())

test('the days of streams have English names on a French computer too', async () => {
  // Kept aside, because inside the mock the global name leads back to the mock.
  const Format = Intl.DateTimeFormat
  vi.spyOn(Intl, 'DateTimeFormat').mockImplementation(function french(locales, options) {
    return new Format(String(locales ?? '') ? locales : 'fr-FR', options)
  })
  const { dayOf } = await import('./recap-words.ts')
  const saturday = '2027-03-27T12:00:00Z'
  expect([dayOf(saturday), dayOf(saturday, true)]).toEqual(['Saturday, March 27', 'Sat, Mar 27'])
})

/*
 * Lends a widget's settings to a place in the editor and takes them back, following the one
 * settings element as it moves.
 */
import { expect, test, vi } from 'vitest'
import { createWidgetPage } from './widget-page.ts'

test('the settings of a widget stand in the editor while it is selected there, and then on their page again', () => {
  const navigation = { route: 'overlay-editor' }
  const opened = vi.fn()
  const page = createWidgetPage({ navigation, frame: { makeCards() {} } } as never, { route: 'charity', opened })
  const [place, preview] = [document.createElement('div'), vi.fn()]
  expect(page.isOpen).toBe(false)
  page.lendTo(place, preview)
  page.preview({ sponsorPreviewId: 'one' })
  expect([place.contains(page.settings), page.isOpen, opened.mock.calls.length]).toEqual([true, true, 1])
  page.takeBack()
  page.preview({ sponsorPreviewId: 'two' })
  expect([page.home.contains(page.settings), page.isOpen]).toEqual([true, false])
  // Taking back sends an empty draft to clear the preview, then drops the borrower, so 'two'
  // reaches nobody.
  expect(preview.mock.calls).toEqual([[{ sponsorPreviewId: 'one' }], [{}]])
})

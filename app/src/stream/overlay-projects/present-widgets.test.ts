import { expect, test } from 'vitest'
import { normalizeProjectLayout } from './layout-record.ts'
import { enabledOverlayWidgetIds, missingPlacements } from './present-widgets.ts'

test('a layout lists what it places or switches on, and never places what nobody placed', () => {
  const widgets = ['poll', 'entry', 'chat', 'alert', 'monthly'].map((id) => ({ id }))
  const layout = normalizeProjectLayout({ widgets, hiddenWidgetIds: ['entry'], eventFeedEnabled: false })
  expect(enabledOverlayWidgetIds(layout)).toEqual([
    ...['alert', 'gameplay', 'camera', 'sponsor'],
    ...['poll', 'monthly', 'creator', 'chat'],
  ])
  expect(missingPlacements(layout).map(({ id }) => id)).toEqual(['gameplay', 'camera', 'sponsor', 'creator'])
})

import { expect, test } from 'vitest'
import { addWidgetToOverlayFormats } from '../../../stream/overlay-projects/overlay-formats.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { countingSubscriptions, showSubscriptions } from './subscription-panel.ts'

const live = projectOf(normalizeOverlayStudioConfig({}), 'live')

const evening = (['goal', 'subathon', 'charity'] as const).reduce(addWidgetToOverlayFormats, live)

test.each(canvasFormats)('a goal that turns to subscriptions stays where it is on the %s picture', (format) => {
  const layout = evening.formatLayouts[format]
  const others = layout.widgets.map((widget) => ({ ...widget, widthPercent: 0 }))
  const turned = showSubscriptions(layout)
  expect(turned.widgets!.map((widget) => ({ ...widget, widthPercent: 0 }))).toEqual(others)
  const [goal] = turned.widgets!.filter(({ id }) => id === 'goal')
  expect(goal!.widthPercent).toBe(format === 'portrait' ? 82 : 42)
})

test('the subscription goal joins a project in both of its formats', () => {
  const { formatLayouts } = countingSubscriptions(evening)
  expect(canvasFormats.map((format) => formatLayouts[format].goalMetric)).toEqual(['subscriptions', 'subscriptions'])
})

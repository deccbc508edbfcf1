import { expect, test } from 'vitest'
import { addWidgetToOverlayFormats } from '../../../stream/overlay-projects/overlay-formats.ts'
import { readProjects } from '../../../stream/overlay-projects/placed-projects.ts'
import { lastingWidgets } from '../../../stream/overlay-projects/present-widgets.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { shared } from '../../../stream/widget-places/area.ts'
import { areaOf } from '../../../stream/widget-places/find-place.ts'
import { countingSubscriptions, showSubscriptions } from './subscription-panel.ts'

const live = projectOf(readProjects({}), 'live')

const evening = (['goal', 'subathon', 'charity'] as const).reduce(addWidgetToOverlayFormats, live)

test.each(canvasFormats)('a goal that turns to subscriptions stays on the %s picture, and hides nothing', (format) => {
  const layout = { ...evening.formatLayouts[format], ...showSubscriptions(evening.formatLayouts[format]) }
  const goal = areaOf(layout.widgets.find(({ id }) => id === 'goal')!, format)
  expect(Math.min(goal.left, 100 - goal.right)).toBeGreaterThanOrEqual(2)
  expect(lastingWidgets(layout).filter((box) => shared(areaOf(box, format), goal) > 0)).toEqual([
    expect.objectContaining({ id: 'goal' }),
  ])
})

test('the subscription goal joins a project in both of its formats', () => {
  const { formatLayouts } = countingSubscriptions(evening)
  expect(canvasFormats.map((format) => formatLayouts[format].goalMetric)).toEqual(['subscriptions', 'subscriptions'])
})

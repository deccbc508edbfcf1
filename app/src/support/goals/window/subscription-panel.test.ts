import { expect, test } from 'vitest'
import { areaOf, shared } from '../../../stream/overlay-projects/free-place.ts'
import { addWidgetToOverlayFormats } from '../../../stream/overlay-projects/overlay-formats.ts'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { lastingWidgets } from '../../../stream/overlay-projects/present-widgets.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import { countingSubscriptions } from './subscription-panel.ts'

const live = projectOf(normalizeOverlayStudioConfig({}), 'live')

test('a goal that turns to subscriptions does so in both formats, stays on the picture and hides nothing', () => {
  const evening = (['goal', 'subathon', 'charity'] as const).reduce(addWidgetToOverlayFormats, live)
  const { formatLayouts } = countingSubscriptions(evening)
  for (const format of canvasFormats) {
    const layout = formatLayouts[format]
    expect(layout.goalMetric).toBe('subscriptions')
    const goal = areaOf(layout.widgets.find(({ id }) => id === 'goal')!, format)
    expect(Math.min(goal.left, 100 - goal.right)).toBeGreaterThanOrEqual(2)
    expect(lastingWidgets(layout).filter((box) => box.id !== 'goal' && shared(areaOf(box, format), goal) > 0)).toEqual(
      [],
    )
  }
})

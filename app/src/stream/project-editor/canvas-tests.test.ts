/*
 * Runs canvasTestStates on small layouts and compares the whole state it returns for a widget. The
 * first test varies the layout while every widget is switched on, the second switches one widget
 * off.
 */
import { expect, test } from 'vitest'
import { defaultOverlayWidgetPlacement } from '../overlay-projects/widget-placement.ts'
import { canvasTestStates } from './canvas-tests.ts'

const tests = [
  { kind: 'alert', name: 'alert box' },
  { kind: 'wheel', name: 'giveaway wheel' },
] as const
const alert = defaultOverlayWidgetPlacement('alert', 'landscape')

test.each([
  ['is missing', { widgets: [], hiddenWidgetIds: [] }, false],
  ['is hidden', { widgets: [alert], hiddenWidgetIds: ['alert' as const] }, false],
  ['is transparent', { widgets: [{ ...alert, opacity: 0 }], hiddenWidgetIds: [] }, false],
  ['shows', { widgets: [alert], hiddenWidgetIds: [] }, true],
])('a test plays only where its widget would show on stream: it %s', (_, layout, ready) => {
  // Only the alert's state is looked at, as it comes first in `tests`; the answer has the order of
  // that list.
  const [state] = canvasTestStates(layout, tests, () => true)
  const reason = ready ? '' : 'Add the alert box to this project to test it here.'
  expect(state).toEqual({ kind: 'alert', ready, canAdd: !ready, reason })
})

// The wheel is missing from the layout as well, yet being switched off decides the reason and
// keeps `canAdd` false.
test('what is switched off is switched on elsewhere', () => {
  const states = canvasTestStates({ widgets: [], hiddenWidgetIds: [] }, tests, (id) => id !== 'wheel')
  expect(states[1]).toMatchObject({
    canAdd: false,
    reason: 'Turn on the giveaway wheel in Feature Library to test it here.',
  })
})

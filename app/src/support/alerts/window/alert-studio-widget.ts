import { createField, element } from '../../../base/page-tools/window/index.ts'
import type { StudioWidget } from '../../../stream/overlay-widgets/window/index.ts'
import { quickTargetFor } from '../alert-draft.ts'
import { createAlertCanvasTest } from './alert-canvas-test.ts'
import { createAlertChoice } from './alert-choice.ts'
import type { AlertDesk } from './alert-desk.ts'

/** The alerts' box on the canvas. What plays in it is changed in the same editor as on the Alerts page. */
export function createAlertStudioWidget(desk: () => AlertDesk): StudioWidget {
  function createInspector() {
    const { editor } = desk()
    const choice = createAlertChoice(desk(), 'Choose an alert…', open)
    const slot = element('div', { class: 'alertEditorSlot' })

    function open(): void {
      if (choice.card) editor.open(quickTargetFor(choice.card), slot)
      else editor.close()
    }
    return { root: element('div', {}, createField('Change what plays for', choice.root), slot), update: choice.update }
  }

  return {
    label: 'Alert popup',
    labelWhile: (isOn) => (!isOn('alerts') && isOn('rewards') ? 'Reward results' : undefined),
    help: 'Follows, subscriptions, gifts and rewards, each for a moment.',
    // Reward results appear in the same box.
    modules: ['alerts', 'rewards'],
    shape: 4,
    test: createAlertCanvasTest(desk),
    inspector: createInspector,
  }
}

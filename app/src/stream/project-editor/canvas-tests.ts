import type { ProjectLayout } from '../overlay-projects/project-layout.ts'
import type { OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'
import { projectWidgetShown } from '../overlay-widgets/widget-visibility.ts'

export interface CanvasTestState {
  kind: OverlayStudioWidgetId
  /** It can be played here. */
  ready: boolean
  /** Putting the widget on the canvas is what it needs. */
  canAdd: boolean
  /** Why it can't be played. */
  reason: string
}

/** Whether each widget that has a private test can play it in the open layout: where it would show on stream. */
export function canvasTestStates(
  layout: Pick<ProjectLayout, 'widgets' | 'hiddenWidgetIds'>,
  tests: readonly { kind: OverlayStudioWidgetId; name: string }[],
  isOn: (id: OverlayStudioWidgetId) => boolean,
): CanvasTestState[] {
  return tests.map(({ kind, name }) => {
    const on = isOn(kind)
    if (on && projectWidgetShown(layout, kind)) return { kind, ready: true, canAdd: false, reason: '' }
    const reason = on
      ? `Add the ${name} to this project to test it here.`
      : `Turn on the ${name} in Feature Library to test it here.`
    return { kind, ready: false, canAdd: on, reason }
  })
}

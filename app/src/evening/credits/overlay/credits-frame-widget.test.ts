/*
 * Checks when a preview puts the credits' sample over its widgets, by counting the frames that the
 * widget leaves on the canvas after one update.
 */
import { expect, test } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import { defaultOverlayWidgetPlacement } from '../../../stream/overlay-projects/widget-placement.ts'
import { createStage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { studioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { creditsFrameWidget } from './credits-frame-widget.ts'

// With nothing edited the project decides: `live` waits for a press and shows none, `ending` shows
// its sample. An edited widget overrules that, so `chat` clears even `ending`.
test.each([
  ['live', undefined, 0],
  ['live', 'chat', 0],
  ['live', 'credits', 1],
  ['ending', undefined, 1],
  ['ending', 'chat', 0],
])(
  'a preview of %s, in which %s is edited, has %i rolls of sample names over its widgets',
  (project, edited, rolls) => {
    const stage = createStage(new URLSearchParams('preview=1'))
    // Nothing loads on a canvas without a page.
    stage.canvas.remove()
    const widget = creditsFrameWidget.create(stage)
    widget.update({
      ...studioState(normalizeOverlayStudioConfig({}), project, 'landscape'),
      widgets: [defaultOverlayWidgetPlacement('credits', 'landscape')],
      panelPreviewItem: edited,
    })
    expect(stage.canvas.querySelectorAll('iframe')).toHaveLength(rolls)
    widget.dispose()
  },
)

import { installSpookyCollection, type SpookyHost } from '@qiv/events/spooky-collection'
import { widgetDesign } from '../../overlay-studio/overlay/project-look.ts'
import type { WidgetEntry } from '../../overlay-studio/overlay/widget.ts'
import { decorate } from '../../stream-design/apply-stream-design.ts'

// By this name a page offers its decorations to whatever wears a design.
Object.assign(globalThis, { installSpookyCollection })

/** The figures of an animated collection, on the panels of all widgets of the page. */
export const decorationsWidget: WidgetEntry = {
  create(stage) {
    const panels = () => stage.canvas.querySelectorAll<HTMLElement & SpookyHost>('.widgetPlace > .panel')
    return {
      update(state) {
        for (const panel of panels()) decorate(panel, widgetDesign(state, panel.parentElement!.dataset.widget))
      },
      show() {},
      lost() {},
      dispose() {
        for (const panel of panels()) panel.qivSpooky?.destroy()
      },
    }
  },
}

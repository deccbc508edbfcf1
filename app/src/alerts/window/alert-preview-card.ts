/*
 * Puts a card on the alert studio route that renders the project being edited in a chosen format
 * and plays a test alert in it. The format lives in one local variable: the segments write it and
 * ask the preview to refresh, and the preview reads it back through its `choose` callback.
 */
import { formatNames } from '../../overlay-studio/browser-source.ts'
import { canvasFormats } from '../../overlay-studio/widget-placement.ts'
import { createProjectPreview, type Editing } from '../../overlay-studio/window/index.ts'
import { createButton, createCard, createSegments, element, setFlag } from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'

/** Lets the creator see and hear an alert in their own project, without a browser source and without anybody watching. */
export function mountAlertPreview({ frame, settings }: Pick<Shell, 'frame' | 'settings'>, editing: Editing): void {
  function createPreviewCard(): HTMLElement {
    let format = editing.project.canvasFormat
    const choice = createSegments(
      'Format of the preview',
      canvasFormats.map((value) => ({ value, label: formatNames[value] })),
      (chosen) => {
        format = chosen
        preview.refresh()
      },
    )
    // Marks the starting format. `preview` is not initialised yet at this point, so a callback run
    // from here would throw.
    choice.choose(format)
    const play = createButton('Play an alert here', 'secondary', () => preview.test({ kind: 'alert' }))
    const preview = createProjectPreview({
      overlayOrigin: settings.overlayOrigin,
      editing,
      choose: () => ({ format }),
      // The button is disabled for every reported state but `ready`.
      heard: ({ state }) => setFlag(play, 'disabled', state !== 'ready'),
    })
    return createCard(
      {
        title: 'Only for you',
        help: 'Your project as the stream shows it. Only you see what plays here.',
        findBy: 'preview, private test',
      },
      element('div', { class: 'actions' }, play, choice.root),
      preview.root,
    )
  }
  frame.place(createPreviewCard, { panel: 'localAlertPanel', routes: ['alert-studio'], order: 2 })
}

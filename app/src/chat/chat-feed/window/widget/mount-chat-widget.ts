/*
 * Puts the chat card into the window and offers the chat widget to the project editor. Card and
 * editor work on the same editing state: the open layout supplies the card's content and takes its
 * changes. Changes of the status or of what is on stream redraw the card.
 */
import type { accountBridge } from '../../../../base/account/bridge.ts'
import type { BridgeOf } from '../../../../base/core/bridge-table.ts'
import type { Shell } from '../../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../../stream/overlay-projects/editing.ts'
import type { OnStream, StudioWidgets } from '../../../../stream/overlay-widgets/window/index.ts'
import { samplePlatform } from '../../../chat-readers/chat-platforms.ts'
import { chatStudioWidget } from './chat-inspector.ts'
import { createChatWidgetUi } from './chat-widget-ui.ts'
import { createOpenLayout } from './open-layout.ts'

const ROUTE = 'community'

/** Lets the creator choose how their stream shows chat. */
export function mountChatWidget(
  shell: Shell,
  bridge: Pick<BridgeOf<typeof accountBridge>, 'copyDiagnostics'>,
  { editing, onStream, widgets }: { editing: Editing; onStream: OnStream; widgets: StudioWidgets },
): void {
  // Set when the card is built, so that the widget entry can return that same element.
  let made: HTMLElement | undefined
  widgets.provide('chat', {
    ...chatStudioWidget,
    card() {
      // The editor may ask before the route was ever opened. The cards are made first, since the
      // element returned below exists only after that.
      shell.frame.makeCards(ROUTE)
      return made!
    },
  })
  const layout = createOpenLayout(shell, editing, onStream)
  function createCard(): HTMLElement {
    const card = createChatWidgetUi({
      ...layout,
      overlayOrigin: shell.settings.overlayOrigin,
      // Worked out at the time of asking, so the sample starts with a platform that fits the
      // current status.
      samplePlatform: () => samplePlatform(shell.status.current),
      copy: bridge.copyDiagnostics,
      // Stands after the spread layout so that it replaces the layout's own function, adding a
      // redraw to it.
      chooseFormat(format) {
        layout.chooseFormat(format)
        card.refresh()
      },
      retry: () => void editing.load(),
    })
    onStream.onChange(card.refresh)
    shell.status.draw(card.refresh)
    made = card.root
    return made
  }
  // The frame gets the function and not a finished card, so it decides when the card is built.
  shell.frame.place(createCard, { panel: 'localPanel', routes: [ROUTE], order: 250 })
}

/*
 * Connects the chat card to the open project and places it in the window. The chosen format lives
 * in the layout made here, while the card is redrawn on project changes, through the shell's
 * status and after a format is picked.
 */
import type { accountBridge } from '../../../account/bridge.ts'
import type { BridgeOf } from '../../../core/bridge-table.ts'
import type { OpenProject } from '../../../overlay-studio/window/index.ts'
import type { Shell } from '../../../window-shell/window/index.ts'
import { createChatWidgetUi } from './chat-widget-ui.ts'
import { createOpenLayout } from './open-layout.ts'

/** Lets the creator choose how their stream shows chat. */
export function mountChatWidget(
  shell: Shell,
  bridge: Pick<BridgeOf<typeof accountBridge>, 'copyDiagnostics'>,
  project: OpenProject,
): void {
  const layout = createOpenLayout(shell, project)
  function createCard(): HTMLElement {
    const card = createChatWidgetUi({
      ...layout,
      overlayOrigin: shell.settings.overlayOrigin,
      copy: bridge.copyDiagnostics,
      // Has to follow the spread to replace the layout's own version, which just stores the format
      // and redraws nothing.
      chooseFormat(format) {
        layout.chooseFormat(format)
        card.refresh()
      },
      // A second failure shows in the same place as the first.
      retry: () => void project.loadOverlayStudio().catch(() => {}),
    })
    project.onChange(card.refresh)
    shell.status.draw(card.refresh)
    return card.root
  }
  shell.frame.place(createCard, { panel: 'localPanel', routes: ['community'], order: 250 })
}

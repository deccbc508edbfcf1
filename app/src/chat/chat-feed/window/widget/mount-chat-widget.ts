import type { accountBridge } from '../../../../base/account/bridge.ts'
import type { BridgeOf } from '../../../../base/core/bridge-table.ts'
import type { Shell } from '../../../../base/window-shell/window/index.ts'
import type { Editing } from '../../../../stream/overlay-projects/editing.ts'
import { createChatWidgetUi } from './chat-widget-ui.ts'
import { createOpenLayout } from './open-layout.ts'

/** Lets the creator choose how their stream shows chat. */
export function mountChatWidget(
  shell: Shell,
  bridge: Pick<BridgeOf<typeof accountBridge>, 'copyDiagnostics'>,
  editing: Editing,
): void {
  const layout = createOpenLayout(shell, editing)
  function createCard(): HTMLElement {
    const card = createChatWidgetUi({
      ...layout,
      overlayOrigin: shell.settings.overlayOrigin,
      copy: bridge.copyDiagnostics,
      chooseFormat(format) {
        layout.chooseFormat(format)
        card.refresh()
      },
      retry: () => void editing.load(),
    })
    editing.onChange(card.refresh)
    shell.status.draw(card.refresh)
    return card.root
  }
  shell.frame.place(createCard, { panel: 'localPanel', routes: ['community'], order: 250 })
}

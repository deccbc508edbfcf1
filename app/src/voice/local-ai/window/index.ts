/*
 * Places a card on the voice page from which the service's owner opens the dialog for trying
 * viewer replies. The card starts hidden, and the availability helper decides when it shows, fed
 * from the status drawing. Pressing the button checks ownership and availability again, so a card
 * that is still visible is not enough to open the dialog.
 */
import './owner-preview.css'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { createButton, createCard, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import type { localAiBridge } from '../bridge.ts'
import { createOwnerPreviewAvailability } from '../owner-preview-availability.ts'
import { openOwnerPreview } from './owner-preview-dialog.ts'

export interface OwnerPreviewOptions {
  /** Asks whether the service lets this account use its model. */
  available(): Promise<boolean>
}

/** The owner of the service finds it on the voice's page; nobody else ever sees it. */
export function mountOwnerPreview(
  { frame, status, chatView }: Shell,
  bridge: BridgeOf<typeof localAiBridge>,
  { available }: OwnerPreviewOptions,
): void {
  const isOwner = () => status.current?.accountEntitlement.serviceAdministratorRole === 'owner'

  async function open(): Promise<void> {
    const scope = chatView.scope()
    const current = () => scope.isCurrent() && isOwner()
    // Asked before and after the wait, because the account or scope may change meanwhile. A failed
    // availability check counts as a no.
    if (!current() || !(await available().catch(() => false)) || !current()) return
    openOwnerPreview({ preview: bridge.ownerAiPreview, cancel: bridge.ownerAiCancel, current })
  }

  const card = createCard(
    { title: 'Viewer replies', help: 'Try what the service’s own model would say to a viewer.' },
    createButton('Try viewer replies', 'secondary', () => void open()),
  )
  show(card, false)
  frame.place(card, { panel: 'tavrinVoicePanel', routes: ['tavrin-voice'], order: 200 })
  const refresh = createOwnerPreviewAvailability({ check: available, show: (shown) => show(card, shown) })
  // Anybody but the owner is passed on as an empty string in place of the creator.
  status.draw(() => refresh(isOwner() ? status.creator : ''))
}

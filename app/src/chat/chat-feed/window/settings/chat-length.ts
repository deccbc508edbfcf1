/*
 * Builds the form in which a creator sets the longest chat message, and keeps it in step with the
 * status. Whoever owns the form calls `syncChatLengthSettings` whenever the status changes; saving
 * goes through `setChatLength`, whose returned snapshot becomes the new status.
 */
import type { Profile } from '../../../../base/core/service-contract.ts'
import type { BridgeStatus } from '../../../../base/core/status.ts'
import { createNumberField, createSettingsForm, element } from '../../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../../base/window-shell/window/index.ts'

/**
 * The field's fault text and the standing text spell these numbers out, so they have to change
 * together.
 */
const LEAST = 20
const MOST = 500
const USUAL = 200

export interface ChatLength {
  readonly root: HTMLElement
  syncChatLengthSettings(): void
}

/** The longest message that the creator's chat handling uses, on every platform. */
export function createChatLength(
  status: StatusView,
  setChatLength: (length: number, creator: string) => Promise<BridgeStatus>,
): ChatLength {
  const length = createNumberField('Longest chat message, in characters', {
    id: 'chatLengthInput',
    least: LEAST,
    most: MOST,
    fault: 'Choose a whole number from 20 to 500 characters.',
  })
  const form = createSettingsForm<Pick<Profile, 'chatMaxLength'>>({
    fields: { chatMaxLength: length },
    button: { label: 'Save length', id: 'chatLengthSave' },
    statusId: 'chatLengthStatus',
    texts: {
      unpaired: 'Connect this computer to a creator before changing message length.',
      offline: 'You can enter a limit now. Reconnect to the QIV service to save it.',
      saving: 'Saving message length…',
      saved: ({ chatMaxLength }) => `Saved. New messages use the ${chatMaxLength}-character limit on every platform.`,
      notSaved: 'Could not save. Your previous limit is unchanged.',
      standing: ({ chatMaxLength }) =>
        Number.isNaN(chatMaxLength) ? 'Default: 200 characters. Choose 20–500 and save to apply your limit.' : '',
    },
    async save({ chatMaxLength }, creator) {
      const snapshot = await setChatLength(chatMaxLength, creator)
      // The creator can change while the save is under way; the snapshot then belongs to the
      // earlier one and must not replace the current status.
      if (status.creator === creator) status.applyStatusSnapshot(snapshot)
    },
  })

  // A length that isn't set counts as 200, and 180 passes as it is. Something like 501 or 20.5
  // becomes NaN, which makes the form's standing text name the default.
  function savedLength(): number {
    const value = status.current?.tavrinProfile.chatMaxLength ?? USUAL
    return Number.isInteger(value) && value >= LEAST && value <= MOST ? value : Number.NaN
  }

  return {
    root: element('div', { class: 'chatSetting' }, length.root, form.foot),
    syncChatLengthSettings: () =>
      form.update({
        creator: status.creator,
        connected: status.connected,
        online: status.current?.serverOnline ?? false,
        settings: { chatMaxLength: savedLength() },
      }),
  }
}

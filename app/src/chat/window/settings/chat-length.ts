/*
 * Builds the settings row where a creator sets the longest chat message, and keeps it in step with
 * the shared status. A sync takes the value from the creator's profile, decides which controls are
 * usable and picks a hint; a save checks the draft, sends it with the creator it was meant for and
 * feeds the returned snapshot back into the status. Both share the owner, the last profile value
 * and a busy mark, so a draft outlives status updates but not a change of creator.
 */
import { friendlyBridgeError } from '../../../core/bridge-error.ts'
import type { BridgeStatus } from '../../../core/status.ts'
import { createButton, createField, createStatusLine, element, setFlag } from '../../../page-tools/window/index.ts'
import type { StatusView } from '../../../window-shell/window/index.ts'

const LEAST = 20
const MOST = 500
const USUAL = 200

const outOfRange = 'Choose a whole number from 20 to 500 characters.'
const unpaired = 'Connect this computer to a creator before changing message length.'
const offline = 'You can enter a limit now. Reconnect to the QIV service to save it.'
const none = 'Default: 200 characters. Choose 20–500 and save to apply your limit.'

function isLength(value: number): boolean {
  return Number.isInteger(value) && value >= LEAST && value <= MOST
}

export interface ChatLength {
  readonly root: HTMLElement
  syncChatLengthSettings(): void
}

/** The longest message that the creator's chat handling uses, on every platform. */
export function createChatLength(
  status: StatusView,
  setChatLength: (length: number, creator: string) => Promise<BridgeStatus>,
): ChatLength {
  const input = element('input', {
    id: 'chatLengthInput',
    type: 'number',
    min: String(LEAST),
    max: String(MOST),
    step: '1',
  })
  const save = createButton('Save length', 'secondary', () => void saveLength(), { id: 'chatLengthSave' })
  const line = createStatusLine('chatLengthStatus')
  let owner = ''
  /** The last value taken from the profile; a draft that differs from it stays. */
  let saved: number | undefined
  // True while a save is under way. It keeps both controls disabled, and the sync then leaves the
  // status line as it is.
  let busy = false

  function takeValue(): void {
    const value = status.current?.tavrinProfile.chatMaxLength ?? USUAL
    // A profile without a length counts as 200. An invalid or unchanged value leaves the field and
    // the remembered value alone.
    if (!isLength(value) || value === saved) return
    // An untouched field follows the profile: with 200 remembered and 200 shown, a new 300
    // replaces it, while a typed 250 stays.
    if (input.value === '' || input.value === String(saved)) input.value = String(value)
    saved = value
  }

  function syncChatLengthSettings(): void {
    const { creator, current } = status
    if (creator !== owner) {
      owner = creator
      saved = undefined
      input.value = ''
      line.say('')
    }
    if (creator) takeValue()
    setFlag(input, 'disabled', !creator || busy)
    setFlag(save, 'disabled', !creator || !current?.serverOnline || busy)
    if (busy) return
    if (!creator) line.say(unpaired)
    else if (!current?.serverOnline) line.say(offline)
    else if (saved === undefined && input.value === '') line.say(none)
    else if (line.root.textContent === offline) line.say('')
  }

  async function saveLength(): Promise<void> {
    const { creator } = status
    // An empty field becomes 0 here, so it fails the range check below.
    const value = Number(input.value)
    if (!creator || input.disabled) return
    if (!isLength(value)) {
      line.say(outOfRange, 'bad')
      input.focus()
      return
    }
    busy = true
    syncChatLengthSettings()
    line.say('Saving message length…')
    try {
      const snapshot = await setChatLength(value, creator)
      // The creator may have changed during the wait; this answer then belongs to somebody else
      // and must not touch the status or the field.
      if (status.creator !== creator) return
      status.applyStatusSnapshot(snapshot)
      input.value = String(value)
      line.say(`Saved. New messages use the ${value}-character limit on every platform.`, 'good')
    } catch (error) {
      if (status.creator !== creator) return
      line.say(friendlyBridgeError(error, 'Could not save. Your previous limit is unchanged.'), 'bad')
    } finally {
      // Runs after the early returns too, so the controls come back for whichever creator is now
      // connected.
      busy = false
      syncChatLengthSettings()
    }
  }

  return {
    root: element(
      'div',
      { class: 'chatSetting', 'data-needs-pairing': '' },
      createField('Longest chat message, in characters', input),
      save,
      line.root,
    ),
    syncChatLengthSettings,
  }
}

/*
 * Lets the creator edit their own list of bot names, one to a line, and keeps it in page storage
 * for each creator. Selecting a creator loads their list into the field and passes it on to the
 * main process; saving writes it, passes it on and also tells the caller. The names getter gives
 * the list last loaded or saved, not what is being typed.
 */
import { customBotAccounts, saveBotAccounts } from '../../../chat-rules/chat-bots.ts'
import { friendlyBridgeError } from '../../../core/bridge-error.ts'
import type { PageStorage } from '../../../core/page-storage.ts'
import { createButton, createField, createStatusLine, element, setFlag } from '../../../page-tools/window/index.ts'
import type { StatusView } from '../../../window-shell/window/index.ts'

export interface BotNamesOptions {
  status: StatusView
  storage: PageStorage
  /** Tells the main process, which keeps bots out of the viewer crowd. */
  setCreatorChatBots(creator: string, names: string[]): void
  /** What waits for these names is taken back. */
  saved(names: readonly string[]): void
}

export interface BotNames {
  readonly root: HTMLElement
  /** The creator's own bot names, as they are compared. */
  readonly names: readonly string[]
  sync(): void
}

/** Lets the creator name the bots in their chat that nobody else knows. */
export function createBotNames({ status, storage, setCreatorChatBots, saved }: BotNamesOptions): BotNames {
  const field = element('textarea', { id: 'mutedBotNames', rows: 3, spellcheck: false })
  const save = createButton('Save bot names', 'secondary', saveNames, { id: 'saveMutedBotNames' })
  const line = createStatusLine('mutedBotStatus')
  // Undefined at first and not empty, so the first sync runs through even when no creator is
  // selected.
  let owner: string | undefined
  let names: readonly string[] = []

  function saveNames(): void {
    try {
      // Storing comes first: if it throws, the names in use and the typed text stay as they were,
      // and nobody is told of a change.
      const written = saveBotAccounts(storage, status.creator, field.value)
      names = written
      // The field then shows the list as it was stored, which may differ from what was typed.
      field.value = written.join('\n')
      setCreatorChatBots(status.creator, written)
      saved(written)
      line.say('Saved. These bot names will be skipped for speech and new welcomes on all platforms.', 'good')
    } catch (error) {
      line.say(friendlyBridgeError(error, 'Could not save bot names.'), 'bad')
    }
  }

  return {
    root: element(
      'div',
      { class: 'chatSetting', 'data-needs-pairing': '' },
      createField('Bots in your chat, one a line', field, 'Well-known bots are recognised without being named here.'),
      save,
      line.root,
    ),
    get names() {
      return names
    },
    sync() {
      const { creator } = status
      setFlag(field, 'disabled', !creator)
      setFlag(save, 'disabled', !creator)
      // Syncs for the same creator stop here, or each one would overwrite names typed but not yet
      // saved.
      if (creator === owner) return
      owner = creator
      const own = customBotAccounts(storage, creator)
      names = own
      field.value = own.join('\n')
      if (creator) setCreatorChatBots(creator, own)
      line.say(creator ? 'Saved for this creator on this computer.' : '')
    },
  }
}

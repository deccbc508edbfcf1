import { Listeners } from '../../../../base/core/listeners.ts'
import type { PageStorage } from '../../../../base/core/page-storage.ts'
import { createLinesField, createSettingsForm, element } from '../../../../base/page-tools/window/index.ts'
import type { StatusView } from '../../../../base/window-shell/window/index.ts'
import { customBotAccounts, saveBotAccounts } from '../../../chat-rules/chat-bots.ts'

export interface BotNamesOptions {
  status: StatusView
  storage: PageStorage
  /** Tells the main process, which keeps bots out of the viewer crowd. */
  setCreatorChatBots(creator: string, names: string[]): void
}

export interface BotNames {
  readonly root: HTMLElement
  /** The creator's own bot names, as they are compared. */
  readonly names: readonly string[]
  /** The creator named other bots, for whom nothing should be said any more. */
  readonly saved: Listeners<readonly string[]>
  sync(): void
}

/** Lets the creator name the bots in their chat that nobody else knows. */
export function createBotNames({ status, storage, setCreatorChatBots }: BotNamesOptions): BotNames {
  const saved = new Listeners<readonly string[]>()
  const field = createLinesField('Bots in your chat, one a line', {
    id: 'mutedBotNames',
    rows: 3,
    help: 'Well-known bots are recognized without being named here.',
  })
  let owner: string | undefined
  let names: readonly string[] = []
  const form = createSettingsForm<{ names: readonly string[] }>({
    fields: { names: field },
    button: { label: 'Save bot names', id: 'saveMutedBotNames' },
    statusId: 'mutedBotStatus',
    texts: {
      unpaired: '',
      saved: 'Saved. These bot names will be skipped for speech and new welcomes on all platforms.',
      notSaved: 'Could not save bot names.',
      standing: () => 'Saved for this creator on this computer.',
    },
    async save(written, creator) {
      const accounts = saveBotAccounts(storage, creator, written.names.join('\n'))
      names = accounts
      setCreatorChatBots(creator, accounts)
      void saved.tell(accounts)
      return { names: accounts }
    },
  })

  return {
    root: element('div', { class: 'chatSetting' }, field.root, form.foot),
    get names() {
      return names
    },
    saved,
    sync() {
      const { creator } = status
      if (creator === owner) return
      owner = creator
      const own = customBotAccounts(storage, creator)
      names = own
      if (creator) setCreatorChatBots(creator, own)
      form.update({ creator, settings: { names: own } })
    },
  }
}

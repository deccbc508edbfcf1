/*
 * Builds the card where a creator edits the chat reader's settings, and hands the changes to a
 * callback. Each update brings the creator, the connection and the profile; the profile is turned
 * into settings, which the form shows. A press of the button passes the edits on with the creator
 * they belong to, and the status line then tells what the save means for the voice.
 */
import type { Profile } from '../../../base/core/service-contract.ts'
import {
  createCard,
  createChoiceField,
  createNumberField,
  createSettingsForm,
  element,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { ChatReaderSettings } from '../bridge.ts'
import { chatReaderSettingsFromProfile } from '../chat-reader-settings.ts'

export interface ReaderSettingsStanding {
  /** The creator whose settings are shown; empty while nobody is signed in. */
  creator: string
  /**
   * Left out, it blocks nothing: a signed-in creator who is online can still edit.
   */
  connected?: boolean
  online: boolean
  profile: Partial<Profile>
}

export interface ChatReaderSettingsPanel {
  readonly root: HTMLElement
  update(standing: ReaderSettingsStanding): void
}

/** What the reader reads aloud and remembers. `isPaused`: the creator has paused its voice. */
export function createChatReaderSettings(
  save: (edits: Partial<ChatReaderSettings>, creator: string) => Promise<unknown>,
  isPaused: () => boolean,
): ChatReaderSettingsPanel {
  // The keys must be the settings' own names, since edits come back under them. Their order is
  // also the order on the card, which is filled through Object.values.
  const fields = {
    chatReaderEnabled: createChoiceField(
      'Chat access',
      [
        { value: false, label: 'Off' },
        { value: true, label: 'Read chat aloud' },
      ],
      { help: 'Off keeps messages away from this window and your stream too. For silence, press “Pause chat voice”.' },
    ),
    readAllChat: createChoiceField('What to read', [
      { value: true, label: 'All safe messages' },
      { value: false, label: 'Questions and mentions only' },
    ]),
    chatCooldownSeconds: createNumberField('Seconds between messages', {
      least: 1,
      most: 60,
      fault: 'Choose a whole number from 1 to 60 seconds between messages.',
    }),
    rememberChat: createChoiceField('Conversation memory', [
      { value: false, label: 'Do not remember chat' },
      { value: true, label: 'Remember for a set time' },
    ]),
    chatRetentionDays: createChoiceField('Delete remembered chat after', [
      { value: 1, label: '1 day' },
      { value: 7, label: '7 days' },
      { value: 30, label: '30 days' },
      { value: 90, label: '90 days' },
    ]),
  }
  const form = createSettingsForm<ChatReaderSettings>({
    fields,
    button: { label: 'Save chat reader settings' },
    statusId: 'chatReaderSettingsStatus',
    texts: {
      unpaired: 'Connect this computer to a creator to change chat reader settings.',
      offline: 'Reconnect to the QIV service to change chat reader settings.',
      saving: 'Saving chat reader settings…',
      // Off is checked first, because a paused voice doesn't matter when nothing is read. The
      // pause is asked for at this moment, so one made after the card was built counts too.
      saved({ chatReaderEnabled }) {
        if (!chatReaderEnabled) return 'Saved. Chat is not read aloud.'
        if (isPaused()) return 'Saved. The chat voice is paused: chat is read aloud once you resume it.'
        return 'Saved. Chat is read aloud while Dazivo Dirududov is on.'
      },
      notSaved: 'Could not save. Your previous chat reader settings are unchanged.',
    },
    // Passes on the edits alone, not the whole settings. A rejection has to get through to the
    // form, which shows its message and keeps the draft.
    async save(_settings, creator, edits) {
      await save(edits, creator)
    },
    adapt: ({ rememberChat }) => show(fields.chatRetentionDays.root, rememberChat),
  })

  return {
    root: createCard(
      { id: 'chatReaderSettings', title: 'Chat reader' },
      element('div', { class: 'fieldRow' }, ...Object.values(fields).map(({ root }) => root)),
      form.foot,
    ),
    // Settings are worked out anew from each profile; an empty one gives 5 seconds and chat access
    // off.
    update: ({ profile, ...standing }) =>
      form.update({ ...standing, settings: chatReaderSettingsFromProfile(profile) }),
  }
}

/*
 * Builds the card where a creator picks whose chat is read aloud and, for one of the choices,
 * lists account names. Values flow from the shared audience into the controls in showCreator, and
 * back through its save when the button is pressed. Until showCreator is called, the controls
 * don't reflect the stored choice, so it has to run at the start and whenever the creator changes.
 */
import { friendlyBridgeError } from '../../../core/bridge-error.ts'
import {
  type Choice,
  createButton,
  createCard,
  createField,
  createSelect,
  createStatusLine,
  element,
  type StatusLine,
  setFlag,
  show,
} from '../../../page-tools/window/index.ts'
import type { ChatAudienceMode } from '../../chat-audience.ts'
import type { CreatorAudience } from '../creator-audience.ts'

const choices: readonly Choice<ChatAudienceMode>[] = [
  { value: 'everyone', label: 'Everyone' },
  { value: 'followers', label: 'Followers on Twitch' },
  { value: 'subscribers', label: 'Subscribers and members' },
  { value: 'moderators', label: 'Moderators' },
  { value: 'vips', label: 'VIPs on Twitch and Kick' },
  { value: 'selected', label: 'Only these people' },
]

export interface ChatAudienceCard {
  readonly root: HTMLElement
  /** Shows the choice of the creator who is connected now; an empty id stands for nobody. */
  showCreator(creatorId: string): void
}

/** Lets the creator choose whose chat is read aloud. Every message is shown, whatever is chosen. */
export function createChatAudienceCard(
  audience: CreatorAudience,
  line: StatusLine = createStatusLine(),
): ChatAudienceCard {
  const mode = createSelect(choices, () => showNames(), { id: 'chatAudienceMode', 'data-needs-pairing': '' })
  const names = element('textarea', { id: 'chatAudienceNames', rows: 4, spellcheck: false, 'data-needs-pairing': '' })
  const namesField = createField('Account names, one a line', names)
  namesField.querySelector('label')!.id = 'chatAudienceNamesLabel'
  const save = createButton('Save audience', 'secondary', saveAudience, { 'data-needs-pairing': '' })

  function showNames(): void {
    show(namesField, mode.value === 'selected')
  }

  function saveAudience(): void {
    try {
      // Commas part names as line breaks do: 'Anna, Ben\r\nCleo' gives 'Anna', 'Ben', '' and
      // 'Cleo', and the empty entry between \r and \n is filtered out below.
      const written = names.value.split(/[\r\n,]/).map((name) => name.trim())
      // The names are saved in whichever mode is chosen, so a hidden list isn't lost when the
      // creator switches to another audience.
      audience.save({ mode: mode.value as ChatAudienceMode, names: written.filter(Boolean) })
      line.say('Saved. Waiting chat speech was cleared; new messages use this audience.', 'good')
    } catch (error) {
      // The controls are left as they are, so the creator can try again without retyping.
      line.say(friendlyBridgeError(error, 'Could not save the reading audience.'), 'bad')
    }
  }

  return {
    root: createCard(
      {
        title: 'Whose chat is read aloud',
        help: 'Messages from everybody else stay visible in chat.',
      },
      createField('Read messages from', mode),
      namesField,
      save,
      line.root,
    ),
    showCreator(creatorId) {
      // The values come from the audience's current state and not from creatorId, so that state
      // must already belong to the new creator when this is called.
      mode.value = audience.current.mode
      names.value = audience.current.names.join('\n')
      for (const control of [mode, names, save]) setFlag(control, 'disabled', !creatorId)
      line.say(creatorId ? '' : 'Connect a creator profile to choose the reading audience.')
      // Setting a select's value from code fires no change event, so the names field has to be
      // shown or hidden here.
      showNames()
    },
  }
}

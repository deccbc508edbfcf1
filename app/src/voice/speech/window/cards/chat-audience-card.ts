import {
  createCard,
  createChoiceField,
  createLinesField,
  createSettingsForm,
  show,
} from '../../../../base/page-tools/window/index.ts'
import type { ChatAudience } from '../../chat-audience.ts'
import type { CreatorAudience } from '../creator-audience.ts'

export interface ChatAudienceCard {
  readonly root: HTMLElement
  /** Shows the choice of the creator who is connected now; an empty id stands for nobody. */
  update(creator: string): void
  say(sentence: string): void
}

/** Lets the creator choose whose chat is read aloud. Every message is shown, whatever is chosen. */
export function createChatAudienceCard(audience: CreatorAudience): ChatAudienceCard {
  const mode = createChoiceField(
    'Read messages from',
    [
      { value: 'everyone', label: 'Everyone' },
      { value: 'followers', label: 'Followers on Twitch' },
      { value: 'subscribers', label: 'Subscribers and members' },
      { value: 'moderators', label: 'Moderators' },
      { value: 'vips', label: 'VIPs on Twitch and Kick' },
      { value: 'selected', label: 'Only these people' },
    ],
    { id: 'chatAudienceMode' },
  )
  const names = createLinesField('Account names, one a line', { id: 'chatAudienceNames' })
  names.root.querySelector('label')!.id = 'chatAudienceNamesLabel'
  const form = createSettingsForm<ChatAudience>({
    fields: { mode, names },
    button: { label: 'Save audience' },
    statusId: 'chatAudienceStatus',
    texts: {
      unpaired: 'Connect a creator profile to choose the reading audience.',
      saved: 'Saved. Waiting chat speech was cleared; new messages use this audience.',
      notSaved: 'Could not save the reading audience.',
    },
    async save(chosen) {
      const written = chosen.names.flatMap((name) => name.split(',')).map((name) => name.trim())
      audience.save({ ...chosen, names: written.filter(Boolean) })
      return audience.current
    },
    adapt: (chosen) => show(names.root, chosen.mode === 'selected'),
  })

  return {
    root: createCard(
      {
        title: 'Whose chat is read aloud',
        help: 'Messages from everybody else stay visible in chat.',
      },
      mode.root,
      names.root,
      form.foot,
    ),
    update: (creator) => form.update({ creator, settings: audience.current }),
    say: (sentence) => form.say(sentence),
  }
}

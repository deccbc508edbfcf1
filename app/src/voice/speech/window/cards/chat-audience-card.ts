/*
 * Builds the settings card for whose chat is read aloud. The fields feed a shared settings form,
 * which hands the edited choice to `adapt` to refresh the warning and the name list, and to `save`
 * to store it. The stored choice lives in the `audience` object, and `update` fills the form from
 * there.
 */
import { listText } from '../../../../base/core/counted.ts'
import { type PlatformId, platformNames } from '../../../../base/core/platforms.ts'
import {
  createCard,
  createChoiceField,
  createLinesField,
  createSettingsForm,
  element,
  setText,
  show,
} from '../../../../base/page-tools/window/index.ts'
import { audienceReaches, type ChatAudience } from '../../chat-audience.ts'
import type { CreatorAudience } from '../creator-audience.ts'

export interface ChatAudienceCard {
  readonly root: HTMLElement
  /** Shows the choice of the creator who is connected now; an empty id stands for nobody. */
  update(creator: string): void
  say(sentence: string): void
}

/** Lets the creator choose whose chat is read aloud. Every message is shown, whatever is chosen. */
export function createChatAudienceCard(
  audience: CreatorAudience,
  platforms: () => readonly PlatformId[],
): ChatAudienceCard {
  // The values are saved as the mode and passed to `audienceReaches`, and "selected" is also
  // compared by name below, so they can't be renamed here alone. The labels can.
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
  // This relies on the field holding a label; without one, building the card throws.
  names.root.querySelector('label')!.id = 'chatAudienceNamesLabel'
  const unheard = element('p', { class: 'help' })

  /** Whom the choice silences altogether; empty when every platform has somebody to be heard. */
  function silence(chosen: ChatAudience): string {
    // This comes before the platform check because an empty list silences everybody, wherever they
    // write.
    if (chosen.mode === 'selected' && chosen.names.length === 0) return 'Nobody is read aloud until you name somebody.'
    // The platforms are asked for on each call, so the warning follows those in use at that
    // moment. With VIPs chosen on Twitch, YouTube and Rumble, the last two are left and named.
    const missed = platforms().filter((platform) => !audienceReaches(chosen.mode, platform))
    const places = listText(
      missed.map((id) => platformNames[id]),
      'or',
    )
    // With no platform missed, `places` is empty and so is the result, which makes `adapt` hide
    // the line.
    return places && `Nobody on ${places} is read aloud with this choice.`
  }

  function adapt(chosen: ChatAudience): void {
    const sentence = silence(chosen)
    setText(unheard, sentence)
    show(unheard, sentence !== '')
    show(names.root, chosen.mode === 'selected')
  }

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
      // Commas separate names as well as lines do: "ada, ben" on one line gives two names. A
      // trailing comma leaves an empty one, which is filtered out before saving.
      const written = chosen.names.flatMap((name) => name.split(',')).map((name) => name.trim())
      audience.save({ ...chosen, names: written.filter(Boolean) })
      // The form gets the choice as the audience now holds it, not as it was typed.
      return audience.current
    },
    adapt,
  })

  return {
    root: createCard(
      {
        title: 'Whose chat is read aloud',
        help: 'Messages from everybody else stay visible in chat.',
      },
      mode.root,
      unheard,
      names.root,
      form.foot,
    ),
    update: (creator) => form.update({ creator, settings: audience.current }),
    say: (sentence) => form.say(sentence),
  }
}

/*
 * Builds the card on which a creator sets the queue's commands, sizes, replies and platforms. A
 * shared form gathers the fields into one settings object, saves it as a 'settings' action on the
 * desk, and is updated from the desk's state at each draw. The card itself keeps no copy of the
 * settings.
 */
import { platformChoices } from '../../../base/core/platforms.ts'
import {
  createCard,
  createChecksField,
  createNumberField,
  createSettingsForm,
  createTextField,
  createToggleField,
  element,
  type SettingsField,
} from '../../../base/page-tools/window/index.ts'
import { type QueuePlatform, type QueueSettings, queueBounds, queuePlatforms } from '../game-queue.ts'
import type { QueueDesk } from './queue-card.ts'

/**
 * A chat command is seldom a dictionary word, so spelling isn't checked. It holds at most 31
 * characters.
 */
const word = (label: string) => createTextField(label, { maxLength: 31, spellcheck: false })

/** How viewers join, and how many play at once. */
export function createQueueSettingsCard(desk: QueueDesk): HTMLElement {
  const platforms = createChecksField('Who may join')
  platforms.offer(platformChoices(queuePlatforms))
  // The keys must be those of QueueSettings, since the form reads and saves each field under its
  // key here.
  const fields = {
    title: createTextField('What viewers read above the queue', { maxLength: queueBounds.title, dir: 'auto' }),
    join: word('Command to join'),
    leave: word('Command to leave'),
    position: word('Command that tells a viewer’s place'),
    partySize: createNumberField('Players called at once', { least: 1, most: queueBounds.partySize }),
    maximum: createNumberField('Most who can wait', { least: 1, most: queueBounds.waiting }),
    replies: createToggleField('Answer viewers in chat', {
      help: 'In your name. Rumble’s chat can’t be answered.',
    }),
    platforms: platforms as unknown as SettingsField<readonly QueuePlatform[]>,
  }
  // Marks each control with its setting's name, so the party size gets data-qs="partySize".
  for (const [name, { control }] of Object.entries(fields)) control.dataset.qs = name
  const form = createSettingsForm<QueueSettings>({
    fields,
    texts: {
      unpaired: 'Connect this computer to a creator to set up the queue.',
      saved: 'Queue settings saved.',
      notSaved: 'Could not save the queue’s settings. Your changes are still here.',
    },
    button: { label: 'Save settings' },
    // Hands the form the settings as the answer holds them, not as they were typed, or undefined
    // when the answer has no state.
    save: async (settings) => (await desk.change({ action: 'settings', settings })).state?.settings,
  })
  // Until a state is there, the form gets undefined settings together with the creator.
  desk.draws(() => form.update({ creator: desk.creator, settings: desk.state?.state?.settings }))
  return createCard(
    { title: 'Settings', findBy: 'join command, party size, queue' },
    element(
      'div',
      { class: 'queueSettings', 'data-queue-settings': '' },
      fields.title.root,
      element('div', { class: 'fieldRow' }, fields.join.root, fields.leave.root, fields.position.root),
      element('div', { class: 'fieldRow' }, fields.partySize.root, fields.maximum.root),
      fields.replies.root,
      fields.platforms.root,
      form.foot,
    ),
  )
}

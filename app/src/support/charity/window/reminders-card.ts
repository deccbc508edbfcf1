/*
 * Builds the card for the reminders in the chats and for the answer to those who ask. The form
 * ties the fields to the automation settings of the open layout, and `update` redraws them and
 * shows the details only while reminders are on. `health` and `reply` belong to the caller, which
 * keeps them up to date; the card merely gives them a place.
 */
import { platformChoices } from '../../../base/core/platforms.ts'
import {
  createCard,
  createChecksField,
  createSliderField,
  createTextField,
  createToggleField,
  element,
  show,
} from '../../../base/page-tools/window/index.ts'
import { writablePlatforms } from '../../../chat/chat-readers/chat-platforms.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { StudioCard } from '../../../stream/overlay-studio/window/index.ts'
import { charitySettings } from '../charity-settings.ts'
import { createCharityForm } from './charity-form.ts'

/** What the chats are told now and then, and when somebody asks. */
export function createRemindersCard(
  editing: Editing,
  { health, reply }: { health: HTMLElement; reply: HTMLElement },
): StudioCard {
  const platforms = createChecksField('Where')
  platforms.offer(platformChoices(writablePlatforms))
  // The slider allows 15, 20, 25 and 30 minutes.
  const fields = {
    reminds: createToggleField('Remind your chats while you are live'),
    reminder: createTextField('Message', {
      maxLength: 350,
      dir: 'auto',
      placeholder: 'We are playing for the kids tonight. Help with us: {link}',
      help: '{link} becomes your donation page. TikTok takes at most 200 characters.',
    }),
    reminderMinutes: createSliderField('Every', { least: 15, most: 30, step: 5, unit: 'min' }),
    reminderPlatforms: platforms,
  } as const
  const drawFields = createCharityForm(editing, 'automation', fields as never)
  // Gathered in one element so that a single `show` covers them all. The toggle stays outside, or
  // it would vanish when switched off.
  const more = element(
    'div',
    { class: 'charityFields' },
    fields.reminder.root,
    fields.reminderMinutes.root,
    platforms.root,
  )
  return {
    root: createCard({ id: 'charityReminders', title: 'Chat reminders' }, fields.reminds.root, more, health, reply),
    update() {
      drawFields()
      show(more, charitySettings(editing.layout).reminds)
    },
  }
}

/*
 * Draws the part of the chat settings that shows what viewers get for a sponsor's command and
 * opens a sample of the creator's reminder. It holds no sponsor data of its own: the details and
 * the banner are read through chosen() at each draw and each press. Whoever changes the sponsor or
 * picks another has to call draw() afterwards, or the old words stay.
 */
import { createButton, createFadingLine, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { nowhereToPost } from '../../../chat/chat-readers/chat-platforms.ts'
import { normalizeSponsorBanner } from '../sponsor-banner.ts'
import { normalizeSponsorDetails, sponsorCommandReply } from '../sponsor-details.ts'
import type { Reminder } from './reminder-card.ts'
import type { ChosenSponsor } from './sponsor-fields.ts'

/** What viewers get for the sponsor's command, and a look at the creator's own reminder. */
export function createChatTrial(status: Shell['status'], chosen: ChosenSponsor, remind: (reminder: Reminder) => void) {
  const reply = element('p', { class: 'help', dir: 'auto' })
  const nowhere = element('p', { class: 'help' })
  const line = createFadingLine('sponsorReminderStatus')
  const details = () => normalizeSponsorDetails(chosen()?.sponsorDetails)
  const banner = () => normalizeSponsorBanner(chosen()?.sponsorBanner)

  function replyWords(): string {
    // With no command there is nothing to reply to, so the line is emptied even if a reply has
    // been written.
    const { command } = details().chat
    const words = sponsorCommandReply(details(), banner())
    if (!command) return ''
    return `Viewer: !${command} → ${words || 'No reply yet: add a reply or the sponsor’s name and code.'}`
  }
  const preview = createButton('Preview the reminder', 'secondary', () => {
    const { script } = details().chat
    remind({ name: banner().name || chosen()?.name || '', script, sample: true })
    line.say('Reminder card shown on this computer only. Viewers never see it.')
  })
  const root = element(
    'div',
    { class: 'sponsorWide' },
    reply,
    nowhere,
    element('div', { class: 'actions' }, preview),
    line.root,
  )
  return {
    root,
    draw() {
      const { command, timed, readReminder } = details().chat
      setText(reply, replyWords())
      // Only a command or a timed message is posted to chat. A reminder alone stays on this
      // computer and needs no place to post.
      setText(nowhere, command || timed ? nowhereToPost(status.current) : '')
      show(nowhere, nowhere.textContent !== '')
      show(preview, readReminder)
      show(root, command !== '' || timed || readReminder)
    },
  }
}

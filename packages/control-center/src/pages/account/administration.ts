/*
 * Defines the sections for administrators: service totals, accounts, messages to everyone, and
 * connected computers. They are built into the account page of every visitor, so each one checks
 * the role itself. The panel is swapped for a short notice, lists and lines come back empty, and
 * saving or acting is refused. A new section needs the check in each of these places, because
 * closing the panel does not close its actions.
 */
import { askedChoice, askedWords } from '../../asked.ts'
import type { Creator } from '../../creator.ts'
import { addMessage } from '../../messages.ts'
import { Refusal } from '../../refusal.ts'
import { type Area, type Desk, status } from '../area.ts'
import { html, type Markup } from '../markup.ts'

// What only the people who run the service see.

const isAdministrator = ({ creator }: Desk) => creator.role !== ''

/**
 * Called first in each save and action, before anything is read or changed, because a request can
 * name an action whose button was never shown.
 */
function requireAdministrator(desk: Desk): void {
  if (!isAdministrator(desk)) throw new Refusal(403, 'Only administrators may do that.')
}

/**
 * The id comes from a button on a page that may be old, so the account can be gone by now. The
 * strict comparison also means that an id that is not a string finds nothing.
 */
function creatorWithId({ service }: Desk, id: unknown): Creator {
  const creator = service.saved.creators.find((known) => known.id === id)
  if (!creator) throw new Refusal(409, 'That account is gone. Reload the page.')
  return creator
}

/** A section whose panels show nothing of the service to anyone else. */
function section(id: string, title: string, panel: Markup, more: Omit<Area, 'id' | 'title' | 'panels'> = {}): Area {
  const closed = html`<h2>${title}</h2><p>This section is for administrators.</p>`
  return {
    id,
    title,
    panels: (desk) => [
      html`<section class="panel" data-area="${id}">${isAdministrator(desk) ? panel : closed}</section>`,
    ],
    ...more,
  }
}

export const ADMINISTRATION: readonly Area[] = [
  section('admin-overview', 'Overview', html`<h2>Overview</h2><p id="serviceOverview"></p>`, {
    lines: (desk) => {
      const { creators, devices } = desk.service.saved
      const text = `${creators.length} creators with ${devices.length} connected computers.`
      // The empty text still goes into the page's state, without the figures.
      return { serviceOverview: { text: isAdministrator(desk) ? text : '' } }
    },
  }),

  section('admin-accounts', 'Accounts', html`<h2>Accounts</h2><ul class="plain" id="accounts"></ul>${status}`, {
    lists: (desk) => ({
      accounts: isAdministrator(desk) ? desk.service.saved.creators.map(({ name }) => ({ text: name })) : [],
    }),
  }),

  section(
    'admin-support',
    'Messages',
    html`<h2>Message to every creator</h2>
<form data-form="service-message">
<label>Title<input name="title" maxlength="80" required></label>
<label>Text<textarea name="body" maxlength="400" required></textarea></label>
<label>Kind<select name="tone"><option value="info">Information</option><option value="warning">Warning</option></select></label>
<div class="row"><button class="primary">Send message</button><button type="button" data-do="clear-messages">Take all back</button></div>
${status}
</form>`,
    {
      forms: {
        'service-message': {
          // Nothing is kept to show again, so the form is blank once a message has been sent.
          values: () => ({ title: '', body: '' }),
          save(desk, asked) {
            requireAdministrator(desk)
            const title = askedWords(asked, 'title', 80, 'Give the message a title.')
            // Line breaks and runs of spaces become one space. This happens after the check for
            // 400 characters and can only shorten the text.
            const body = askedWords(asked, 'body', 400, 'Write the message.').replace(/\s+/g, ' ')
            const tone = askedChoice(asked, 'tone', ['info', 'warning'])
            // The message goes to the creators saved at this moment; an account made later does
            // not get it from here.
            for (const creator of desk.service.saved.creators) addMessage(creator, { title, body, tone, action: '' })
            return 'Every creator sees the message at the next check-in.'
          },
        },
      },
      actions: {
        'clear-messages'(desk) {
          requireAdministrator(desk)
          // Empties the whole list of each creator, whatever put the messages there.
          for (const creator of desk.service.saved.creators) creator.messages = []
          return 'All messages are gone.'
        },
      },
    },
  ),

  section(
    'admin-security',
    'Access',
    html`<h2>Connected computers by creator</h2><ul class="plain" id="access"></ul>${status}`,
    {
      actions: {
        'remove-all-computers'(desk, asked) {
          requireAdministrator(desk)
          const creator = creatorWithId(desk, asked.id)
          desk.pairing.removeDevices(creator)
          return `The computers of ${creator.name} have to connect again.`
        },
      },
      lists: (desk) => ({
        access: isAdministrator(desk)
          ? desk.service.saved.creators.map(({ id, name }) => {
              // Counts the devices that belong to this creator; the same number decides whether
              // the row gets a button, so an account with 0 computers has none.
              const computers = desk.service.saved.devices.filter(({ creatorId }) => creatorId === id).length
              const button = { action: 'remove-all-computers', label: 'Disconnect all', id }
              return { text: `${name}: ${computers}`, ...(computers > 0 && { button }) }
            })
          : [],
      }),
    },
  ),
]

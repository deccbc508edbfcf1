/*
 * Lists the computers that belong to one creator and lets them be removed. The entries from lists
 * go to the element with the id "computers", and the button of an entry carries the device id back
 * to remove-computer.
 */
import { askedWords } from '../asked.ts'
import { type Area, status } from './area.ts'
import { html } from './markup.ts'

export const computersSection: Area = {
  id: 'devices',
  title: 'Computers & Team',

  panels: () => html`<section class="panel" data-area="devices">
<h2>Connected computers</h2>
<ul class="plain" id="computers"></ul>
<p class="code" id="pairingCode"></p>
<button type="button" class="primary" data-do="new-code">Create Pairing Code</button>
${status}
</section>`,

  actions: {
    'remove-computer'({ pairing, creator }, asked) {
      // The creator goes along with the id, so the pairing knows for whom the device is removed.
      pairing.removeDevices(creator, askedWords(asked, 'id', 100))
      return 'The computer was removed. It asks for a new connection from now on.'
    },
  },

  lists: ({ service, creator }) => {
    // Devices of different creators share one saved list, so the owner has to be compared here.
    const devices = service.saved.devices.filter(({ creatorId }) => creatorId === creator.id)
    return {
      computers: devices.map(({ id, name, lastSeenAt }) => ({
        text: `${name}, last seen ${new Date(lastSeenAt).toLocaleString('en-GB', { dateStyle: 'medium', timeStyle: 'short' })}`,
        remove: { action: 'remove-computer', label: 'Remove', id },
      })),
    }
  },
}

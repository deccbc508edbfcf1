/*
 * Describes one area with two panels: computers paired with the creator, and controls for the
 * speech on stream. A button names its handler in data-do, and the handlers under actions change
 * the desk they are given. Afterwards stateOf reads lines and lists again, whose keys are the ids
 * of the elements to fill. The new-code action and the pairingCode line come from the platforms
 * area, because pageActions merges the areas into one table.
 */
import { askedWords } from '../../asked.ts'
import { pauseSpeech, skipSpeech } from '../../stream/team.ts'
import { type Area, status } from '../area.ts'
import { html } from '../markup.ts'

export const computersSection: Area = {
  id: 'devices',
  title: 'Computers & Team',

  panels: () => [
    html`<section class="panel" data-area="devices">
<h2>Connected computers</h2>
<ul class="plain" id="computers" data-empty="No computer is connected yet. Make a code and type it into QIV Tavrin."></ul>
<p class="code" id="pairingCode"></p>
<button type="button" class="primary" data-do="new-code">Create Pairing Code</button>
${status}
</section>`,
    html`<section class="panel" data-area="devices">
<h2>Speech</h2>
<p class="state" id="speechState"></p>
<p>What your moderators can do when Tavrin reads something that it should not.</p>
<div class="row"><button type="button" data-do="skip-speech">Skip this message</button>
<button type="button" data-do="pause-speech" data-minutes="5">Pause for 5 minutes</button>
<button type="button" data-do="pause-speech" data-minutes="0">Go on</button></div>
${status}
</section>`,
  ],

  actions: {
    'skip-speech'(desk) {
      skipSpeech(desk)
      return 'The message is skipped.'
    },
    'pause-speech'(desk, asked) {
      // The comparison is with text: "5" pauses for 5 minutes, and every other value, such as "0"
      // from "Go on", passes 0.
      pauseSpeech(desk, asked.minutes === '5' ? 5 : 0)
      // No message is needed, since the speechState line of the same answer already tells the
      // result.
      return ''
    },
    'remove-computer'({ pairing, creator }, asked) {
      pairing.removeDevices(creator, askedWords(asked, 'id', 100))
      return 'The computer was removed. It asks for a new connection from now on.'
    },
  },

  // A pause is a point in time and not a flag, so it runs out by itself: once the clock reaches
  // that moment, the next reading says that speech is on.
  lines: ({ creator: { teamControl } }) => ({
    speechState:
      teamControl.speechPausedUntil > Date.now()
        ? { text: 'Speech is paused.', tone: 'waiting' }
        : { text: 'Speech is on.', tone: 'good' },
  }),

  lists: ({ service, creator }) => {
    // The saved list holds devices of different creators, so without this filter a page would show
    // computers of somebody else.
    const devices = service.saved.devices.filter(({ creatorId }) => creatorId === creator.id)
    return {
      computers: devices.map(({ id, name, lastSeenAt }) => ({
        text: `${name}, last seen ${new Date(lastSeenAt).toLocaleString('en-GB', { dateStyle: 'medium', timeStyle: 'short' })}`,
        button: { action: 'remove-computer', label: 'Remove', id },
      })),
    }
  },
}

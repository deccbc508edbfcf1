/*
 * Gathers the settings for the stream itself: a link to the page for title and category, the
 * welcome for incoming raids and two alert switches. Raid settings go through the functions that
 * the raids API provides, while the alert switches are read from and written to the creator
 * directly. In both forms the field names are also the names of the settings, so they must be
 * renamed together.
 */
import { raidSettings, saveRaidSettings } from '../../api/raids.ts'
import { askedFlag } from '../../asked.ts'
import { type Area, status } from '../area.ts'
import { html } from '../markup.ts'

export const streamArea: Area = {
  id: 'stream',
  title: 'Stream',

  // Only the link depends on the creator. The fields are left empty in the markup and get their
  // content from values.
  panels: ({ creator }) => [
    html`<section class="panel" data-area="stream">
<h2>Title and category</h2>
<p>Change what viewers read above your stream, on every platform at once.</p>
<a class="button" href="/workspace/stream-details?creatorId=${encodeURIComponent(creator.id)}">Edit stream details</a>
</section>`,
    html`<section class="panel" data-area="stream"><div id="incomingRaidSettings">
<h2>Incoming raids</h2>
<form data-form="raids">
<label class="check"><input type="checkbox" name="incomingRaidShoutoutsEnabled">Welcome raiders in chat</label>
<label>From this many viewers on<input type="number" name="incomingRaidMinimumViewers" min="0" step="1"></label>
<label>Welcome message<textarea name="incomingRaidTemplate" maxlength="300"></textarea></label>
<button class="primary">Save raid settings</button>
${status}
</form></div></section>`,
    html`<section class="panel" data-area="stream">
<h2>Alerts</h2>
<form data-form="web-alerts">
<label class="check"><input type="checkbox" name="thankSupporters">Thank supporters aloud</label>
<label class="check"><input type="checkbox" name="showRewardsOnStream">Show channel point rewards on stream</label>
<button class="primary" id="saveAlertSettings">Save alert settings</button>
${status}
</form></section>`,
  ],

  forms: {
    raids: {
      values: ({ creator }) => {
        // The three fields are picked by name, so anything else among the raid settings stays out
        // of the page's state.
        const { incomingRaidShoutoutsEnabled, incomingRaidMinimumViewers, incomingRaidTemplate } = raidSettings(creator)
        return { incomingRaidShoutoutsEnabled, incomingRaidMinimumViewers, incomingRaidTemplate }
      },
      save({ creator }, asked) {
        // The request is handed on whole, so the limits of these fields are a matter for
        // saveRaidSettings and not for this form.
        saveRaidSettings(creator, asked)
        return 'Raid settings saved.'
      },
    },
    'web-alerts': {
      values: ({ creator: { thankSupporters, showRewardsOnStream } }) => ({ thankSupporters, showRewardsOnStream }),
      save({ creator }, asked) {
        // Both switches are written on each save, so turning one off is stored just like turning
        // it on.
        creator.thankSupporters = askedFlag(asked, 'thankSupporters')
        creator.showRewardsOnStream = askedFlag(asked, 'showRewardsOnStream')
        return 'Alert settings saved.'
      },
    },
  },
}

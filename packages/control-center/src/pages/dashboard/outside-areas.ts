/*
 * Holds three small areas for what reaches people beyond the dashboard: the announcement text with
 * links to the channels, the Discord switch and the test events. The first two store plain
 * settings on the creator, which values reads back into the form. The third stores nothing itself
 * and passes a made-up event to stir, with the whole desk.
 */
import { askedFlag, askedText, askedWords } from '../../asked.ts'
import { stir } from '../../stream/audience.ts'
import { eventChoices } from '../../stream/stream-events.ts'
import { type Area, status } from '../area.ts'
import { html } from '../markup.ts'

export const sharingArea: Area = {
  id: 'sharing',
  title: 'Sharing',
  // A channel button appears only for a platform that is linked. YouTube is addressed by its
  // channel id, the other two by login.
  panels: ({ creator: { links } }) => [
    html`<section class="panel" data-area="sharing">
<h2>Announcement</h2>
<form data-form="announcement">
<label>What you post when you go live<textarea name="announcement" maxlength="280"></textarea></label>
<button class="primary">Save announcement</button>
${status}
</form></section>`,
    html`<section class="panel" data-area="sharing">
<h2>Your channels</h2>
<p>Open a channel to copy its address for a post.</p>
<div class="row">${links.twitch ? html`<a class="button" href="https://www.twitch.tv/${links.twitch.login}">Twitch</a>` : undefined}
${links.kick ? html`<a class="button" href="https://kick.com/${links.kick.login}">Kick</a>` : undefined}
${links.youtube ? html`<a class="button" href="https://www.youtube.com/channel/${links.youtube.channelId}">YouTube</a>` : undefined}</div>
</section>`,
  ],
  forms: {
    announcement: {
      values: ({ creator: { announcement } }) => ({ announcement }),
      save({ creator }, asked) {
        // The limit of 280 is the same as in the text field, so change both together.
        creator.announcement = askedText(asked, 'announcement', 280)
        return 'Announcement saved.'
      },
    },
  },
}

export const discordArea: Area = {
  id: 'discord',
  title: 'Discord',
  // This panel names two areas in data-area, separated by a space, so it belongs to sharing as
  // well as to Discord.
  panels: () => [
    html`<section class="panel" data-area="discord sharing">
<h2>Discord</h2>
<form data-form="discord">
<label class="check"><input type="checkbox" name="discordConfigured">Announce my streams and raids on my Discord server</label>
<button class="primary">Save Discord settings</button>
${status}
</form></section>`,
  ],
  forms: {
    discord: {
      values: ({ creator: { discordConfigured } }) => ({ discordConfigured }),
      save({ creator }, asked) {
        creator.discordConfigured = askedFlag(asked, 'discordConfigured')
        // The message is chosen from the value just stored, so it tells what is in force now.
        return creator.discordConfigured ? 'Your streams are announced on Discord.' : 'Nothing is announced on Discord.'
      },
    },
  },
}

export const testsArea: Area = {
  id: 'tests',
  title: 'Tests',
  // The events are asked for when the panel is built, and save looks them up in the same source,
  // so a new event needs no change here.
  panels: () => [
    html`<section class="panel" data-area="tests">
<h2>Test events</h2>
<p>Let something happen as if a viewer had done it. It plays on your stream, where everybody who watches sees and hears it. To try an alert in private, open Alerts in QIV Tavrin.</p>
<form data-form="simulation">
<label>What happens<select name="event">${eventChoices().map(
      ({ value, name }) => html`<option value="${value}">${name}</option>`,
    )}</select></label>
<label>Viewer<input name="name" maxlength="100" required></label>
<button class="primary" id="runSimulation">Run test</button>
${status}
</form>
<p class="note">There is more to try when you <a href="/hand">play the audience</a>.</p>
</section>`,
  ],
  forms: {
    simulation: {
      values: () => ({ name: 'Ada' }),
      save(desk, asked) {
        // The posted value is looked up in the offered list and not used directly. One that isn't
        // in it leaves event undefined, and the test ends with a message before stir is reached.
        const event = eventChoices().find(({ value }) => value === asked.event)
        const name = askedWords(asked, 'name', 100, 'Enter a name.')
        if (!event) return 'Choose what happens.'
        // The order of the spread matters: count is 1 unless the example brings its own, and the
        // typed name replaces one in the example. An example with count 5 and the name "Bo", run
        // for "Ada", is sent with count 5 and "Ada".
        stir(desk, { count: 1, ...event.example, name })
        return `${event.name} by ${name}: sent.`
      },
    },
  },
}

/*
 * Defines the account sections that are open to every creator: features, name and logins,
 * browsers, and support. Each section gives its panels as markup and, beside them, the data and
 * handlers that fill them. The two are joined by name: a key under lists or lines is the id of an
 * element in the panel, a key under forms is a data-form, and a key under actions is a data-do.
 * Renaming one side alone leaves that part of the page empty or its button without a handler.
 */
import { requestSwitch } from '../../api/modules.ts'
import { askedChoice, askedWords } from '../../asked.ts'
import { MODULE_IDS, type ModuleId } from '../../contract.ts'
import { type Area, status } from '../area.ts'
import { html } from '../markup.ts'

/**
 * The Record type asks for a label for each ModuleId, so a new module does not compile until it is
 * named here.
 */
const FEATURES: Record<ModuleId, string> = {
  queue: 'Viewer queue',
  poll: 'Polls',
  giveaways: 'Giveaways',
  alerts: 'Alerts',
  rewards: 'Channel point rewards',
  chat: 'Chat on stream',
  subathon: 'Subathon',
  sponsors: 'Sponsors',
  countdown: 'Countdown',
  banner: 'Banner',
  goal: 'Goals',
  charity: 'Charity',
  supporters: 'Latest supporters',
  credit: 'Credit line',
  credits: 'Closing credits',
  tavrins: 'Viewer Tavrins',
  pointgames: 'Point games',
  crowdrace: 'Crowd Race',
}

export const settingsSection: Area = {
  id: 'settings',
  title: 'Settings',
  panels: () => [
    html`<section class="panel" data-area="settings">
<h2>Features</h2>
<p>What is off disappears from your stream and from QIV Tavrin.</p>
${status}
<ul class="plain" id="modules"></ul>
</section>`,
  ],
  actions: {
    'toggle-module'({ creator, feeds }, asked) {
      const id = askedChoice(asked, 'id', MODULE_IDS)
      // The switch goes to the opposite of what is stored now, not of what the page last showed.
      // The lookup relies on the creator having an entry for the asked id.
      const enabled = !creator.modules.find((module) => module.id === id)!.enabled
      requestSwitch(creator, feeds, id, enabled)
      return `${FEATURES[id]}: ${enabled ? 'on' : 'off'}.`
    },
  },
  // The id on each button comes back as the asked id of toggle-module.
  lists: ({ creator }) => ({
    modules: creator.modules.map(({ id, enabled }) => ({
      text: `${FEATURES[id]}: ${enabled ? 'on' : 'off'}`,
      button: { action: 'toggle-module', label: enabled ? 'Turn off' : 'Turn on', id },
    })),
  }),
}

export const identitySection: Area = {
  id: 'identity',
  title: 'Profile',
  panels: () => [
    html`<section class="panel" data-area="identity">
<h2>Your name</h2>
<form data-form="identity">
<label>Name<input name="name" maxlength="60" required></label>
<button class="primary">Save name</button>
${status}
</form></section>`,
    html`<section class="panel" data-area="identity">
<h2>Logins</h2>
<ul class="plain" id="logins"></ul>
<a class="button" href="/signin?link=1">Link another login</a>
</section>`,
  ],
  forms: {
    identity: {
      // The key name matches the input's name, which is how the page finds the field to fill.
      values: ({ creator: { name } }) => ({ name }),
      save({ creator }, asked) {
        creator.name = askedWords(asked, 'name', 60, 'Enter a name.')
        return 'Name saved.'
      },
    },
  },
  lists: ({ creator }) => ({ logins: creator.logins.map((text) => ({ text })) }),
}

export const securitySection: Area = {
  id: 'security',
  title: 'Security',
  panels: () => [
    html`<section class="panel" data-area="security">
<h2>Browsers</h2>
<p id="sessions"></p>
<button type="button" data-do="end-sessions">Sign out everywhere</button>
${status}
</section>`,
  ],
  actions: {
    'end-sessions'({ service, creator }) {
      // The session that makes this request belongs to the same creator, so it ends too. Sessions
      // of other creators are kept.
      service.saved.sessions = service.saved.sessions.filter(({ creatorId }) => creatorId !== creator.id)
      return 'Every browser has to sign in again, this one too.'
    },
  },
  // Counted afresh from the saved sessions, with separate wording for exactly one.
  lines: ({ service, creator }) => {
    const count = service.saved.sessions.filter(({ creatorId }) => creatorId === creator.id).length
    return { sessions: { text: count === 1 ? 'One browser is signed in.' : `${count} browsers are signed in.` } }
  },
}

export const supportSection: Area = {
  id: 'support',
  title: 'Support',
  panels: () => [
    html`<section class="panel" data-area="support">
<h2>Something doesn't work?</h2>
<p>See what your computer asked for and what it was answered: <a href="/hand">the last requests</a> stand below the audience.</p>
</section>`,
  ],
}

/*
 * Shows how each platform is connected and lets the creator connect, refresh or disconnect it. The
 * links on the creator are the shared state: the forms and actions change them, and connectionLine
 * turns each into text for its panel. Twitch, Kick and YouTube are connected through a sign-in
 * address, Rumble through a form, while TikTok is only shown. The area also makes pairing codes
 * for computers.
 */
import { askedChoice, askedWords } from '../../asked.ts'
import { PLATFORM_NAMES, PLATFORMS, type Platform } from '../../contract.ts'
import { newLink } from '../../creator.ts'
import type { Line } from '../../page-state.ts'
import { type Area, type Desk, status } from '../area.ts'
import { html, type Markup } from '../markup.ts'
import { desktopLink } from '../workspace.ts'

/**
 * These platforms share one kind of panel; Rumble and TikTok have panels of their own further
 * down.
 */
const SIGN_IN_PLATFORMS = ['twitch', 'kick', 'youtube'] as const

/**
 * The order of the cases counts: a missing link has to be ruled out first, and a revoked one is
 * reported before anything is said about being live.
 */
function connectionLine({ creator, feeds }: Desk, platform: Platform): Line {
  const name = PLATFORM_NAMES[platform]
  const link = creator.links[platform]
  if (!link) return { text: `${name} is not linked.` }
  if (link.revoked) return { text: `${name} access was revoked. Connect it again.`, tone: 'bad' }
  // TikTok has a time until which it counts as live, so it goes offline by itself when that
  // passes. The other platforms have a live flag in their stream.
  const live = platform === 'tiktok' ? feeds.tiktokLiveUntil > Date.now() : feeds.streams[platform].live
  return { text: `${link.displayName} is linked and ${live ? 'live' : 'offline'}.`, tone: 'good' }
}

/**
 * The question is put together here so that the sign-in panels and the Rumble panel ask it in the
 * same words.
 */
const leaves = (name: string) =>
  `Disconnect ${name}? Its chat and alerts stop, also in a stream that runs, until you connect it again.`

function signInPanel(platform: (typeof SIGN_IN_PLATFORMS)[number], creatorId: string): Markup {
  const name = PLATFORM_NAMES[platform]
  // The creator id is encoded so that characters such as "&" can't cut the query short.
  const start = `/auth/${platform}/start?guildId=&creatorId=${encodeURIComponent(creatorId)}`
  // The status id is made from the platform id, as in lines below; if the two differ, the line
  // finds no element. The refresh button's id uses the display name instead.
  return html`<section class="panel" data-area="platforms">
<h2>${name}</h2>
<p class="state" id="${platform}ConnectionStatus"></p>
<div class="row">
<button type="button" id="refresh${name}" data-do="refresh" data-platform="${platform}">Refresh ${name}</button>
<a class="button" href="${start}&amp;streamDetails=1">Connect ${name}</a>
<button type="button" data-do="unlink" data-platform="${platform}" data-ask="${leaves(name)}">Disconnect</button>
</div>
${status}
</section>`
}

export const platformsArea: Area = {
  id: 'platforms',
  title: 'Platforms',

  panels: ({ creator }) => [
    html`<section class="panel" data-area="platforms">
<h2>Devices</h2>
<p>To connect a computer, make a code and type it into QIV Tavrin there, on its Home page.</p>
<p class="code" id="pairingCode"></p>
<button type="button" class="primary" data-do="new-code">Create Pairing Code</button>
${status}
</section>`,
    ...SIGN_IN_PLATFORMS.map((platform) => signInPanel(platform, creator.id)),
    html`<section class="panel" data-area="platforms">
<h2>Rumble</h2>
<p class="state" id="rumbleConnectionStatus"></p>
<form data-form="rumble">
<label>API key<input id="rumbleKey" name="key" autocomplete="off" placeholder="Any text will do here"></label>
<div class="row"><button>Save key</button><button type="button" data-do="unlink" data-platform="rumble" data-ask="${leaves('Rumble')}">Disconnect</button></div>
${status}
</form>
</section>`,
    html`<section class="panel" data-area="platforms">
<h2>TikTok</h2>
<p class="state" id="tiktokConnectionStatus"></p>
<p class="muted">No link is needed: QIV Tavrin reads your LIVE on your computer. Set it up there, in Connection Center.</p>
<button type="button" id="refreshTikTok" data-do="refresh" data-platform="tiktok">Refresh TikTok</button>
${status}
</section>`,
    html`<section class="panel desktop-only" data-area="platforms">
<h2>Where to begin</h2>
<p id="dashboardHelp">Connect your platforms first. Then set up giveaways and rewards, and give Tavrin a name and a personality. Everything you save here reaches your computer within seconds.</p>
<div class="row"><a class="button" href="${desktopLink(creator, 'desktopRead=1')}">Read this aloud</a>
<a class="button" href="${desktopLink(creator, 'desktopStopRead=1')}">Stop reading</a>
<a class="button" href="${desktopLink(creator, 'desktopTask=help-subathon')}">Set up a subathon</a></div>
</section>`,
  ],

  forms: {
    rumble: {
      // The key only proves that something was entered, so none is kept.
      values: () => ({ key: '' }),
      save({ creator }, asked) {
        askedWords(asked, 'key', 500, 'Enter the key from your Rumble account.')
        // The link is replaced as a whole, with the earlier one handed to newLink, so saving a key
        // again also works for a platform that is already connected.
        creator.links.rumble = newLink('rumble', creator.name, creator.links.rumble)
        return 'Rumble is connected.'
      },
    },
  },

  actions: {
    'new-code'({ pairing, creator }) {
      // The code isn't part of the message. It reaches the page through the pairingCode line,
      // which is read after this action has run.
      pairing.newCode(creator)
      return 'The code works once, within ten minutes.'
    },
    // Nothing is fetched here: the message is the same line that the state shows, worked out from
    // the links and feeds at hand.
    refresh: (desk, asked) => connectionLine(desk, askedChoice(asked, 'platform', PLATFORMS)).text,
    // Deleting the entry makes connectionLine say "not linked". It also drops the granted rights,
    // so a later connection starts without an earlier link to take them from.
    unlink({ creator }, asked) {
      const platform = askedChoice(asked, 'platform', PLATFORMS)
      delete creator.links[platform]
      return `${PLATFORM_NAMES[platform]} is disconnected.`
    },
  },

  // The keys are element ids, such as "twitchConnectionStatus", built for every platform in the
  // list, so a new platform gets its line without a change here.
  lines: (desk) => ({
    pairingCode: { text: desk.pairing.codeOf(desk.creator) },
    ...Object.fromEntries(PLATFORMS.map((platform) => [`${platform}ConnectionStatus`, connectionLine(desk, platform)])),
  }),
}

/*
 * Builds one page of forms and buttons that stand for what others would do. A form names its kind
 * in data-hand and leaves the details to its fields, while a button with data-order carries a
 * complete order as JSON, told apart by its do member. Nothing is carried out here. Nearly all
 * panels are constants, put together once when the module loads; handPage adds what differs
 * between calls, which is the choice of creators and the server address, and sets the panels in
 * columns with the requests below.
 */
import { MODULE_IDS, PLATFORM_NAMES, PLATFORMS } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { FAULT_KINDS } from '../faults.ts'
import type { Reply } from '../reply.ts'
import { ARCADE_GAMES } from '../stream/arcade-round.ts'
import { eventChoices } from '../stream/stream-events.ts'
import { inColumns, status } from './area.ts'
import { pageOf } from './layout.ts'
import { html, type Markup } from './markup.ts'

/**
 * A value without an entry in names is shown as it is: "vip" reads "vip", while a platform gets
 * its proper name. The value that is sent stays the same either way.
 */
const options = (values: readonly string[], names: Record<string, string> = {}): Markup[] =>
  values.map((value) => html`<option value="${value}">${names[value] ?? value}</option>`)

/**
 * The result must go through html, which turns its quotes into entities. Otherwise the first quote
 * of {"do":"claim"} would end the data-order attribute; the browser turns the entities back when
 * the attribute is read.
 */
const order = (content: Record<string, unknown>) => JSON.stringify(content)

/**
 * data-again holds the name of the message field, as it does in voicePanel. The clearing button
 * has type="button", because a plain button inside a form would submit it and so send a message.
 */
const chatPanel = html`<section class="panel">
<h2>Write in chat</h2>
<form data-hand="chat" data-again="text">
<div class="fields">
<label>Platform<select name="platform">${options(PLATFORMS, PLATFORM_NAMES)}</select></label>
<label>Viewer<input name="name" maxlength="100" value="Ada" required></label>
<label>Role<select name="roles"><option value="">Viewer</option>${options(['subscriber', 'vip', 'moderator'])}</select></label>
</div>
<label>Message<input name="text" maxlength="500" required autocomplete="off" autofocus></label>
<div class="row"><button class="primary">Send</button><button type="button" data-order="${order({ do: 'remove', platform: 'twitch' })}">Clear Twitch chat</button></div>
${status}
</form>
<ul class="plain" id="lines" data-empty="What is written in chat shows up here, with the answers of QIV Tavrin."></ul>
</section>`

/**
 * The choices are asked for once, at load, so this list doesn't change while the program runs.
 * Each option carries its example as JSON in data-example. Besides the event itself just the name
 * must be filled in, as not every event has a gift, coins or a tier.
 */
const eventPanel = html`<section class="panel">
<h2>Let something happen</h2>
<form data-hand="event">
<label>What<select name="event">${eventChoices().map(
  ({ value, name, example }) =>
    html`<option value="${value}" data-example="${JSON.stringify(example)}">${name}</option>`,
)}</select></label>
<div class="fields">
<label>Who<input name="name" maxlength="100" value="Ada" required></label>
<label>How many<input type="number" name="count" min="1"></label>
<label>Gift<input name="gift" maxlength="100"></label>
<label>Coins each<input type="number" name="coins" min="0"></label>
<label>US cents<input type="number" name="cents" min="0"></label>
<label>Tier<input type="number" name="tier" min="1" max="3"></label>
<label>Order number<input name="order" maxlength="100" placeholder="the same one is the same order"></label>
</div>
<label>Their words<input name="text" maxlength="500"></label>
<button class="primary">Send event</button>
${status}
</form></section>`

/**
 * PLATFORM_NAMES supplies labels alone; the array before it decides which platforms are offered.
 */
const rewardPanel = html`<section class="panel">
<h2>Redeem channel points</h2>
<form data-hand="redeem">
<div class="fields">
<label>Platform<select name="platform">${options(['twitch', 'kick'], PLATFORM_NAMES)}</select></label>
<label>Reward<input name="reward" maxlength="80" value="Hydrate" required></label>
<label>Who<input name="name" maxlength="60" value="Ada" required></label>
</div>
<label>Their words<input name="text" maxlength="200"></label>
<button class="primary">Redeem</button>
${status}
</form></section>`

/**
 * The list is empty in the markup and is found by its id. The status stands in the section itself,
 * as there is no form here.
 */
const streamsPanel = html`<section class="panel">
<h2>Platforms</h2>
<ul class="plain" id="platforms"></ul>
${status}
</section>`

/**
 * A function, unlike its neighbours, because the server address isn't known until handPage is
 * called. The field is readonly so that the address can be selected and copied but not edited.
 */
const ingestPanel = (server: string) => html`<section class="panel">
<h2>Streams that arrive here</h2>
<p class="muted">A platform of your own for QIV Tavrin's Broadcast page: add an output for "Custom" with this server and one of the keys, and go live.</p>
<label>Server<input value="${server}" readonly></label>
<ul class="plain" id="arrived"></ul>
</section>`

/**
 * Change submits the two fields. The other buttons have orders of their own, all with do set to
 * live, and differ in one further member; for on and hideChat, true and false are the two
 * directions of one switch.
 */
const livePanel = html`<section class="panel">
<h2>TikTok LIVE</h2>
<form data-hand="live">
<div class="fields">
<label>Viewers<input type="number" name="viewers" min="0" value="25"></label>
<label>Who joins<input name="join" maxlength="100"></label>
</div>
<div class="row"><button class="primary">Change</button>
<button type="button" data-order="${order({ do: 'live', on: true })}">Go live</button>
<button type="button" data-order="${order({ do: 'live', on: false })}">End the LIVE</button></div>
<div class="row"><button type="button" data-order="${order({ do: 'live', reload: true })}">Reload its page</button>
<button type="button" data-order="${order({ do: 'live', signOut: true })}">Sign the creator out</button>
<button type="button" data-order="${order({ do: 'live', hideChat: true })}">Take its chat away</button>
<button type="button" data-order="${order({ do: 'live', hideChat: false })}">Bring it back</button></div>
${status}
</form></section>`

/**
 * Every button here carries its complete order, so there is no form. Pausing and going on are the
 * same order with different minutes: 2 pauses speech and 0 lets it go on.
 */
const giveawayPanel = html`<section class="panel">
<h2>Giveaway and speech</h2>
<div class="row"><button type="button" data-order="${order({ do: 'enter', count: 10 })}">Ten viewers enter</button>
<button type="button" data-order="${order({ do: 'claim' })}">The winner answers</button>
<button type="button" data-order="${order({ do: 'raffle' })}">A free entry wins</button></div>
<div class="row"><button type="button" data-order="${order({ do: 'team', skip: true })}">Moderator skips speech</button>
<button type="button" data-order="${order({ do: 'team', pauseMinutes: 2 })}">Pause it for 2 minutes</button>
<button type="button" data-order="${order({ do: 'team', pauseMinutes: 0 })}">Go on</button></div>
${status}
</section>`

const voicePanel = html`<section class="panel">
<h2>Say something to the assistant</h2>
<form data-hand="say" data-again="words">
<label>In the creator's voice<input name="words" maxlength="500" placeholder="clip that huge comeback" required autocomplete="off"></label>
<button class="primary">Say it</button>
${status}
</form></section>`

/**
 * One field holds several messages, parted by a bar, so the value given at the start has three,
 * two of them alike. The buttons for the queue and the games send the same crowd order with a
 * fixed count of 40 and ignore the fields. A game without a name in the second argument is listed
 * under its key.
 */
const crowdPanel = html`<section class="panel">
<h2>A crowd takes part</h2>
<form data-hand="crowd">
<div class="fields">
<label>What they write, with | between<input name="lines" maxlength="500" value="!vote 1 | !vote 2 | !vote 2" required></label>
<label>How many<input type="number" name="count" min="1" max="1000" value="100"></label>
</div>
<div class="row"><button class="primary">Write</button>
<button type="button" data-order="${order({ do: 'crowd', lines: '!join', count: 40 })}">Forty join the queue</button></div>
${status}
</form>
<form data-hand="arcade">
<div class="fields">
<label>Game<select name="game">${options(Object.keys(ARCADE_GAMES), { pointdrop: 'Pegfall', crowdrace: 'Crowd Race' })}</select></label>
<label>Seconds to join<input type="number" name="seconds" min="1" max="600" value="30"></label>
</div>
<div class="row"><button>Open a round</button>
<button type="button" data-order="${order({ do: 'crowd', lines: '!drop | !race', count: 40 })}">Forty want to play</button></div>
${status}
</form></section>`

/**
 * The rest is given in seconds: 3600 is 60 times 60, the hour on the button, and 0 ends it. A
 * browser leaves an unticked checkbox out of the form data, so a missing hidden means no.
 */
const fundraiserPanel = html`<section class="panel">
<h2>Donate to the fundraiser</h2>
<p class="muted">In place of Extra Life and Tiltify, whatever campaign QIV Tavrin asks about is here. One called "nobody" doesn't exist.</p>
<form data-hand="donate">
<div class="fields">
<label>Who<input name="name" maxlength="100" value="Ada" required></label>
<label>Amount<input type="number" name="amount" min="1" value="25"></label>
<label>How many donors<input type="number" name="count" min="1" max="2000" value="1"></label>
<label class="check"><input type="checkbox" name="hidden">Keeps it to themselves</label>
</div>
<div class="row"><button class="primary">Donate</button>
<button type="button" data-order="${order({ do: 'fundraiser', restSeconds: 3600 })}">Ask for an hour of rest</button>
<button type="button" data-order="${order({ do: 'fundraiser', restSeconds: 0 })}">Answer again</button></div>
${status}
</form></section>`

/**
 * The first two buttons share the order pair, and approve is what tells them apart.
 */
const accountPanel = html`<section class="panel">
<h2>Computers</h2>
<div class="row"><button type="button" data-order="${order({ do: 'pair' })}">Make a pairing code</button>
<button type="button" data-order="${order({ do: 'pair', approve: true })}">Approve the waiting computer</button>
<button type="button" data-order="${order({ do: 'revoke' })}">Disconnect all</button></div>
${status}
</section>`

/**
 * Taking all back is the message order without a title or text, which the form itself can't send
 * because both are required. The empty option is written by hand, since options would show an
 * empty value as an empty label.
 */
const messagePanel = html`<section class="panel">
<h2>Service message</h2>
<form data-hand="message">
<label>Title<input name="title" maxlength="80" required></label>
<label>Text<input name="body" maxlength="400" required></label>
<div class="fields">
<label>Kind<select name="tone">${options(['info', 'warning'])}</select></label>
<label>Leads to<select name="action"><option value="">nothing</option>${options(['connections', 'account'])}</select></label>
</div>
<div class="row"><button class="primary">Show message</button><button type="button" data-order="${order({ do: 'message' })}">Take all back</button></div>
${status}
</form></section>`

/**
 * The placeholder stands in single quotes because its JSON contains double ones, and this part of
 * the template is written out without escaping. With the values given at the start, the fault
 * applies once to paths that begin with "alerts".
 */
const faultPanel = html`<section class="panel">
<h2>Let an answer go wrong</h2>
<form data-hand="fault">
<div class="fields">
<label>Path begins with<input name="path" value="alerts" required></label>
<label>How<select name="kind">${options(FAULT_KINDS)}</select></label>
<label>Times<input type="number" name="times" min="0" value="1"></label>
<label>Seconds late<input type="number" name="seconds" min="0"></label>
<label>Status<input type="number" name="status" min="200" max="599"></label>
</div>
<label>Answer, as JSON<textarea name="body" data-json placeholder='{"error": "Come back later."}'></textarea></label>
<button class="primary">Ask for the fault</button>
${status}
</form></section>`

/**
 * The value is JSON, so a number such as 300 is written bare while text needs its double quotes.
 * The feature form starts with its box ticked, so sending it unchanged asks for the feature to be
 * on.
 */
const setPanel = html`<section class="panel">
<h2>Set any value</h2>
<form data-hand="set">
<label>Path<input name="path" placeholder="profile.chatMaxLength" required></label>
<label>Value, as JSON<textarea name="value" data-json></textarea></label>
<button class="primary">Set value</button>
${status}
</form>
<form data-hand="module">
<div class="fields">
<label>Feature<select name="id">${options(MODULE_IDS)}</select></label>
<label class="check"><input type="checkbox" name="enabled" checked>On</label>
</div>
<button>Switch feature</button>
${status}
</form></section>`

/**
 * The 1.0.0 for the oldest version is a placeholder and not a value: left alone, the field is sent
 * empty.
 */
const releasePanel = html`<section class="panel">
<h2>New release</h2>
<form data-hand="release">
<div class="fields">
<label>Version<input name="version" placeholder="1.1.0" required></label>
<label>Channel<select name="channel">${options(['stable', 'beta'])}</select></label>
<label>Oldest that may be used<input name="minimum" placeholder="1.0.0"></label>
</div>
<label>What is new<input name="notes"></label>
<button class="primary">Publish</button>
${status}
</form></section>`

/**
 * The checkbox and the path filter belong to no form, so they are never submitted with one. The
 * table body starts empty and is found by its id.
 */
const requestsPanel = html`<section class="panel">
<h2>Last requests</h2>
<div class="row"><label class="check"><input type="checkbox" id="hideRegular" checked>Hide what is asked again and again</label></div>
<div class="row"><label>Only paths with<input id="pathFilter" value="/api/" ></label>
<button type="button" data-order="${order({ do: 'reset' })}">Empty feeds, giveaway and faults</button></div>
${status}
<table><thead><tr><th>Time</th><th>Path</th><th>Request</th><th>Answer</th></tr></thead><tbody id="requests"></tbody></table>
</section>`

/**
 * Where a person plays everybody else: viewers, platforms, moderators and the weather between the machines. It begins
 * with the creator whose computer was connected last, who is most likely the one to write to.
 */
export function handPage(creators: readonly Creator[], connected: string | undefined, server: string): Reply {
  // If connected is undefined or matches no creator, no option is marked and the browser shows the
  // first. With no creators at all the select is empty.
  const choices = creators.map(
    ({ id, name }) => html`<option value="${id}"${id === connected ? html` selected` : ''}>${name}</option>`,
  )
  // No creator is passed on, so the page has neither a data-creator-id nor a name in its header;
  // the select above the panels tells whom the orders are for.
  return pageOf({
    title: 'Play the audience',
    script: 'hand',
    content: html`<div class="row"><h1>Play the audience</h1>
<label class="check">of <select id="creator">${choices}</select></label></div>
${inColumns([
  chatPanel,
  streamsPanel,
  livePanel,
  ingestPanel(server),
  eventPanel,
  rewardPanel,
  voicePanel,
  giveawayPanel,
  crowdPanel,
  fundraiserPanel,
  accountPanel,
  messagePanel,
  faultPanel,
  setPanel,
  releasePanel,
])}
${requestsPanel}`,
  })
}

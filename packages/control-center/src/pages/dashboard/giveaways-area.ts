/*
 * Lets a creator run giveaways, viewer points and redeemable rewards. The markup is fixed, and the
 * current values reach it through the forms, lines and lists of the area, matched by field name or
 * element id. Saving checks what was asked and then changes either the creator, who holds the
 * settings, points and rewards, or the round in the feeds, which holds the running giveaway and
 * its draws. The round may be absent until a giveaway is opened, so the readers here allow for
 * that.
 */
import { startGiveaway } from '../../api/giveaways.ts'
import { askedChoice, askedFlag, askedText, askedWhole, askedWords } from '../../asked.ts'
import { PLATFORM_NAMES, PLATFORMS } from '../../contract.ts'
import type { Line, Row } from '../../page-state.ts'
import { Refusal } from '../../refusal.ts'
import { entrantOf } from '../../stream/audience.ts'
import * as round from '../../stream/giveaway-round.ts'
import { spinBonusWheel, startDrop } from '../../stream/points.ts'
import { addReward } from '../../stream/redemptions.ts'
import { type Area, type Desk, status } from '../area.ts'
import { html, type Markup } from '../markup.ts'

/**
 * The refusal in the points form spells this number out, so change both together.
 */
const MOST_LABELS = 24
const MOST_VIEWERS = 200

const choices = (values: readonly number[], unit: string): Markup[] =>
  values.map((value) => html`<option value="${value}">${value} ${unit}</option>`)

/**
 * The field names have to match the keys that the giveaway form returns from values and reads in
 * save. The choices for claiming and spinning lie inside the ranges that save accepts, 15 to 60
 * and 6 to 20 seconds.
 */
const giveawayPanel = html`<section class="panel" data-area="giveaways">
<h2>Giveaway</h2>
<p class="state" id="giveawayState"></p>
<form data-form="giveaway">
<div class="fields">
<label>Prize<input id="giveawayPrizeName" name="prizeName" maxlength="160" required></label>
<label>Viewers enter with<input name="keyword" maxlength="31" required></label>
<label>Wins<input type="number" name="maximumWins" min="1" max="1000"></label>
<label>Time to claim<select name="claimSeconds">${choices([15, 30, 45, 60], 'seconds')}</select></label>
<label>Spin<select name="spinDurationSeconds">${choices([6, 10, 15, 20], 'seconds')}</select></label>
<label>Who takes part<select name="entryMode"><option value="chat">Everyone in chat</option><option value="manual">Names I add only</option></select></label>
</div>
<label class="check"><input type="checkbox" name="claimNeeded">The winner has to claim the prize in chat</label>
<label class="check"><input type="checkbox" name="autoReroll">Draw again by itself when nobody claims</label>
<label class="check"><input type="checkbox" name="showOpenWheel">Show the wheel on stream while entries are open</label>
<button class="primary">Save and open giveaway</button>
${status}
</form>
<form data-form="entrant"><label>Add a name<input name="name" maxlength="100" required></label>
<div class="row"><button>Add</button><button type="button" id="spinGiveaway">Spin the wheel</button>
<button type="button" data-do="resume-giveaway">Take entries again</button>
<button type="button" data-do="close-giveaway" data-ask="Close the giveaway? Everybody who entered is out of it.">Close giveaway</button></div>
${status}</form>
<ul class="plain" id="giveawayWinners"></ul>
</section>`

/**
 * There are two separate forms here: viewer-points sets the score of one viewer, and points saves
 * the drop and wheel settings. Starting a drop or spinning the wheel is an action of its own and
 * doesn't save the fields first.
 */
const pointsPanel = html`<section class="panel" data-area="giveaways">
<h2>Monthly standings &amp; community points</h2>
<ul class="plain" id="standings" data-empty="Nobody has points yet. Give the first ones here."></ul>
<form data-form="viewer-points">
<div class="fields">
<label>Viewer<input name="viewer" maxlength="100" required></label>
<label>Platform<select name="platform">${PLATFORMS.map((id) => html`<option value="${id}">${PLATFORM_NAMES[id]}</option>`)}</select></label>
<label>Points<input type="number" name="score" min="0" step="1" required></label>
</div>
<button>Set points</button>
${status}
</form>
<form data-form="points">
<h3>Points drop</h3>
<div class="fields">
<label>Viewers enter with<input name="dropCommand" maxlength="22" pattern="!\\S+"></label>
<label>Costs<input type="number" name="dropCost" min="0" max="1000000"></label>
<label>Open for seconds<input type="number" name="dropSeconds" min="10" max="300"></label>
</div>
<div id="bonusWheel"><h3>Bonus wheel</h3>
<label>One bonus a line<textarea name="wheelLabels"></textarea></label>
<div class="row"><button type="button" data-do="spin-bonus-wheel">Spin the bonus wheel</button></div></div>
<div class="row"><button class="primary" id="pointSave">Save points settings</button>
<button type="button" data-do="start-drop">Start a points drop</button></div>
${status}
</form></section>`

/**
 * The platforms offered must stay among those that the reward form accepts and rewardRows lists.
 */
const rewardsPanel = html`<section class="panel" data-area="giveaways">
<h2>Community rewards</h2>
<ul class="plain" id="rewards" data-empty="There are no rewards yet."></ul>
<form data-form="reward">
<div class="fields">
<label>New reward<input name="title" maxlength="80" required></label>
<label>Costs<input type="number" name="cost" min="1" max="1000000" required></label>
<label>Platform<select name="provider"><option value="twitch">Twitch</option><option value="kick">Kick</option></select></label>
</div>
<button class="primary" id="rewardSave">Save reward</button>
${status}
</form></section>`

/**
 * Sums up the round in one line. A missing giveaway and a closed one read the same.
 */
function stateLine({ creator, feeds }: Desk): Line {
  const { giveaway, drawSlices } = round.roundState(feeds.round, creator.giveaways.showOpenWheel)
  if (!giveaway || giveaway.status === 'closed') return { text: 'No giveaway is open.' }
  // Only exactly one takes the singular: 0 gives "0 entries", 1 gives "1 entry".
  const entries = drawSlices === 1 ? '1 entry' : `${drawSlices} entries`
  if (giveaway.status === 'paused')
    return { text: `${giveaway.prizeName}: entries are paused, ${entries}.`, tone: 'waiting' }
  // Every status other than closed and paused ends here, so a new status would be shown as open
  // until it gets a case of its own.
  return { text: `${giveaway.prizeName}: open for "${giveaway.keyword}", ${entries}.`, tone: 'good' }
}

/**
 * The keys must cover each result of outcomeOf, or a winner's row would end in "undefined".
 */
const OUTCOMES = { pending: 'may claim now', claimed: 'has won', expired: 'did not claim' }

function winners({ feeds }: Desk): Row[] {
  // A draw stays out of the list until its hiddenUntil has passed, so the name can't be read here
  // before that. Without a round the list is empty.
  const shown = feeds.round?.draws.filter(({ hiddenUntil }) => hiddenUntil <= Date.now()) ?? []
  // The outcome is worked out against the clock at each reading, not stored in the row.
  return shown.map((draw) => ({ text: `${draw.winner.name} ${OUTCOMES[round.outcomeOf(draw, Date.now())]}` }))
}

function rewardRows({ creator }: Desk): Row[] {
  // Twitch rewards come first, then those of Kick. The button carries the id alone, which is why
  // remove-reward looks through both platforms.
  return (['twitch', 'kick'] as const).flatMap((provider) =>
    creator.rewards[provider].map(({ id, title, cost }) => ({
      text: `${title}, ${cost} points on ${PLATFORM_NAMES[provider]}`,
      button: { action: 'remove-reward', label: 'Remove', id },
    })),
  )
}

export const giveawaysArea: Area = {
  id: 'giveaways',
  title: 'Giveaways',
  panels: () => [giveawayPanel, pointsPanel, rewardsPanel],

  forms: {
    giveaway: {
      // Prize and entry word come from the current round, while the other settings are kept with
      // the creator and outlast it. Before the first round the word is "!giveaway".
      values: ({ creator, feeds }) => ({
        prizeName: feeds.round?.giveaway.prizeName ?? '',
        keyword: feeds.round?.giveaway.keyword ?? '!giveaway',
        ...creator.giveaways,
      }),
      save({ creator, feeds }, asked) {
        const prizeName = askedWords(asked, 'prizeName', 160, 'Name the prize.')
        const keyword = askedWords(asked, 'keyword', 31, 'Choose an entry word.')
        // The two select fields are turned into numbers first and wrapped as "value" for the
        // whole-number check: "30" becomes 30 and passes 15 to 60. The object is complete before
        // it is assigned, so if one check throws, the old settings stay whole.
        creator.giveaways = {
          maximumWins: askedWhole(asked, 'maximumWins', 1, 1000, 'Choose from 1 to 1000 wins.'),
          claimSeconds: askedWhole({ value: Number(asked.claimSeconds) }, 'value', 15, 60),
          spinDurationSeconds: askedWhole({ value: Number(asked.spinDurationSeconds) }, 'value', 6, 20),
          entryMode: askedChoice(asked, 'entryMode', ['chat', 'manual']),
          claimNeeded: askedFlag(asked, 'claimNeeded'),
          autoReroll: askedFlag(asked, 'autoReroll'),
          showOpenWheel: askedFlag(asked, 'showOpenWheel'),
        }
        // This has to come after the assignment, so that the creator handed over already carries
        // the new settings.
        startGiveaway(creator, feeds, { prizeName, keyword })
        return 'The giveaway is open.'
      },
    },
    entrant: {
      values: () => ({ name: '' }),
      save({ feeds }, asked) {
        const name = askedWords(asked, 'name', 100, 'Enter a name.')
        // A name can only join an existing round. Refusing here also keeps round.enter from being
        // called without one.
        if (!feeds.round) throw new Refusal(409, 'Open a giveaway first.')
        // A name typed by hand comes without a platform and is entered as a Twitch viewer. The
        // result of enter decides the message, so a name that isn't taken is reported and not
        // thrown.
        return round.enter(feeds.round, entrantOf('twitch', name))
          ? `${name} takes part.`
          : `${name} can't enter just now.`
      },
    },
    'viewer-points': {
      values: () => ({ viewer: '', score: 100 }),
      save({ creator: { points } }, asked) {
        const row = {
          viewer: askedWords(asked, 'viewer', 100, 'Enter a name.'),
          platform: askedChoice(asked, 'platform', PLATFORMS),
          score: askedWhole(asked, 'score', 0, 1_000_000_000, 'Enter a whole number of points.'),
        }
        // A viewer is known by name and platform together, so "Ada" on Twitch and "Ada" on Kick
        // have separate scores. Taking out the old row first keeps one row for each pair, and the
        // score is replaced, not added to.
        const others = points.standings.filter(
          (known) => known.viewer !== row.viewer || known.platform !== row.platform,
        )
        // The new row goes to the end and the cut is made at the front: with 200 others there are
        // 201 rows, and the one set longest ago through this form's order drops out, whatever its
        // score.
        points.standings = [...others, row].slice(-MOST_VIEWERS)
        return `${row.viewer} has ${row.score} points.`
      },
    },
    points: {
      // The labels are joined with line breaks for the text field, and save splits them the same
      // way.
      values: ({ creator: { points } }) => ({
        dropCommand: points.dropCommand,
        dropCost: points.dropCost,
        dropSeconds: points.dropSeconds,
        wheelLabels: points.wheelLabels.join('\n'),
      }),
      save({ creator }, asked) {
        // Blank lines vanish, because an empty string falls back to an empty list that flatMap
        // flattens away: "A", "" and " B " leave "A" and "B". The count below is therefore of real
        // labels.
        const labels = askedText(asked, 'wheelLabels', 2000)
          .split('\n')
          .flatMap((line) => line.trim() || [])
        if (labels.length < 2 || labels.length > MOST_LABELS) throw new Refusal(400, 'Write from 2 to 24 bonuses.')
        const dropCommand = askedText(asked, 'dropCommand', 22)
        // An exclamation mark and 2 to 21 characters without spaces, 22 in all, like the limit of
        // the field: "!go" passes, "!a" and "!two words" don't.
        if (!/^!\S{2,21}$/.test(dropCommand))
          throw new Refusal(400, 'Begin the command with "!" and add at least two letters.')
        // The spread carries over the standings, which this form doesn't contain; without it,
        // saving the settings would wipe all scores.
        creator.points = {
          ...creator.points,
          dropCommand,
          dropCost: askedWhole(asked, 'dropCost', 0, 1_000_000, 'Choose a whole number of points.'),
          dropSeconds: askedWhole(asked, 'dropSeconds', 10, 300, 'Choose from 10 to 300 seconds.'),
          wheelLabels: labels,
        }
        return 'Points settings saved.'
      },
    },
    reward: {
      values: () => ({ title: '', cost: 100 }),
      save({ creator }, asked) {
        const cost = askedWhole(asked, 'cost', 1, 1_000_000, 'Choose what the reward costs.')
        const title = askedWords(asked, 'title', 80, 'Name the reward.')
        // The platform is checked while the arguments are worked out, so nothing is added when
        // title, cost or platform is turned down.
        addReward(creator, askedChoice(asked, 'provider', ['twitch', 'kick']), title, cost)
        return `Viewers can now redeem "${title}".`
      },
    },
  },

  actions: {
    'draw-giveaway': ({ service, creator, feeds }) => {
      // The claimNeeded setting is read at the moment of the draw, so a change made before it
      // counts for this draw.
      const draw = round.drawWinner(feeds.round, service.numbers.next(), creator.giveaways.claimNeeded)
      // The message stays empty because the result is meant for the script. The prize name is
      // lifted out of the nested giveaway to the top level of the answer.
      return { message: '', answer: { ...draw, prizeName: draw.giveaway.prizeName } }
    },
    'reveal-giveaway': ({ feeds }, asked) => {
      // Giveaway id and draw id go together to name the draw that is held back. Draw id and
      // seconds may arrive as text, so both are turned into numbers.
      round.holdBack(
        feeds.round,
        askedText(asked, 'giveawayId', 100),
        Number(asked.drawId),
        Number(asked.revealSeconds),
      )
      return ''
    },
    'resume-giveaway': ({ feeds }) => {
      round.resume(feeds.round)
      return ''
    },
    'close-giveaway': ({ feeds }) => {
      // Only the status changes. The round stays in the feeds, so its winners remain listed and
      // its prize name still fills the form. Without a round the answer is the same.
      if (feeds.round) feeds.round.giveaway.status = 'closed'
      return 'No giveaway is open.'
    },
    'start-drop': (desk) => {
      // The command is taken from the drop that was started, so the message names what that drop
      // listens to.
      const { command } = startDrop(desk)
      return `Viewers can enter with ${command} now.`
    },
    'spin-bonus-wheel': (desk) => `The wheel stops at "${spinBonusWheel(desk)}".`,
    'remove-reward': ({ creator }, asked) => {
      for (const provider of ['twitch', 'kick'] as const) {
        // The request is matched by id alone, so both platforms are filtered. An id found in
        // neither leaves the lists as they were.
        creator.rewards[provider] = creator.rewards[provider].filter(({ id }) => id !== asked.id)
      }
      return 'The reward is gone.'
    },
  },

  lines: (desk) => ({ giveawayState: stateLine(desk) }),
  // The standings are sorted in a copy, because their saved order decides which row the limit of
  // 200 drops. The page gets the ten highest scores.
  lists: (desk) => ({
    giveawayWinners: winners(desk),
    rewards: rewardRows(desk),
    standings: desk.creator.points.standings
      .toSorted((one, other) => other.score - one.score)
      .slice(0, 10)
      .map(({ viewer, platform, score }) => ({ text: `${viewer} on ${PLATFORM_NAMES[platform]}: ${score} points` })),
  }),
}

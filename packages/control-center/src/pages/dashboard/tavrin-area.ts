/*
 * Joins panels of settings to the handlers that read and change a creator. Each form's data-form
 * value is a key of forms, where values gives the stored settings under the names of the fields,
 * and save stores what was asked and returns a sentence about it. The data-do values are keys of
 * actions in the same way. The reader buttons and the dialect list are empty in the markup,
 * because lines and lists work out their content from the desk under the same ids. A renamed
 * field, action or id must therefore change in both places.
 */
import { chatLengthOf, cooldownOf, retentionOf } from '../../api/profile.ts'
import { askedChoice, askedFlag, askedText, askedWords } from '../../asked.ts'
import { isReadOnTheWeb, readOnTheWeb } from '../../chat-feed.ts'
import { PLATFORM_NAMES } from '../../contract.ts'
import { newProfile } from '../../creator.ts'
import type { Line } from '../../page-state.ts'
import { type Area, type Desk, status } from '../area.ts'
import { html } from '../markup.ts'

/**
 * When a new rule would exceed this, the oldest one gives way, because the list is cut from its
 * front.
 */
const MOST_RULES = 100
/**
 * Here the first lines of the text area are kept and later ones are dropped, unlike the dialect
 * rules.
 */
const MOST_MEMORIES = 100
/**
 * Serves twice: as the type that readerLine accepts and as the choices that toggle-reader allows.
 * A platform added here also needs a button in chatPanel and an entry in lines.
 */
const READ_HERE = ['twitch', 'kick'] as const

/** The lines of a text area, without empty ones. */
function linesOf(text: string, most: number): string[] {
  // An empty line becomes an empty array, which flatMap flattens away, so " a \n\nb" gives ["a",
  // "b"]. The cut comes last, so empty lines don't count towards the limit. Trimming also removes
  // the carriage return of a Windows line end.
  return text
    .split('\n')
    .flatMap((line) => line.trim() || [])
    .slice(0, most)
}

const chatPanel = html`<section class="panel" data-area="tavrin">
<h2>Live chat reader</h2>
<div class="row">
<button type="button" id="chatReaderToggle" data-do="toggle-chat-reader"></button>
<button type="button" id="twitchReaderToggle" data-do="toggle-reader" data-platform="twitch"></button>
<button type="button" id="kickReaderToggle" data-do="toggle-reader" data-platform="kick"></button>
<button type="button" id="tiktokReaderToggle" disabled>TikTok can’t be read yet</button>
</div>
<p class="note">A chat that this page reads is free for your computer again as soon as you stop it here.</p>
<form data-form="chat">
<label>Longest message that is read, in characters<input type="number" id="chatMaxLength" name="chatMaxLength" min="20" max="500"></label>
<label>Seconds between messages<input type="number" name="chatCooldownSeconds" min="1" max="60"></label>
<label class="check"><input type="checkbox" name="readAllChat">Read all safe messages, not only questions and mentions</label>
<button class="primary">Save chat settings</button>
${status}
</form></section>`

/**
 * The maxlength values of 60, 2000 and 100 are repeated as limits in the saves of both forms, so
 * change them together.
 */
const personalityPanel = html`<section class="panel" data-area="tavrin">
<h2>Name and personality</h2>
<form data-form="personality">
<label>Name<input name="tavrinName" maxlength="60" required></label>
<label>Personality<textarea name="personality" maxlength="2000" placeholder="Cheerful, brief, loves puns"></textarea></label>
<label>Wake phrase<input name="wakePhrase" maxlength="100"></label>
<button class="primary" id="saveTavrin">Save personality</button>
${status}
</form>
<form data-form="dialect">
<h3>Words that are often misheard</h3>
<ul class="plain" id="dialectRules"></ul>
<div class="fields">
<label>Heard<input name="heardPhrase" maxlength="100" required></label>
<label>Meant<input name="intendedPhrase" maxlength="100" required></label>
</div>
<button id="saveDialect">Add words</button>
${status}
</form></section>`

/**
 * Option values reach a form as text, which is why the save turns the chosen days into a number.
 */
const memoryPanel = html`<section class="panel" data-area="tavrin">
<h2>Learning and memory</h2>
<form data-form="memory">
<label>Things to remember, one a line<textarea name="memories" maxlength="10000"></textarea></label>
<label class="check"><input type="checkbox" name="rememberChat">Remember what viewers say</label>
<label>Forget it after<select name="chatRetentionDays">${[1, 7, 30, 90].map(
  (days) => html`<option value="${days}">${days === 1 ? '1 day' : `${days} days`}</option>`,
)}</select></label>
<button class="primary" id="saveMemory">Save memory</button>
${status}
</form></section>`

/**
 * The three option values must stay equal to the choices that the save gives askedChoice. Both
 * text areas have no maxlength: their limits, 10,000 characters and 500 lines, are set in the
 * save.
 */
const moderationPanel = html`<section class="panel" data-area="tavrin">
<h2>Chat moderation</h2>
<form data-form="moderation">
<label>What happens to bad messages<select name="mode"><option value="off">Nothing</option><option value="recommend">Tavrin recommends an action</option><option value="automatic">Tavrin acts by itself</option></select></label>
<label class="check"><input type="checkbox" name="blockLinks">Links and advertisements</label>
<label class="check"><input type="checkbox" name="filterRepeatedCharacters">Repeated characters</label>
<label class="check"><input type="checkbox" name="filterExcessiveCaps">Mostly capitals</label>
<label class="check"><input type="checkbox" name="filterBlockedWords">Blocked words</label>
<label>Blocked words, one a line<textarea name="customBlockedWords"></textarea></label>
<label>Trusted viewers, one a line<textarea name="trustedUsers"></textarea></label>
<button class="primary">Save moderation</button>
${status}
</form></section>`

/**
 * Each command gives two fields, such as sponsorsName and sponsors. The values and the save of
 * this form build on exactly these names.
 */
const repliesPanel = html`<section class="panel" data-area="tavrin">
<h2>Chat commands</h2>
<form data-form="replies">
${['sponsors', 'charity'].map(
  (
    command,
  ) => html`<div class="fields"><label>Name of !${command}<input name="${command}Name" maxlength="20" required></label>
<label>Answer<input name="${command}" maxlength="500"></label></div>`,
)}
<button class="primary">Save commands</button>
${status}
</form></section>`

const recoveryPanel = html`<section class="panel" data-area="tavrin">
<h2>Profile recovery</h2>
<p>Give Tavrin the voice, chat and moderation settings of a new profile. Your computers stay connected.</p>
<button type="button" data-do="reset-profile" data-ask="Start with a new profile? Your blocked words, trusted viewers and voices are lost, and chat is no longer read, also in a stream that runs.">Start with a new profile</button>
${status}
</section>`

/**
 * The label names what a click will do, not what is the case now: a platform that is being read
 * here gets "Stop reading".
 */
function readerLine({ feeds }: Desk, platform: (typeof READ_HERE)[number]): Line {
  const on = isReadOnTheWeb(feeds.chat[platform])
  return { text: `${on ? 'Stop reading' : 'Read'} ${PLATFORM_NAMES[platform]} on this page` }
}

export const tavrinArea: Area = {
  id: 'tavrin',
  title: 'Tavrin',
  panels: () => [personalityPanel, moderationPanel, chatPanel, memoryPanel, repliesPanel, recoveryPanel],

  forms: {
    chat: {
      values: ({ creator: { profile } }) => ({
        chatMaxLength: profile.chatMaxLength,
        chatCooldownSeconds: profile.chatCooldownSeconds,
        readAllChat: profile.readAllChat,
      }),
      save({ creator }, asked) {
        // Later spreads win, and all three parts are worked out before the profile is replaced, so
        // an error thrown by one of them leaves the old settings whole.
        const changes = { ...chatLengthOf(asked), ...cooldownOf(asked), readAllChat: askedFlag(asked, 'readAllChat') }
        creator.profile = { ...creator.profile, ...changes }
        return 'Chat settings saved.'
      },
    },
    personality: {
      values: ({ creator: { tavrinName, profile } }) => ({
        tavrinName,
        personality: profile.personality,
        wakePhrase: profile.wakePhrase ?? '',
      }),
      save({ creator }, asked) {
        creator.tavrinName = askedWords(asked, 'tavrinName', 60, 'Give your assistant a name.')
        // A phrase of nothing but spaces is stored as an empty string, which is also what the form
        // shows when there is no phrase.
        const wakePhrase = askedText(asked, 'wakePhrase', 100).trim()
        creator.profile = { ...creator.profile, personality: askedText(asked, 'personality', 2000), wakePhrase }
        return `${creator.tavrinName} is saved.`
      },
    },
    dialect: {
      // The form adds a rule, so it starts empty. Existing rules appear in the list below lines
      // instead.
      values: () => ({ heardPhrase: '', intendedPhrase: '' }),
      // The profile taken out here is the creator's own object, so setting one of its properties
      // is enough. A save that replaces the whole profile needs the creator itself, since a new
      // value for this variable wouldn't reach it.
      save({ creator: { profile } }, asked) {
        const heardPhrase = askedWords(asked, 'heardPhrase', 100, 'Enter what is heard.')
        const rule = { heardPhrase, intendedPhrase: askedWords(asked, 'intendedPhrase', 100, 'Enter what is meant.') }
        // A phrase that is already known loses its old rule, so heardPhrase stays unique and can
        // serve as the id for removal. The comparison is exact, capitals included.
        const others = (profile.dialectRules ?? []).filter((known) => known.heardPhrase !== heardPhrase)
        // The new rule goes last. With 100 rules and a new phrase there are 101, and the negative
        // slice drops the first; replacing a known phrase leaves 100 and drops none.
        profile.dialectRules = [...others, { ...rule, enabled: true }].slice(-MOST_RULES)
        return 'Tavrin will know what you mean.'
      },
    },
    memory: {
      values: ({ creator: { memories, profile } }) => ({
        memories: memories.join('\n'),
        rememberChat: profile.rememberChat,
        chatRetentionDays: profile.chatRetentionDays,
      }),
      save({ creator }, asked) {
        // The converted number stands after the spread so that it overrides the text, "30"
        // becoming 30. This runs before the memories are stored, so an error here changes nothing.
        const retention = retentionOf({ ...asked, chatRetentionDays: Number(asked.chatRetentionDays) })
        creator.memories = linesOf(askedText(asked, 'memories', 10_000), MOST_MEMORIES)
        creator.profile = { ...creator.profile, ...retention }
        return 'Memory saved.'
      },
    },
    moderation: {
      values: ({ creator: { profile } }) => {
        // The blockedWords are left out of what the form gets. They aren't lost on saving, because
        // the save begins with a copy of the stored moderation settings.
        const { trustedUsers, customBlockedWords, blockedWords: _given, ...rest } = profile.moderation
        return { ...rest, trustedUsers: trustedUsers.join('\n'), customBlockedWords: customBlockedWords.join('\n') }
      },
      save({ creator: { profile } }, asked) {
        const trusted = linesOf(askedText(asked, 'trustedUsers', 10_000), 500)
        // The spread must come first: it carries over what the form has no field for, such as
        // blockedWords, and the asked values then override the rest.
        profile.moderation = {
          ...profile.moderation,
          mode: askedChoice(asked, 'mode', ['off', 'recommend', 'automatic']),
          blockLinks: askedFlag(asked, 'blockLinks'),
          filterRepeatedCharacters: askedFlag(asked, 'filterRepeatedCharacters'),
          filterExcessiveCaps: askedFlag(asked, 'filterExcessiveCaps'),
          filterBlockedWords: askedFlag(asked, 'filterBlockedWords'),
          customBlockedWords: linesOf(askedText(asked, 'customBlockedWords', 10_000), 500),
          trustedUsers: trusted.map((name) => name.toLowerCase().replace(/^@/, '')),
        }
        return 'Moderation saved.'
      },
    },
    replies: {
      values: ({ creator: { replies } }) => ({
        sponsorsName: replies.sponsors.name,
        sponsors: replies.sponsors.response,
        charityName: replies.charity.name,
        charity: replies.charity.response,
      }),
      save({ creator }, asked) {
        for (const command of ['sponsors', 'charity'] as const) {
          const response = askedText(asked, command, 500)
          // One leading exclamation mark is dropped, so "!charity" and "charity" are stored alike.
          const name = askedWords(asked, `${command}Name`, 20, 'Give each command a name.').replace(/^!/, '')
          const kept = creator.replies[command]
          // The mark filled survives a new name but not a new answer: it stays true just when it
          // was true and the response is exactly the same text.
          creator.replies[command] = { name, response, filled: kept.filled && kept.response === response }
        }
        return 'Commands saved.'
      },
    },
  },

  actions: {
    'toggle-chat-reader'({ creator: { profile } }) {
      profile.chatReaderEnabled = !profile.chatReaderEnabled
      return profile.chatReaderEnabled ? 'Chat is read aloud.' : 'Chat is not read aloud.'
    },
    'toggle-reader'({ feeds }, asked) {
      const platform = askedChoice(asked, 'platform', READ_HERE)
      // The wanted state is worked out once, before the feed is switched, so the switch and the
      // sentence returned below agree.
      const on = !isReadOnTheWeb(feeds.chat[platform])
      readOnTheWeb(feeds.chat[platform], on)
      const name = PLATFORM_NAMES[platform]
      return on ? `${name} is read here. Your computer stands by.` : `Your computer takes ${name} over by itself.`
    },
    'remove-dialect'({ creator: { profile } }, asked) {
      // The id is the heardPhrase that lists put on the button. An id that matches no rule leaves
      // the rules as they were.
      profile.dialectRules = (profile.dialectRules ?? []).filter(({ heardPhrase }) => heardPhrase !== asked.id)
      return 'The words are gone.'
    },
    'reset-profile'({ creator }) {
      // This replaces the profile, dialect rules included. The assistant's name, the memories and
      // the command replies lie on the creator beside it and stay.
      creator.profile = newProfile()
      return 'Tavrin starts with a new profile.'
    },
  },

  lines: (desk) => ({
    chatReaderToggle: { text: desk.creator.profile.chatReaderEnabled ? 'Stop reading chat aloud' : 'Read chat aloud' },
    twitchReaderToggle: readerLine(desk, 'twitch'),
    kickReaderToggle: readerLine(desk, 'kick'),
  }),
  lists: ({ creator: { profile } }) => ({
    dialectRules: (profile.dialectRules ?? []).map(({ heardPhrase, intendedPhrase }) => ({
      text: `"${heardPhrase}" means "${intendedPhrase}"`,
      button: { action: 'remove-dialect', label: 'Remove', id: heardPhrase },
    })),
  }),
}

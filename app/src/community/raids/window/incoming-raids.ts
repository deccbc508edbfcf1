/*
 * Builds two cards, one for the settings that apply when a channel is raided and one for
 * announcing a missed Kick raid by hand, and keeps them in step with the current creator. Loading,
 * saving and announcing all go through the one bridge call raidSettings, told apart by operation.
 * The last answer is kept with its owner, and draw drops it as soon as the creator differs. Since
 * requests can outlast a creator, each remembers whom it was made for before its result is used.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  allowUnless,
  createButton,
  createCard,
  createNumberField,
  createSettingsForm,
  createStatusLine,
  createTextField,
  createToggleField,
  element,
} from '../../../base/page-tools/window/index.ts'
import type { RaidSettingsAnswer, raidsBridge } from '../bridge.ts'

type Bridge = Pick<BridgeOf<typeof raidsBridge>, 'raidSettings'>

const MOST_VIEWERS = 1_000_000
const LONGEST_TEMPLATE = 300

const texts = {
  unpaired: 'Connect this computer to a creator to change what happens when you are raided.',
  loading: 'Loading raid settings…',
  notLoaded: 'Raid settings could not load. Reload to try again.',
  ready: 'Raid settings ready.',
  older: 'Save once to use the coordinated alert and chat follow-up. Older behaviour is preserved until you save.',
  noDetection: 'Update the connected service to check automatic Kick raid detection.',
  noKick: 'Connect Kick to detect or announce a received Kick raid.',
  notAnnounced: 'Could not confirm received raid.',
}

interface Settings {
  incomingRaidShoutoutsEnabled: boolean
  incomingRaidMinimumViewers: number
  incomingRaidTemplate: string
}

function settingsOf(answer: RaidSettingsAnswer): Settings {
  // Picks out the three editable values, so that the connection details in the same answer do not
  // reach the form or get sent back on saving.
  const { incomingRaidShoutoutsEnabled, incomingRaidMinimumViewers, incomingRaidTemplate } = answer
  return { incomingRaidShoutoutsEnabled, incomingRaidMinimumViewers, incomingRaidTemplate }
}

/** How things stand beside the settings themselves. */
function standingOf({ incomingRaidAfterAlert, kickConnected, kickRaidStatus }: RaidSettingsAnswer): string {
  // Without a Kick connection the status detail is ignored; with one but no detail, the sentence
  // asks for an update of the service.
  const kick = kickConnected ? (kickRaidStatus?.detail ?? texts.noDetection) : texts.noKick
  return `${incomingRaidAfterAlert ? texts.ready : texts.older} ${kick}`
}

export interface IncomingRaidsOptions {
  bridge: Bridge
  creator(): string
  connected(): boolean
  /** Why viewers see no alerts now; empty while they do. */
  unseen(): string
}

/** What happens when another channel raids this one. */
export class IncomingRaids {
  readonly root: HTMLElement
  readonly #options: IncomingRaidsOptions
  #answer: RaidSettingsAnswer | undefined
  /** Whose answer that is. */
  #owner = ''
  /**
   * Lets one load run at a time; load itself catches up if the creator changes meanwhile.
   */
  #loading = false
  readonly #fields = {
    incomingRaidShoutoutsEnabled: createToggleField('Shout out raiders in chat'),
    incomingRaidMinimumViewers: createNumberField('From this many viewers', { least: 0, most: MOST_VIEWERS }),
    incomingRaidTemplate: createTextField('Message', {
      maxLength: LONGEST_TEMPLATE,
      help: '{raider} and {viewers} are filled in.',
    }),
  }
  readonly #form = createSettingsForm<Settings>({
    fields: this.#fields,
    button: { label: 'Save raid settings', kind: 'primary' },
    texts: {
      unpaired: texts.unpaired,
      loading: texts.loading,
      saving: 'Saving raid settings…',
      saved: 'Raid shoutout settings saved.',
      notSaved: 'Could not save raid settings.',
      // Read through a function, so the sentence follows the latest answer instead of the one at
      // construction.
      standing: () => (this.#answer ? standingOf(this.#answer) : ''),
    },
    save: async (settings, creator) => {
      // The answer replaces the kept one only while the same creator owns the page; otherwise one
      // creator's settings would appear under another's name.
      const answer = await this.#options.bridge.raidSettings(creator, { operation: 'save', ...settings })
      if (creator === this.#owner) this.#answer = answer
      return settingsOf(answer)
    },
  })
  readonly #handle = createTextField('Kick channel that raided you', { maxLength: 50, autocomplete: 'off' })
  readonly #viewers = createNumberField('Viewers they brought', { least: 0, most: MOST_VIEWERS })
  readonly #announce = createButton('Announce raid', 'secondary', () => void this.#announceRaid())
  readonly #announced = createStatusLine()
  #announcing = false

  constructor(options: IncomingRaidsOptions) {
    this.#options = options
    this.#viewers.write(0)
    this.root = element(
      'div',
      { class: 'cardRow' },
      createCard(
        { title: 'When you are raided', findBy: 'raid shoutout, incoming raid, welcome raiders' },
        ...Object.values(this.#fields).map(({ root }) => root),
        this.#form.foot,
      ),
      createCard(
        {
          title: 'A raid on Kick',
          help: 'If your stream missed one, announce it here: it gets its alert and its shout-out.',
          findBy: 'announce raid, received Kick raid',
        },
        this.#handle.root,
        this.#viewers.root,
        element('div', { class: 'actions' }, this.#announce),
        this.#announced.root,
      ),
    )
    // Fills the form and sets the announce button before anything has been loaded.
    this.draw()
  }

  async load(): Promise<void> {
    const { bridge, creator } = this.#options
    // Remembered before the wait, because creator() may name somebody else once the answer
    // arrives.
    const asked = creator()
    // Drawn before the early return, so that a change of creator clears the old answer even while
    // another load is running.
    this.draw()
    if (this.#loading || !asked) return
    this.#loading = true
    this.#form.say('')
    try {
      const answer = await bridge.raidSettings(asked, { operation: 'load' })
      // An answer for a creator who has left is dropped, and so is the error below.
      if (asked === creator()) this.#answer = answer
    } catch (error) {
      if (asked === creator()) this.#form.say(friendlyBridgeError(error, texts.notLoaded), 'bad')
    } finally {
      // Must be reset before the repeated load at the end, which would otherwise return at once.
      this.#loading = false
    }
    this.draw()
    // Nobody else asks for the creator who came meanwhile.
    if (asked !== creator()) await this.load()
  }

  draw(): void {
    const { creator, connected } = this.#options
    // Everything tied to the previous creator goes together: the answer, the announcement's
    // outcome, and the typed channel and viewers. With the same creator, what was typed stays.
    if (creator() !== this.#owner) {
      this.#owner = creator()
      this.#answer = undefined
      this.#announced.say('')
      this.#handle.write('')
      this.#viewers.write(0)
    }
    // Undefined until an answer is there, which is how the form learns that there are no settings
    // yet.
    const settings = this.#answer && settingsOf(this.#answer)
    this.#form.update({ creator: this.#owner, connected: connected(), settings })
    // Before the settings have loaded, kickConnected is not known to be true, so announcing is
    // withheld then too.
    const ready = connected() && this.#answer?.kickConnected === true
    allowUnless(this.#announce, ready ? '' : texts.noKick, this.#announcing)
  }

  async #announceRaid(): Promise<void> {
    // A faulty number ends the attempt before the button is marked as working, so nothing has to
    // be undone.
    const fault = this.#viewers.fault?.()
    if (fault) return this.#announced.say(fault, 'bad')
    const asked = this.#owner
    this.#announcing = true
    this.draw()
    this.#announced.say('Announcing received raid…')
    // Speaks only while the creator who pressed is still the owner; a late outcome would otherwise
    // appear under the next one.
    const say = (sentence: string, state: 'good' | 'waiting' | 'bad') =>
      asked === this.#owner && this.#announced.say(sentence, state)
    try {
      const { message } = await this.#options.bridge.raidSettings(asked, {
        operation: 'confirm-kick',
        requestId: crypto.randomUUID(),
        handle: this.#handle.read().trim().replace(/^@/, ''),
        viewers: String(this.#viewers.read()),
      })
      // Asked after the request, so it tells whether viewers can see alerts now. A reason turns
      // the success into "waiting" and is added to the message.
      const unseen = this.#options.unseen()
      say([message || 'Received raid submitted.', unseen].filter(Boolean).join(' '), unseen ? 'waiting' : 'good')
    } catch (error) {
      const reason = friendlyBridgeError(error, texts.notAnnounced)
      // A request may fail after it has arrived, hence the advice to look at the broadcast before
      // pressing again.
      say(`${reason} Check your broadcast before submitting again.`, 'bad')
    }
    // Reached after success and failure alike, since the catch does not throw again; the draw then
    // frees the button.
    this.#announcing = false
    this.draw()
  }
}

/*
 * Lets a creator write reward setups in a form, lists the saved ones, and passes them to and from
 * a backup file. Two requests feed it: the platform's catalog fills the reward choice and the
 * names, and the saved setups fill the list. Each has its own counter, and an answer counts only
 * while its number is still the latest. Opening a setup, saving or changing the creator updates
 * the fields held here, and `#render` then draws form, labels and list from them.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { platformChoices, platformNames } from '../../../base/core/platforms.ts'
import {
  createButton,
  createCard,
  createEmptyState,
  createField,
  createSegmentsField,
  createSettingsForm,
  createToggleField,
  element,
  enter,
  optionsOf,
  replaceKeyedChildren,
  type SettingsField,
  type SettingsForm,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { automationRecipes, rewardWordingMax, wordingProblem } from '../reward-backup.ts'
import { type RewardCatalog, type RewardMapping, rewardKey, rewardProviders } from '../reward-records.ts'
import { RewardBackups } from './reward-backups.ts'
import type { RewardsBridge } from './reward-book.ts'
import { createRewardChoiceField } from './reward-choice-field.ts'
import { createRewardSetupButton } from './reward-setup-button.ts'

const texts = {
  unpaired: 'Connect this computer to prepare native rewards.',
  saved: 'Saved. No reward or action was triggered.',
  notSaved: 'Could not update native reward setup.',
  standing: () => 'Choose a platform reward and add your text, or refresh your saved setups.',
  noRewards: 'Load rewards for the selected platform. Kick discovery is still in development.',
  previewed: 'Private wording preview only. Nothing was sent or spoken.',
  loaded: 'No reward action was performed.',
  recipe: 'Recipe added to your draft. Personalize the wording before saving. Nothing was sent or spoken.',
  opened:
    'Imported setup opened as a paused draft. Verify the platform reward for your connected channel, then save when ready. Nothing was sent or spoken.',
  none: 'No saved reward setups yet',
  start: 'Choose a reward and add your alert or spoken text.',
} as const

const LONGEST_NAME = 80
/**
 * The draft to begin with, also used when the creator changes. It is paused until somebody
 * switches it on.
 */
const blank: RewardMapping = { provider: 'twitch', rewardId: '', action: 'alert', text: '', enabled: false }

type SetupsBridge = Pick<
  RewardsBridge,
  'nativeRewardCatalog' | 'nativeRewards' | 'saveNativeReward' | 'openRewardSetup'
>

/** Line breaks count as spaces: an alert has one line, and a voice none. */
function createWordingField(): SettingsField<string> {
  const input = element('textarea', { rows: 3, maxLength: rewardWordingMax })
  // Each run of line breaks, with the spaces around it, becomes one space: "Thanks \n\n friend "
  // is read as "Thanks friend". The textarea itself keeps what was typed; check, preview and save
  // all use the text as read here.
  const read = () => input.value.replace(/\s*[\r\n]+\s*/g, ' ').trim()
  return {
    root: createField('Wording', input),
    control: input,
    read,
    write(text) {
      input.value = text
    },
    enable: (enabled) => setFlag(input, 'disabled', !enabled),
    fault: () => wordingProblem(read()) || undefined,
  }
}

function createRecipeChoice(): HTMLSelectElement {
  return element('select', {}, ...optionsOf(automationRecipes))
}

/** Prepares what a platform's reward shows or says, and keeps all of it in a file. Nothing here triggers a reward. */
export class NativeRewardEditor {
  readonly card: HTMLElement
  readonly #bridge: SetupsBridge
  /**
   * `#loadCatalog` deals with a failed request itself and shows it in the reward field, so the
   * form says its line either way.
   */
  readonly #load = createButton('Load rewards', 'quiet', async () => {
    await this.#loadCatalog()
    this.#form.say(texts.loaded)
  })
  readonly #openSetup: HTMLButtonElement
  readonly #reward: ReturnType<typeof createRewardChoiceField>
  readonly #fields
  readonly #form: SettingsForm<RewardMapping>
  readonly #preview = element('p', { class: 'rewardWording', hidden: true, dir: 'auto' })
  readonly #recipe = createRecipeChoice()
  /**
   * Has no label here: `#label` sets it, depending on whether the draft has wording already.
   */
  readonly #useRecipe = createButton('', 'secondary', () => this.#takeRecipe(), { 'data-action': 'recipe' })
  readonly #list = element('ul', { class: 'rows rewardSetups', 'aria-label': 'Saved reward setups' })
  readonly #empty = createEmptyState(texts.none, texts.start)
  readonly #refresh = createButton('Refresh', 'quiet', () => {
    // Whoever follows a lost answer's advice sees in the list what was kept.
    this.#form.say('')
    void this.#loadSetups()
  })
  readonly #backups = new RewardBackups({
    // Asked anew at each use, so a backup holds the list as it is then, and nothing before the
    // setups have loaded.
    setups: () => this.#setups ?? [],
    open: (setup) => this.#takeImported(setup),
  })
  #creator = ''
  /**
   * Undefined until an answer came, which differs from an empty list: only a list known to be
   * empty shows the empty state.
   */
  #setups: readonly RewardMapping[] | undefined
  /**
   * What the form is given as its settings: the setup last opened or saved, not what is being
   * typed.
   */
  #draft = blank
  /** Rises with each setup that is opened in the form. */
  #visit = 0
  /** Rises with each question whose older answers nobody waits for. */
  #catalogAsked = 0
  /**
   * Separate from the catalog's counter, so that switching the platform doesn't drop an answer
   * about the saved setups.
   */
  #setupsAsked = 0
  /** The rewards' own names, by their keys. */
  readonly #names = new Map<string, string>()

  /**
   * The order matters: the reward field takes the two buttons, the form takes the fields, and the
   * card takes the form's foot. Only when all of them exist can the first `#render` run.
   */
  constructor(bridge: SetupsBridge) {
    this.#bridge = bridge
    this.#openSetup = createRewardSetupButton('quiet', bridge.openRewardSetup, (words, state) =>
      this.#form.say(words, state),
    )
    this.#reward = createRewardChoiceField(this.#load, this.#openSetup)
    this.#fields = {
      provider: createSegmentsField('Platform', platformChoices(rewardProviders)),
      rewardId: this.#reward,
      action: createSegmentsField<RewardMapping['action']>('What it does', [
        { value: 'alert', label: 'Show an alert' },
        { value: 'speech', label: 'Say it aloud' },
      ]),
      text: createWordingField(),
      enabled: createToggleField('Prepared', { help: 'Off keeps the setup paused.' }),
    }
    this.#form = createSettingsForm<RewardMapping>({
      fields: this.#fields,
      texts,
      button: { label: 'Save setup', kind: 'primary' },
      actions: [createButton('Preview wording', 'quiet', () => this.#showWording())],
      save: (setup) => this.#save(setup),
    })
    this.card = this.#createCard()
    this.#fields.provider.root.addEventListener('change', () => void this.#loadCatalog())
    // Events of the fields bubble up to the card, so one pair of listeners keeps the button labels
    // right for typing as well as for choices.
    for (const edited of ['input', 'change']) this.card.addEventListener(edited, () => this.#label())
    this.#offer(undefined)
    this.#render()
  }

  /** An empty text while the computer isn't connected. */
  showCreator(next: string): void {
    // The same creator may be named again and again; without this return each time would throw
    // away the draft.
    if (next === this.#creator) return
    this.#creator = next
    // Raising all three counters makes answers still under way for the former creator count for
    // nothing, and gives the form a new subject.
    this.#visit += 1
    this.#catalogAsked += 1
    this.#setupsAsked += 1
    // The draft starts over, but the platform that was selected stays selected.
    this.#draft = { ...blank, provider: this.#fields.provider.read() || blank.provider }
    this.#setups = undefined
    this.#names.clear()
    this.#backups.forget()
    this.#backups.status.say('')
    show(this.#preview, false)
    this.#offer(undefined)
    this.#render()
  }

  /** Reads what the service and the platform have now. */
  load(): void {
    void this.#loadSetups()
    void this.#loadCatalog()
  }

  #createCard(): HTMLElement {
    const { provider, action, text, enabled } = this.#fields
    const draft = element(
      'div',
      { class: 'alertFields' },
      ...[provider, this.#reward, action, text].map((field) => field.root),
      element('div', { class: 'rewardRecipe' }, createField('Start from a recipe', this.#recipe), this.#useRecipe),
      enabled.root,
      this.#preview,
      this.#form.foot,
    )
    const title = element('h4', { text: 'Saved reward setups' })
    const saved = element(
      'div',
      { class: 'alertFields' },
      element('header', { class: 'cardHead' }, title, this.#refresh),
      this.#empty,
      this.#list,
      this.#backups.actions,
      this.#backups.review,
      this.#backups.status.root,
    )
    return createCard(
      {
        title: 'Reward setups',
        help: 'Write down what your rewards shall show or say. QIV keeps these setups with your account and doesn’t play them yet: a redemption plays its alert above.',
        findBy: 'native rewards, reward backup, export rewards, import rewards, recipes',
      },
      element('div', { class: 'rewardSetupColumns' }, draft, saved),
    )
  }

  async #save(setup: RewardMapping): Promise<RewardMapping> {
    const asked = this.#visit
    const kept = await this.#bridge.saveNativeReward(setup)
    // If another setup was opened while this one was being saved, the form keeps that one. The
    // saved setup still goes into the list below.
    if (asked === this.#visit) this.#draft = kept
    // A list asked for before this save may lack it, so its late answer must not replace the list
    // made here.
    this.#setupsAsked += 1
    // A setup with the same key is replaced and moves to the end: from A and B, saving A gives B
    // and the new A.
    this.#setups = [...(this.#setups ?? []).filter((known) => rewardKey(known) !== rewardKey(kept)), kept]
    this.#render()
    return kept
  }

  /** What the buttons would do to the draft. */
  #label(): void {
    // Read through the field, so wording of spaces alone counts as none. The backups also count a
    // chosen reward as a begun draft, even without words.
    const worded = this.#fields.text.read() !== ''
    setText(this.#useRecipe, worded ? 'Replace draft wording' : 'Use this wording')
    this.#backups.draw(this.#creator !== '', worded || this.#reward.read() !== '')
  }

  #showWording(): void {
    const { text, action } = this.#fields
    const problem = wordingProblem(text.read())
    // Wording with a problem also hides an earlier preview, which would no longer match the text.
    show(this.#preview, !problem)
    if (problem) {
      this.#form.say(problem, 'bad')
      return
    }
    setText(this.#preview, `${action.read() === 'alert' ? 'Alert preview' : 'Speech wording'}: ${text.read()}`)
    this.#form.say(texts.previewed)
  }

  #edit(setup: RewardMapping): void {
    // Compared before `#render`, which hands the form the new setup and with it the new platform.
    const elsewhere = setup.provider !== this.#fields.provider.read()
    this.#visit += 1
    this.#draft = setup
    show(this.#preview, false)
    this.#render()
    // On the same platform the rewards on offer still fit, so only a change of platform asks for
    // the catalog again.
    if (elsewhere) void this.#loadCatalog()
  }

  #takeRecipe(): void {
    const chosen = automationRecipes.find(({ id }) => id === this.#recipe.value)
    if (!chosen) return
    // A recipe sets the action and the wording only. Platform, reward and the switch stay as they
    // were, and nothing is saved.
    enter(this.#fields.action, chosen.action)
    enter(this.#fields.text, chosen.text)
    show(this.#preview, false)
    this.#form.say(texts.recipe)
    this.#fields.text.control.focus()
  }

  #takeImported(setup: RewardMapping): void {
    this.#edit(setup)
    this.#form.say(texts.opened, 'waiting')
    this.#reward.control.focus()
  }

  #offer(catalog: RewardCatalog | undefined): void {
    this.#reward.offer(catalog)
    // The setup button shows for Twitch alone, and only when the account isn't connected or lacks
    // a permission. Without a catalog it is hidden.
    const asks = catalog?.state === 'missing_permission' || catalog?.state === 'not_connected'
    show(this.#openSetup, asks && catalog?.provider === 'twitch')
  }

  async #loadCatalog(): Promise<void> {
    const provider = this.#fields.provider.read()
    // Rises even when the next lines ask nothing, so an older answer can't fill the field after
    // the platform was changed or the creator left.
    this.#catalogAsked += 1
    const mine = this.#catalogAsked
    this.#offer(undefined)
    if (!this.#creator || !provider) return
    try {
      const catalog = await this.#bridge.nativeRewardCatalog(provider)
      if (mine !== this.#catalogAsked) return
      // Names are added and not replaced: those of a platform loaded earlier stay for its rows in
      // the list until the creator changes.
      for (const { id, title } of catalog.rewards) this.#names.set(rewardKey({ provider, rewardId: id }), title)
      this.#offer(catalog)
      this.#render()
    } catch (error) {
      if (mine !== this.#catalogAsked) return
      const detail = friendlyBridgeError(error, texts.noRewards)
      // The failure is offered as an unavailable catalog, so its reason appears in the reward
      // field and no rewards of an earlier answer remain there.
      this.#offer({ provider, state: 'unavailable', detail, rewards: [], liveExecutionEnabled: false })
    }
  }

  async #loadSetups(): Promise<void> {
    this.#setupsAsked += 1
    const mine = this.#setupsAsked
    if (!this.#creator) return
    try {
      const answer = await this.#bridge.nativeRewards()
      if (mine !== this.#setupsAsked) return
      this.#setups = answer
      this.#backups.status.say('')
      this.#render()
    } catch (error) {
      // After a failure the former list stays in view, and the trouble is told beside it and not
      // in the form.
      if (mine === this.#setupsAsked) this.#backups.status.say(friendlyBridgeError(error, texts.notSaved), 'bad')
    }
  }

  /**
   * A reward whose title isn't known goes by its wording. Of 100 characters the first 80 are kept,
   * followed by an ellipsis; exactly 80 stay whole.
   */
  #nameOf(setup: RewardMapping): string {
    const { text } = setup
    const words = text.length > LONGEST_NAME ? `${text.slice(0, LONGEST_NAME)}…` : text
    return this.#names.get(rewardKey(setup)) ?? words
  }

  #createRow(setup: RewardMapping): HTMLElement {
    const { provider, action, enabled } = setup
    const does = action === 'alert' ? 'Alert' : 'Speech'
    const name = this.#nameOf(setup)
    const words = [platformNames[provider], does, enabled ? 'Prepared' : 'Paused'].join(' · ')
    return element(
      'li',
      { class: 'row' },
      element(
        'div',
        {},
        element('strong', { text: name, dir: 'auto' }),
        element('div', { class: 'caption', text: words }),
      ),
      createButton('Edit', 'secondary', () => this.#edit(setup), { 'aria-label': `Edit the setup of ${name}` }),
    )
  }

  #render(): void {
    this.#form.update({ creator: this.#creator, subject: String(this.#visit), settings: this.#draft })
    // Comes after the form's update because the labels depend on what its fields now hold.
    this.#label()
    for (const control of [this.#useRecipe, this.#load, this.#refresh]) setFlag(control, 'disabled', !this.#creator)
    // While the setups are undefined, neither the empty state nor the list shows, so nobody reads
    // "none" before the answer is in.
    show(this.#empty, this.#setups?.length === 0)
    const rows = this.#setups ?? []
    show(this.#list, rows.length > 0)
    replaceKeyedChildren(
      this.#list,
      rows,
      (setup) => JSON.stringify([setup, this.#nameOf(setup)]),
      (setup) => this.#createRow(setup),
    )
  }
}

/*
 * Draws the alerts as cards in four sections and lets the creator edit, add, reset or delete them.
 * The book holds the saved config and the connection; a change there runs `render`, which derives
 * the cards from the config and draws them together with the view state kept here: whether a
 * removal runs, which card awaits confirmation and which shows its platforms. Handlers change that
 * state and call `render` again, so they set the keyboard focus after it. One editor is shared by
 * all cards and moves between the slots beneath the sections.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { hasWords } from '../../../base/core/has-words.ts'
import { isPlatform, platformNames } from '../../../base/core/platforms.ts'
import {
  containHistory,
  createButton,
  createCard,
  createChoiceField,
  createField,
  createLoadingState,
  createSettingsForm,
  createStatusLine,
  createTroubleState,
  element,
  replaceKeyedChildren,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { GiftField } from '../../../chat/tiktok/window/index.ts'
import type { StreamDesignSettings } from '../../../stream/stream-design/stream-design.ts'
import { type AlertCard, type AlertCardSection, alertCards, alertSectionTitles } from '../alert-cards.ts'
import { platformQuickTarget, quickTargetFor } from '../alert-draft.ts'
import type { FollowRepeatWindow } from '../follow-repeat.ts'
import { type LocalAlertConfig, normalizeLocalAlertConfig } from '../local-alert-config.ts'
import { type AddAlert, createAddAlert } from './add-alert.ts'
import type { AlertBook } from './alert-book.ts'
import type { AlertEditor } from './alert-editor.ts'
import { createAlertPicture } from './alert-picture.ts'
import { PlatformAlerts } from './platform-alerts.ts'
import { createSoundOffer } from './sound-offer.ts'

const repeatChoices: readonly { value: FollowRepeatWindow; label: string }[] = [
  { value: 'always', label: 'Show every follow' },
  { value: '1h', label: 'Again after an hour' },
  { value: '24h', label: 'Again after a day' },
  { value: '7d', label: 'Again after a week' },
  { value: 'first', label: 'Show only the first one' },
]

/**
 * The `Record` type demands a note for each section, so a new section does not compile until it
 * has one here.
 */
const sectionNotes: Readonly<Record<AlertCardSection, string>> = {
  every: 'Used on every platform. Choose Platforms to give one platform its own alert.',
  platform: 'Support that only one platform sends.',
  other: 'The default alert plays for anything without its own alert.',
  extra: 'Alerts you added for a named gift or a specific platform and event.',
}
/**
 * `Object.keys` is typed as plain strings, hence the cast. The order of the titles becomes the
 * order of the sections on the page.
 */
const sectionNames = Object.keys(alertSectionTitles) as AlertCardSection[]

const noBrowser = 'Your browser could not open. Check your default browser, or visit Myinstants manually.'

/** More cards than fit on a large screen get a search. */
const MANY = 24

/**
 * `tiktokDirect` and `design` are asked again while drawing, so a new answer shows at the next
 * `render` and not before.
 */
export interface AlertOverviewOptions {
  book: AlertBook
  editor: AlertEditor
  /** For the name of a new alert. */
  name: GiftField
  tiktokDirect(): boolean
  overlayOrigin: string
  /** What the open project wears. */
  design(): StreamDesignSettings | undefined
  /** Opens a library of free sounds in the browser, or on which terms they may be used. */
  browseSounds(page: 'browse' | 'terms'): Promise<unknown>
}

/** One group of alerts, with the place beneath it in which one of them is edited. */
interface Section {
  root: HTMLElement
  list: HTMLElement
  slot: HTMLElement
}

/**
 * Stands in while the book has no config, so that settings and assets can be read without a check
 * for undefined.
 */
const nothing = normalizeLocalAlertConfig(undefined)

/**
 * The list and the slot are returned beside the root because the constructor puts more elements
 * around them, and because `#drawCards` refills the list alone, which leaves an open editor in the
 * slot untouched.
 */
function createSection(section: AlertCardSection): Section {
  const title = alertSectionTitles[section]
  const list = element('ul', { class: 'alertCards', 'data-section': section, 'aria-label': title })
  const slot = element('div', { class: 'alertEditorSlot' })
  const head = element('header', { class: 'cardHead' }, element('h4', { text: title }))
  const note = element('p', { class: 'help', text: sectionNotes[section] })
  return { list, slot, root: element('section', { class: 'alertSection' }, head, note, list, slot) }
}

/** Every alert that the creator can have, with what it plays; one of them at a time is edited. */
export class AlertOverview {
  readonly root: HTMLElement
  readonly #options: AlertOverviewOptions
  readonly #status = createStatusLine()
  readonly #loading = createLoadingState('Loading your alerts…', 6)
  /**
   * Field initialisers run before the constructor body, so `#options` is still unset here. The
   * handler reads it on a press, when it is set; reading it directly in an initialiser would
   * throw.
   */
  readonly #trouble = createTroubleState(
    'Could not load alert settings. Refresh alert settings to retry; your saved media and rules are kept.',
    createButton('Refresh alert settings', 'primary', () => void this.#options.book.load()),
  )
  readonly #unpaired = element('p', {
    class: 'help',
    text: 'Connect this computer to load your alerts. Private previews stay available.',
  })
  readonly #repeat
  readonly #addButton = createButton('Add an alert', 'primary', () => this.add())
  /**
   * One element for the life of the overview: `#drawCards` places this same node after the added
   * alerts, so `render` can switch `#addButton` on and off directly.
   */
  readonly #addCard = element(
    'li',
    { class: 'alertCard' },
    element('div', { class: 'alertCardHead' }, element('strong', { text: 'Add an alert' })),
    element('p', {
      class: 'caption',
      text: 'Choose a platform and event, or a named gift, then a sound and a picture.',
    }),
    element('div', { class: 'actions' }, this.#addButton),
  )
  readonly #search = element('input', {
    type: 'search',
    autocomplete: 'off',
    spellcheck: false,
    oninput: () => this.render(),
  })
  readonly #searchField = createField('Find an added alert', this.#search)
  readonly #unfound = element('p', { class: 'help', text: 'No alert that you added has these words.' })
  readonly #sections: Readonly<Record<AlertCardSection, Section>> = {
    every: createSection('every'),
    platform: createSection('platform'),
    other: createSection('other'),
    extra: createSection('extra'),
  }
  readonly #body = element('div', { class: 'alertSections' }, ...sectionNames.map((name) => this.#sections[name].root))
  readonly #add: AddAlert
  readonly #platforms: PlatformAlerts
  /**
   * True while a removal runs. It disables the cards' buttons and makes `#remove` ignore a further
   * call, so two removals never overlap.
   */
  #busy = false
  /** The card that waits for "Confirm delete". */
  #confirming = ''
  /** The card whose platforms are shown. */
  #platformsFor = ''
  #cards: readonly AlertCard[] = []
  /**
   * What `#cards` was derived from. It is undefined until the first `#follow`, which derives the
   * cards even without a config, because `direct` is then compared with undefined and differs.
   */
  #drawn: { config: LocalAlertConfig | undefined; direct: boolean } | undefined

  constructor(options: AlertOverviewOptions) {
    const { book, editor, name } = options
    const { every, extra } = this.#sections
    this.#options = options
    this.#repeat = this.#createRepeat()
    this.#add = createAddAlert(book, name, (target) => editor.open(target, extra.slot))
    // `close` toggles the key that is already shown, which closes it.
    this.#platforms = new PlatformAlerts({
      connected: () => book.connected,
      assets: () => (book.config ?? nothing).assets,
      edit: (card, override) => editor.open(platformQuickTarget(card, override), this.#sections[card.section].slot),
      close: () => this.#togglePlatforms(this.#platformsFor),
    })
    // After these insertions `every` holds list, platforms, slot, and `extra` holds search, hint,
    // list, form for a new alert, slot.
    every.slot.before(this.#platforms.root)
    extra.list.before(this.#searchField, this.#unfound)
    extra.slot.before(this.#add.root)
    const box = element('div')
    // The box takes the list's place before the list moves into it. The other way round,
    // `replaceWith` would try to put the box inside itself and throw.
    extra.list.replaceWith(box)
    box.append(extra.list)
    containHistory(box, 'Saved alert overrides')
    this.root = this.#createRoot()
    // The listener covers later changes; the call after it draws what the book holds already.
    book.changed.add(() => this.render())
    this.render()
  }

  /** Every alert with what opens the editor on it. */
  get cards(): readonly AlertCard[] {
    return this.#cards
  }

  edit(card: AlertCard): void {
    this.#options.editor.open(quickTargetFor(card), this.#sections[card.section].slot)
  }

  /** Takes the editor in, if it was opened elsewhere. */
  takeEditor(): void {
    // An editor without a target, or one already on this page, is left alone. Otherwise it goes to
    // the section of the first card that `#isOpen` accepts. A target with neither a card nor a
    // saved rule goes to `extra`, where new alerts are edited.
    const { editor } = this.#options
    if (!editor.target || this.root.contains(editor.root)) return
    const section = this.#cards.find((card) => this.#isOpen(card))?.section
    // The wheel's sound is changed beside the wheel.
    if (!section && editor.target.ruleId) editor.close()
    else editor.stand(this.#sections[section ?? 'extra'].slot)
  }

  /** Begins a new alert. */
  add(): void {
    if (!this.#options.book.connected) return
    this.#options.editor.close()
    // The new alert is meant to be seen.
    this.#search.value = ''
    // Setting `value` from code fires no input event, so the cards are drawn again by hand;
    // otherwise the old search would still hide some of them.
    this.render()
    this.#add.open()
  }

  /** Shows how the alerts, the pairing and the editor stand now. */
  render(): void {
    // A config that is already loaded keeps the cards visible: without a connection their changing
    // buttons are disabled, and after a failed load the trouble message stands above them. The
    // loading state needs a connection, no config and no failure.
    const { config, connected, creator, failed } = this.#options.book
    // Comes first because `#drawCards` and the platforms below both read `#cards`.
    this.#follow(config)
    show(this.#unpaired, !config && !connected)
    show(this.#trouble.root, failed)
    show(this.#loading, !config && !failed && connected)
    show(this.#body, config !== undefined)
    setFlag(this.#addButton, 'disabled', !connected)
    // The choice is locked unless there is both a config and a connection, so the default from
    // `nothing` can't be saved as if the creator had chosen it.
    const locked = config && connected ? [] : (['followRepeatWindow'] as const)
    this.#repeat.form.update({ creator, settings: config ?? nothing, locked })
    this.#drawCards()
    this.#platforms.show(this.#cards.find(({ key }) => key === this.#platformsFor))
  }

  /**
   * Returns the form beside its root because `render` feeds the form the saved setting, while the
   * page takes the root.
   */
  #createRepeat() {
    const field = createChoiceField('Repeat follow alerts for the same viewer', repeatChoices, {
      id: 'followRepeatWindow',
    })
    const form = createSettingsForm<Pick<LocalAlertConfig, 'followRepeatWindow'>>({
      fields: { followRepeatWindow: field },
      texts: {
        loading: '',
        saved: 'Saved. This applies to new follows.',
        notSaved: 'Could not save this setting. It is unchanged; try again.',
      },
      save: (wanted) => this.#options.book.setFollowRepeat(wanted.followRepeatWindow),
    })
    return { form, root: element('div', { class: 'alertRepeat', 'data-needs-pairing': '' }, field.root, form.foot) }
  }

  #createRoot(): HTMLElement {
    const sounds = element(
      'div',
      { class: 'actions' },
      createButton('Find free sounds', 'quiet', () => void this.#findSounds('browse')),
      createButton('Their terms of use', 'quiet', () => void this.#findSounds('terms')),
    )
    return createCard(
      {
        title: 'What your stream plays',
        findBy: 'sounds, pictures, videos, volume, alerts, repeated follows, gift sizes',
        aside: sounds,
      },
      this.#unpaired,
      this.#trouble.root,
      this.#loading,
      createSoundOffer(this.#options.book),
      this.#body,
      this.#status.root,
      this.#repeat.root,
    )
  }

  /**
   * The buttons don't wait for this promise, so a failure has to be caught here to reach the
   * creator as a sentence.
   */
  async #findSounds(page: 'browse' | 'terms'): Promise<void> {
    try {
      await this.#options.browseSounds(page)
      this.#status.say('Opened in your browser. Import the downloaded file using your alert’s sound control.')
    } catch (error) {
      this.#status.say(friendlyBridgeError(error, noBrowser), 'bad')
    }
  }

  /** Makes the cards anew when what they show has changed. */
  #follow(config: LocalAlertConfig | undefined): void {
    const direct = this.#options.tiktokDirect()
    // The config is compared by identity: a changed one must arrive as a new object, as one
    // altered in place would leave the old cards. Typing in the search changes neither value, so
    // the cards are reused.
    if (this.#drawn?.config === config && this.#drawn?.direct === direct) return
    this.#drawn = { config, direct }
    this.#cards = config ? alertCards(config, { tiktokDirect: direct }) : []
  }

  /** Those that the creator looks for; only their own are ever many. */
  #found(): readonly AlertCard[] {
    // With 24 added alerts the search is hidden and its text ignored; with 25 it filters. If a
    // removal during a search brings 25 down to 24, all added cards return instead of staying
    // hidden by a field that is gone.
    const isMany = this.#cards.filter(({ section }) => section === 'extra').length > MANY
    const found = this.#cards.filter(({ section, title, platform, summary }) => {
      if (section !== 'extra' || !isMany) return true
      return hasWords(`${title} ${isPlatform(platform) ? platformNames[platform] : ''} ${summary}`, this.#search.value)
    })
    show(this.#searchField, isMany)
    show(this.#unfound, isMany && !found.some(({ section }) => section === 'extra'))
    return found
  }

  #drawCards(): void {
    const found = this.#found()
    const { connected } = this.#options.book
    const design = this.#options.design()
    const stateOf = (card: AlertCard) => [
      this.#isOpen(card),
      this.#confirming === card.key,
      this.#platformsFor === card.key,
    ]
    for (const name of sectionNames) {
      const { list } = this.#sections[name]
      const shown = found.filter(({ section }) => section === name)
      // The key joins the card's data with the state that its buttons and marks depend on, so a
      // change in one of these gives a new key and a new card. Something new that a card shows has
      // to enter the key too, or the old card would stay. The undefined entry stands for the card
      // that adds an alert.
      replaceKeyedChildren(
        list,
        name === 'extra' ? [...shown, undefined] : shown,
        (card) => (card ? JSON.stringify([card, this.#busy, connected, stateOf(card), design]) : 'add'),
        (card) => (card ? this.#createAlertCard(card) : this.#addCard),
      )
    }
  }

  /** A new alert has another key until it is saved; a platform's own belongs to the card of all platforms. */
  #isOpen({ key, rule }: AlertCard): boolean {
    const { target } = this.#options.editor
    // A card whose platforms are shown counts as open even when the editor has no target.
    if (this.#platformsFor === key || !target) return this.#platformsFor === key
    // The colon on both sides makes only whole parts of a key match: the target `a:b` belongs to
    // the card `a`, since `a:b:` begins with `a:`, but the target `ab` does not. The rule id finds
    // a saved alert whose target has another key.
    return `${target.key}:`.startsWith(`${key}:`) || (rule !== undefined && rule.id === target.ruleId)
  }

  #createAlertCard(card: AlertCard): HTMLElement {
    const { key, title, platform, rule, summary } = card
    // A card that is not for a single platform gets the title of the `every` section as its badge,
    // whichever section it is in.
    const badge = isPlatform(platform)
      ? element('span', { class: 'badge', text: platformNames[platform], 'data-platform': platform })
      : element('span', { class: 'badge', text: alertSectionTitles.every })
    const own = element('span', { class: rule ? 'badge alertCustom' : 'badge', text: rule ? 'Customized' : 'Default' })
    const head = element('div', { class: 'alertCardHead' }, element('strong', { text: title, dir: 'auto' }), badge, own)
    return element(
      'li',
      { class: 'alertCard', 'data-key': key, 'aria-current': String(this.#isOpen(card)) },
      createAlertPicture(card, {
        overlayOrigin: this.#options.overlayOrigin,
        assets: (this.#options.book.config ?? nothing).assets,
        design: this.#options.design(),
      }),
      head,
      element('p', { class: 'caption', text: summary, dir: 'auto' }),
      this.#createActions(card),
    )
  }

  #createActions(card: AlertCard): HTMLElement {
    const { key, title, builtIn, rule, overrides } = card
    // Applies to the buttons made by `change`. `Edit` is disabled only while a removal runs, so an
    // alert can be opened without a connection.
    const disabled = this.#busy || !this.#options.book.connected
    // `properties` is spread last, so a button can replace the spoken label made here, as
    // `Platforms` does.
    const change = (label: string, press: () => void, properties = {}) =>
      createButton(label, 'quiet', press, { disabled, 'aria-label': `${label} ${title}`, ...properties })
    const removeName = this.#confirming === key ? 'Confirm delete' : 'Delete'
    const expanded = {
      'aria-label': `Platforms: ${title} on each platform`,
      'aria-expanded': String(this.#platformsFor === key),
    }
    // `Delete` has to stay the last button, because `#remove` finds it by that place to give it
    // the focus. A built-in alert offers `Reset` only when it has a rule to remove.
    return element(
      'div',
      { class: 'actions' },
      createButton('Edit', 'secondary', () => this.edit(card), { 'aria-label': `Edit ${title}`, disabled: this.#busy }),
      overrides && change('Platforms', () => this.#togglePlatforms(key), expanded),
      builtIn && rule ? change('Reset', () => void this.#remove(card)) : undefined,
      builtIn ? undefined : change(removeName, () => void this.#remove(card)),
    )
  }

  /**
   * One key is kept, so opening another card's platforms closes the first. The focus is set after
   * `render`, which replaces the pressed button: opening moves it into the platforms, closing
   * returns it to the button with `aria-expanded`.
   */
  #togglePlatforms(key: string): void {
    const opens = this.#platformsFor !== key
    this.#platformsFor = opens ? key : ''
    this.render()
    if (opens) this.#platforms.focus()
    else this.#focusCard(key, '[aria-expanded]')
  }

  /** A card that was drawn anew has lost the keyboard's place. */
  #focusCard(key: string, button: string): void {
    // The key is escaped because a quote in it would otherwise break the selector. If the card is
    // gone, nothing is focused.
    this.root.querySelector<HTMLElement>(`[data-key="${CSS.escape(key)}"] ${button}`)?.focus()
  }

  async #remove({ key, title, rule, builtIn }: AlertCard): Promise<void> {
    // A card without a rule plays its default and has nothing saved to remove.
    if (!rule || this.#busy) return
    // An added alert takes two presses: the first stores its key, the second finds it there and
    // goes on. A first press on another card moves the confirmation to that one. A built-in alert
    // is reset at once.
    if (!builtIn && this.#confirming !== key) {
      this.#confirming = key
      this.render()
      this.#focusCard(key, 'button:last-child')
      const kept = 'Its sound and picture files stay on this computer.'
      this.#status.say(`Choose Confirm delete to remove ${title}. ${kept}`, 'waiting')
      return
    }
    const { book, editor } = this.#options
    this.#busy = true
    // Cleared before the request, so a delete that fails has to be confirmed again.
    this.#confirming = ''
    this.render()
    this.#status.say(builtIn ? 'Resetting…' : 'Deleting…')
    try {
      await book.remove(rule.id)
      // The editor would otherwise stay open on a deleted alert. A reset leaves it open, as the
      // built-in alert still exists.
      if (!builtIn && editor.target?.ruleId === rule.id) editor.close()
      this.#status.say(builtIn ? `${title} uses its default again.` : `${title} deleted.`, 'good')
    } catch (error) {
      const failed = 'Could not change this alert. Your saved alerts are unchanged.'
      this.#status.say(friendlyBridgeError(error, failed), 'bad')
    }
    // Reached after success and failure alike, since the error is handled above; without it the
    // buttons would stay disabled.
    this.#busy = false
    this.render()
  }
}

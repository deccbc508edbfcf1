/*
 * Edits the alert of one channel point reward and previews it with a sample redemption. `edit`
 * opens a reward, `render` brings the form and the hints up to date with the book, and `close`
 * hides everything and returns the focus. Each opening or closing raises `#visit`, which names the
 * form's subject and tells a reset that finishes late whether its reward is still open. The
 * creator's own media are chosen in an editor shared with other alerts, which is borrowed into a
 * slot here, and saved together with the form.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createSegmentsField,
  createSettingsForm,
  createTextField,
  createToggleField,
  element,
  rememberFocus,
  type SettingsField,
  type SettingsForm,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { mediaSummary } from '../../alerts/alert-cards.ts'
import { savedAlert } from '../../alerts/alert-draft.ts'
import { type LocalAlertConfig, normalizeLocalAlertConfig } from '../../alerts/local-alert-config.ts'
import { type AlertDesk, type AlertPreview, createAlertPreview } from '../../alerts/window/index.ts'
import {
  type ChannelPointCard,
  channelPointDraft,
  channelPointDraftProblem,
  channelPointLookChoices,
  channelPointSoundChoices,
  defaultChannelPointTemplate,
  kickLookNote,
} from '../reward-cards.ts'
import { type ChannelPointAlertSetting, providerNames } from '../reward-records.ts'
import { rewardSample, rewardTarget } from '../reward-sample.ts'
import type { RewardBook } from './reward-book.ts'

/**
 * The part of a reward's setting that the form has fields for. Everything else is taken from the
 * card when saving or previewing.
 */
type RewardDraft = Pick<ChannelPointAlertSetting, 'enabled' | 'template' | 'sound' | 'graphicStyle' | 'readAloud'>

const texts = {
  unpaired: 'Connect this computer in Connection Center to load your rewards and edit their alerts.',
  saved: 'Saved. The next redemption of this reward uses this alert.',
  notSaved: 'Could not save this alert. Choose Load platform rewards to see what was kept.',
  resetting: 'Resetting…',
  reset: 'Reset. This reward uses the default alert again.',
  notReset: 'Could not reset this alert. Choose Load platform rewards to see what was kept.',
  aloud: 'Uses your tavrin voice and your chat moderation; only for rewards that ask viewers for text.',
  sample: 'Sample viewer and message.',
  off: 'This alert is off; redemptions still appear in your activity feed.',
  alone: 'Nothing is sent to your stream from this preview.',
  twitchIcon: 'Your alert shows the reward’s Twitch icon.',
  noIcon: 'This reward has no Twitch icon; your alert uses the Twitch look.',
  noMedia: 'None yet. What you choose here plays in place of the sound and the look above.',
  ownMedia: 'Choose your own sound or picture',
} as const

export interface RewardAlertEditorOptions {
  overlayOrigin: string
  editing: Editing
  book: RewardBook
  /** Media of the creator's own play in place of a reward's sound and look, and are chosen as for every alert. */
  desk(): AlertDesk
  /** Runs when it was opened on a reward or closed, and when a reward's own sound or picture may have changed. */
  moved(): void
  /** Says what happened to a reward that has gone with its alert. */
  gone(): void
}

function createTemplateField(): SettingsField<string> {
  const field = createTextField('What it says', {
    placeholder: defaultChannelPointTemplate,
    help: '{viewer}, {reward} and {cost} are filled in when somebody redeems it.',
  })
  return { ...field, fault: () => channelPointDraftProblem({ template: field.read() }) || undefined }
}

/** One reward's own words, sound and look, beside what the stream will play. */
export class RewardAlertEditor {
  readonly root: HTMLElement
  readonly #options: RewardAlertEditorOptions
  readonly #platform = element('p', { class: 'caption' })
  readonly #heading = element('h3', { id: 'rewardAlertTitle', tabIndex: -1, dir: 'auto' })
  readonly #lookHint = element('p', { class: 'help' })
  readonly #note = element('p', { class: 'help' })
  readonly #media = element('p', { class: 'caption', dir: 'auto' })
  /** Where the creator's own sound and picture are chosen. */
  readonly #mediaSlot = element('div', { class: 'alertEditorSlot rewardMediaSlot' })
  readonly #preview: AlertPreview
  readonly #fields = {
    enabled: createToggleField('Play an alert for this reward'),
    template: createTemplateField(),
    sound: createSegmentsField('Sound', channelPointSoundChoices),
    graphicStyle: createSegmentsField('Look', channelPointLookChoices),
    readAloud: createToggleField('Read the viewer’s message aloud', { help: texts.aloud }),
  }
  readonly #reset = createButton('Reset alert', 'quiet', () => void this.#resetAlert(), { 'data-action': 'reset' })
  readonly #form: SettingsForm<RewardDraft>
  /**
   * The open reward; undefined while the editor is closed.
   */
  #card: ChannelPointCard | undefined
  /** Whose reward it is. */
  #creator = ''
  /** Rises each time it is opened. */
  #visit = 0
  /** Leads back to what it was opened with. */
  #focusOpener = () => {}
  /**
   * True while a reset is under way: the fields are locked, and a second reset can't start.
   */
  #busy = false
  /**
   * Whether the book was loading at the last `render`, so that the next one can tell that a load
   * has just ended.
   */
  #loading = false

  constructor(options: RewardAlertEditorOptions) {
    const { overlayOrigin, editing, book } = options
    this.#options = options
    this.#preview = createAlertPreview(overlayOrigin, editing)
    this.#form = createSettingsForm<RewardDraft>({
      fields: this.#fields,
      texts,
      button: { label: 'Save alert', kind: 'primary' },
      actions: [this.#reset],
      save: async (draft) => {
        // Put together before the first wait, so it stays with the reward that was open when
        // saving began. The form's values go last and win over the card's; what the form has no
        // field for is kept.
        const saved = { ...channelPointDraft(this.#card!), ...draft }
        // The media go first: if saving them fails, the error ends the save here and the reward's
        // setting is not written.
        if (this.#editsMedia) await options.desk().editor.saveEdits()
        return book.save(saved)
      },
      look: () => book.load(),
      // The switch picks the first sentence, for the sample or for an alert that is off; the
      // second one is the same in both cases.
      adapt: ({ enabled }) => setText(this.#note, `${enabled ? texts.sample : texts.off} ${texts.alone}`),
    })
    this.#fields.graphicStyle.root.append(this.#lookHint)
    this.root = this.#createRoot()
    options.desk().book.changed.add(() => options.moved())
    // What was just chosen is meant to be seen; only a sound is meant to be heard.
    for (const [name, field] of Object.entries(this.#fields)) {
      if (name !== 'readAloud') field.root.addEventListener('change', () => this.#play(name === 'sound'))
    }
  }

  /** The reward's key; empty while it is closed. */
  get open(): string {
    return this.#card?.key ?? ''
  }

  /** Whatever was not saved of another reward is gone. */
  edit(next: ChannelPointCard): void {
    if (!this.#options.book.creator) return
    // Remembered only when the focus comes from outside. Going from one reward to the next inside
    // the editor, or reopening after a reset, keeps the way back to the first opener.
    if (!this.root.contains(document.activeElement)) this.#focusOpener = rememberFocus()
    this.#visit += 1
    this.#card = next
    this.#creator = this.#options.book.creator
    // The media editor may still be open on the former reward, so it is closed before the new one
    // is drawn.
    this.#closeMedia()
    this.#preview.clear()
    this.#preview.open()
    // Has to come before scrolling and focusing, because the section is hidden until it is drawn
    // with a card.
    this.render()
    this.#options.moved()
    this.root.scrollIntoView({ block: 'nearest' })
    this.#heading.focus({ preventScroll: true })
  }

  close(): void {
    if (!this.#card) return
    // Asked before `render` hides the section, since a hidden element loses the focus. If the
    // focus was elsewhere, it is left there.
    const hadFocus = this.root.contains(document.activeElement)
    this.#visit += 1
    // Cleared before `render`, which would otherwise find the former creator's card again and call
    // `close` once more without end.
    this.#card = undefined
    this.#closeMedia()
    this.#preview.clear()
    this.render()
    this.#options.moved()
    if (hadFocus) this.#focusOpener()
  }

  render(): void {
    const { book } = this.#options
    // A reward belongs to the creator it was opened for, so a change of creator closes it and its
    // unsaved edits go.
    if (this.#card && book.creator !== this.#creator) {
      this.close()
      return
    }
    show(this.root, this.#card !== undefined)
    if (!this.#card) return
    // Whoever loads the rewards again sees what was kept, and needs no word about a failed save.
    if (this.#loading && !book.loading && !book.trouble) this.#form.say('')
    this.#loading = book.loading
    // A reward that is in no list any more keeps its editor until the creator closes it.
    this.#card = book.cards.find(({ key }) => key === this.#card?.key) ?? this.#card
    const { provider, title, image, saved } = this.#card
    setText(this.#platform, `${providerNames[provider]} reward`.toUpperCase())
    setText(this.#heading, title)
    // Kick comes first, whatever picture the card has. For the other platforms the hint depends on
    // whether there is a picture.
    setText(this.#lookHint, provider === 'kick' ? kickLookNote : image ? texts.twitchIcon : texts.noIcon)
    setText(this.#media, this.ownMedia(this.#card) || texts.noMedia)
    // Without a saved alert the reward uses the default already, and there is nothing to reset.
    setFlag(this.#reset, 'disabled', !saved || this.#busy)
    this.#form.update({
      creator: book.creator,
      subject: String(this.#visit),
      settings: channelPointDraft(this.#card),
      locked: this.#busy ? (Object.keys(this.#fields) as (keyof RewardDraft)[]) : [],
    })
  }

  #createRoot(): HTMLElement {
    const { enabled, template, sound, graphicStyle, readAloud } = this.#fields
    const media = element(
      'div',
      { class: 'rewardMedia' },
      element('strong', { text: 'Your own sound and picture' }),
      this.#media,
      createButton(texts.ownMedia, 'secondary', () => this.#chooseMedia()),
    )
    const fields = [enabled, template, sound, graphicStyle].map(({ root }) => root)
    return element(
      'section',
      { class: 'card alertEditor', 'aria-labelledby': this.#heading.id, hidden: true },
      element(
        'header',
        { class: 'cardHead' },
        element('div', {}, this.#platform, this.#heading),
        createButton('Close', 'quiet', () => this.close(), { 'data-action': 'close' }),
      ),
      element(
        'div',
        { class: 'alertEditorColumns' },
        element('div', { class: 'alertFields' }, ...fields, media, readAloud.root),
        element(
          'div',
          { class: 'alertStagePart' },
          this.#preview.root,
          element(
            'div',
            { class: 'actions' },
            createButton('Preview', 'secondary', () => this.#play()),
          ),
          this.#note,
        ),
      ),
      this.#mediaSlot,
      this.#form.foot,
    )
  }

  #config(): LocalAlertConfig {
    // Until the desk's book has a configuration, a normalized default stands in, so summary and
    // preview work from the start.
    return this.#options.desk().book.config ?? normalizeLocalAlertConfig(undefined)
  }

  /** Which sound and picture of the creator's own a reward plays; empty without any. */
  ownMedia(card: ChannelPointCard): string {
    const { rules, assets } = this.#config()
    return mediaSummary(savedAlert(rewardTarget(card), rules), assets, '')
  }

  /**
   * The desk has one media editor. It counts as borrowed only while it sits in this slot; opened
   * for another alert elsewhere, it is neither saved nor closed from here.
   */
  get #editsMedia(): boolean {
    return this.#options.desk().editor.root.parentElement === this.#mediaSlot
  }

  #chooseMedia(): void {
    if (this.#card) this.#options.desk().editor.open(rewardTarget(this.#card), this.#mediaSlot)
  }

  #closeMedia(): void {
    if (this.#editsMedia) this.#options.desk().editor.close()
  }

  #play(aloud = true): void {
    const { draft } = this.#form
    if (!this.#card || !draft) return
    // The form's current values lie over the card's, so the preview plays edits that aren't saved
    // yet.
    const alert = rewardSample(this.#card, { ...channelPointDraft(this.#card), ...draft }, this.#config())
    // A muted preview needs both: no volume, and no sound from a video.
    this.#preview.play({ alert: aloud ? alert : { ...alert, volume: 0, videoSoundEnabled: false } })
  }

  async #resetAlert(): Promise<void> {
    if (!this.#card?.saved || this.#busy) return
    const { book, gone } = this.#options
    // Held before the wait, because the open reward may change or go while the reset runs.
    const [mine, { key }] = [this.#visit, this.#card]
    this.#busy = true
    this.render()
    this.#form.say(texts.resetting)
    const failure = await book.reset(this.#card).then(
      () => '',
      (error) => friendlyBridgeError(error, texts.notReset),
    )
    this.#busy = false
    // Another reward was opened, or this one closed, in the meantime. Drawing once more frees the
    // fields and the button, but the result isn't told there.
    if (mine !== this.#visit) return this.render()
    if (failure) {
      this.render()
      return this.#form.say(failure, 'bad')
    }
    // A reward may have been in the list only through its saved alert. With that gone it has no
    // card, so the editor closes and `gone` says why.
    const next = book.cards.find((known) => known.key === key)
    if (!next) {
      this.close()
      return gone()
    }
    // Opens the reward as a new visit, so the form starts from the default alert and not from the
    // edits before the reset. The message follows, once that visit is drawn.
    this.edit(next)
    this.#form.say(texts.reset, 'good')
  }
}

/*
 * Runs the form in which one alert at a time is edited, tried, saved, reset or deleted. Opening it
 * stores a copied target and raises the visit number; `#update` then draws the parts from the
 * target, the book and the form, and does so again when the book changes. Edits go through `#save`
 * to the book, and are laid over the saved rule for the trial. Adding a file and removing the
 * alert go through `#work`, one at a time. Target or visit is compared after such waits, so that a
 * late answer leaves another alert alone.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import {
  createButton,
  createSettingsForm,
  element,
  enter,
  rememberFocus,
  type SettingsForm,
  type StatusLine,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { GiftField } from '../../../chat/tiktok/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { FROM_THE_NEXT } from '../../../stream/overlay-projects/on-air.ts'
import { GiftSizeEditor } from '../../stream-events/window/index.ts'
import { alertCards } from '../alert-cards.ts'
import {
  eventKey,
  eventOf,
  hasOwnName,
  type QuickDraft,
  type QuickTarget,
  quickChanges,
  quickDraft,
  quickEdits,
  quickStart,
  quickTargetOf,
  savedAlert,
  tiktokGiftPictureApplies,
  tiktokGiftPictureChoice,
} from '../alert-draft.ts'
import { alertSaveFeedback } from '../alert-save-feedback.ts'
import { alertSummary, withoutOwnMedia } from '../alert-summary.ts'
import {
  isGeneralAlert,
  type LocalAlertAsset,
  type LocalAlertConfig,
  type LocalAlertRule,
  normalizeLocalAlertConfig,
} from '../local-alert-config.ts'
import { type AlertBook, unpaired } from './alert-book.ts'
import { type AlertFields, createAlertFields } from './alert-editor-fields.ts'
import { AlertTrial } from './alert-trial.ts'

export interface AlertEditorOptions {
  overlayOrigin: string
  book: AlertBook
  editing: Editing
  /** For the name of an alert that the creator added. */
  name: GiftField
  tiktokDirect(): boolean
  samplePlatform(): PlatformId
  /** Plays the saved alert on stream. */
  test(rule: LocalAlertRule, say: StatusLine['say']): void
  /** Runs when it was opened on an alert or closed. */
  moved(): void
  /** The assistant's own stream runs, and keeps the alerts that it began with. */
  onAir(): boolean
}

/**
 * Compared with the event in the draft, to offer gifts as names only while a TikTok gift is
 * chosen.
 */
const TIKTOK_GIFT = eventKey({ platform: 'tiktok', eventType: 'gift' })

/**
 * Stands in while the book has no config, so that rules and assets can be read without a check.
 * Whoever must know whether the alerts are loaded asks `book.config` itself.
 */
const nothing = normalizeLocalAlertConfig(undefined)

const texts = {
  unpaired,
  loading: 'Loading your alerts…',
  saved: 'Saved. Your alert uses this from the next event.',
  notSaved: 'Could not save this alert. Your saved alert is unchanged.',
  fresh: 'This alert is not customized yet. Choose a sound or picture, then Save.',
  notRemoved: 'Could not change this alert. Your saved alert is unchanged.',
  notAdded: 'Could not add this file. Your saved alert is unchanged.',
  confirm: 'Choose Confirm delete to remove this alert. Its sound and picture files stay on this computer.',
  saveFirst: 'Save this alert before testing. The test can appear on your broadcast.',
  asSaved: 'It plays what is saved, without your changes.',
} as const

/** The one place in which an alert is changed, wherever it was opened from. */
export class AlertEditor {
  readonly root: HTMLElement
  readonly #options: AlertEditorOptions
  readonly #fields: AlertFields
  readonly #trial: AlertTrial
  readonly #form: SettingsForm<QuickDraft>
  readonly #sizes: GiftSizeEditor
  readonly #eyebrow = element('p', { class: 'alertEyebrow caption' })
  readonly #heading = element('h3', { id: 'alertQuickTitle', tabIndex: -1 })
  readonly #summary = element('p', { class: 'caption', 'data-aq-summary': '' })
  readonly #remove = createButton('Reset', 'quiet', () => void this.#removeRule())
  readonly #more = createButton('Advanced options', 'secondary', () => this.#showAll(!this.#full))
  /** Event and name, which only alerts of the creator's own have, and what few need. */
  readonly #own: HTMLElement
  readonly #extras: HTMLElement
  /**
   * Its identity counts: `#save` and `#removeRule` compare the object after waiting. A save
   * therefore changes it in place, while opening puts a new one here.
   */
  #target: QuickTarget | undefined
  /** Rises each time it is opened. */
  #visit = 0
  /** Leads back to what it was opened with. */
  #focusOpener = () => {}
  /**
   * Set while a file is added or the alert is removed. It locks all fields and the remove button,
   * and `#work` turns down a second task.
   */
  #busy = false
  /** The service may give the alert another id. */
  #saving = false
  /**
   * True between the first and the second press of Delete. Opening an alert takes it back, so a
   * confirmation can't carry over to the next one.
   */
  #confirming = false
  #full = false
  /**
   * What the name field was last told, so that it is told again only when the answer changes.
   */
  #gifts = false

  /**
   * The order matters: the form needs the fields, and the root needs the form's foot, the trial,
   * the sizes and the extras. The callbacks may name parts that are built later, because they look
   * them up when they run.
   */
  constructor(options: AlertEditorOptions) {
    const { overlayOrigin, book, editing, name } = options
    this.#options = options
    this.#fields = createAlertFields({ overlayOrigin, name, addFile: (kind) => void this.#addFile(kind) })
    this.#form = this.#createForm()
    this.#trial = new AlertTrial({
      overlayOrigin,
      editing,
      samplePlatform: options.samplePlatform(),
      alert: () => this.#draftNow(),
      config: () => this.#config,
      say: (sentence, state) => this.#form.say(sentence, state),
      testOnStream: () => this.#testOnStream(),
    })
    this.#sizes = this.#createSizes()
    this.#own = element('div', { class: 'alertFields' }, this.#fields.event.root, name.root)
    this.#extras = element('div', { class: 'alertFields' }, this.#own, this.#fields.audioStartSeconds.root)
    this.root = this.#createRoot()
    this.#letSoundsBeHeard()
    book.changed.add(() => this.#update())
    this.#followDesign()
  }

  /** Nothing while it is closed. */
  get target(): QuickTarget | undefined {
    return this.#target
  }

  /** Opens it on an alert, within `place`. Whatever was not saved of another alert is gone. */
  open(next: QuickTarget, place: HTMLElement): void {
    // Opening a second alert from within the editor keeps the first opener. Otherwise closing
    // would try to put the focus on something inside the editor that was just hidden.
    if (!this.root.contains(document.activeElement)) this.#focusOpener = rememberFocus()
    this.stand(place)
    // A copy, since saving and a deletion elsewhere write into it, and the caller's target must
    // stay as it was.
    this.#target = { ...next }
    this.#visit += 1
    this.#confirming = false
    this.#entitle(next)
    this.#trial.forgetGuidance()
    this.#update()
    this.#options.moved()
    this.#trial.open()
    // Waits for the next frame, when the editor is shown and has its height. In a window 1000
    // pixels high, an editor of 700 is scrolled just into view, while one of 900 is aligned at its
    // top. The focus must not scroll again after that.
    requestAnimationFrame(() => {
      const fits = this.root.offsetHeight < innerHeight * 0.8
      this.root.scrollIntoView({ block: fits ? 'nearest' : 'start' })
      this.#heading.focus({ preventScroll: true })
    })
  }

  /** Moves it as it is. */
  stand(place: HTMLElement): void {
    if (this.root.parentElement === place) return
    // A frame that is moved loads anew.
    this.#trial.clear()
    place.append(this.root)
    if (this.#target) this.#trial.open()
  }

  close(): void {
    // Asked before `#update` hides the root, because a hidden element can't keep the focus.
    const hadFocus = this.root.contains(document.activeElement)
    this.#target = undefined
    // Raised on closing too, so that a file still being added, or a failure still to come, finds
    // another visit and says nothing here.
    this.#visit += 1
    this.#trial.clear()
    this.#update()
    this.#options.moved()
    if (hadFocus) this.#focusOpener()
  }

  /** Saves what was changed and not saved, for whoever has a button for more than this alert. Throws why it can't. */
  async saveEdits(): Promise<void> {
    // With no alert open there is no rule, the edits stay empty and nothing is sent. An error from
    // `#save` reaches the caller already worded for the creator.
    const rule = this.#ruleNow()
    const edits = rule ? this.#unsaved(rule) : {}
    if (Object.keys(edits).length > 0) await this.#save(edits)
  }

  get #config(): LocalAlertConfig {
    return this.#options.book.config ?? nothing
  }

  #savedRule(): LocalAlertRule | undefined {
    // Undefined both while the editor is closed and while the alert has never been saved.
    return this.#target && savedAlert(this.#target, this.#config.rules)
  }

  /** The alert as it is saved, or as it would begin. */
  #ruleNow(): LocalAlertRule | undefined {
    return this.#target && (this.#savedRule() ?? quickStart(this.#target))
  }

  #createForm(): SettingsForm<QuickDraft> {
    return createSettingsForm<QuickDraft>({
      fields: this.#fields,
      texts: {
        ...texts,
        // Asked at the time of the message, since the stream may have started after the form was
        // built.
        saved: () => (this.#options.onAir() ? `Saved. ${FROM_THE_NEXT}` : texts.saved),
        standing: () => (this.#savedRule() ? '' : texts.fresh),
      },
      button: { label: 'Save', kind: 'primary' },
      actions: [this.#more, this.#remove],
      save: (_settings, _creator, edits) => this.#save(edits),
      adapt: (draft) => this.#adapt(draft),
    })
  }

  #createSizes(): GiftSizeEditor {
    const { book, tiktokDirect } = this.#options
    return new GiftSizeEditor({
      // A new alert gets its id with its first save, and is the same alert still.
      rule: () => this.#target && { ...this.#ruleNow(), id: String(this.#visit) },
      assets: () => this.#config.assets,
      paired: () => book.connected,
      tiktokDirect,
      addFile: (kind) => book.addFile(kind),
      save: async (giftRanges) => {
        // Sends the ranges alone, so other edits in the form stay unsaved.
        if (this.#target) await book.edit(quickStart(this.#target), { giftRanges })
      },
      // A size is tried with its smallest amount: one that begins at 100 is played as a gift of
      // 100.
      preview: ({ minimum }) => this.#trial.play({ amount: minimum }),
    })
  }

  #createRoot(): HTMLElement {
    const { soundAssetId, visualAssetId, videoSoundEnabled, volume, durationSeconds, decoration } = this.#fields
    const head = element(
      'header',
      { class: 'cardHead' },
      element('div', {}, this.#eyebrow, this.#heading),
      createButton('Close', 'quiet', () => this.close(), { 'data-aq-close': '' }),
    )
    const choices = element(
      'div',
      { class: 'alertFields' },
      soundAssetId.root,
      visualAssetId.root,
      videoSoundEnabled.root,
      element('div', { class: 'fieldRow' }, volume.root, durationSeconds.root),
      this.#extras,
      decoration.root,
      this.#sizes.root,
    )
    return element(
      'section',
      { class: 'card alertEditor', 'aria-labelledby': this.#heading.id, hidden: true },
      head,
      element('div', { class: 'alertEditorColumns' }, choices, this.#trial.root),
      this.#summary,
      this.#form.foot,
    )
  }

  /** The sound that was just picked is meant to be heard. */
  #letSoundsBeHeard(): void {
    const { soundAssetId, videoSoundEnabled } = this.#fields
    soundAssetId.root.addEventListener('change', () => {
      // A video's own sound takes the place of the chosen one, so picking a sound turns it off.
      // Going back to no sound leaves the toggle as it is.
      if (!soundAssetId.read() || !videoSoundEnabled.read()) return
      enter(videoSoundEnabled, false)
    })
  }

  #followDesign(): void {
    const { editing } = this.#options
    let design: unknown
    editing.onChange(() => {
      // The design counts as undefined until the project is ready. It is compared by reference and
      // remembered even while the editor is closed; opening draws everything anyway.
      const next = editing.ready ? editing.layout.design : undefined
      if (this.#target && next !== design) this.#update()
      design = next
    })
  }

  async #save(edits: Partial<QuickDraft>): Promise<void> {
    const edited = this.#target
    if (!edited) return
    const changes = quickChanges(edited, edits)
    // The gift id belongs to the name and the event. When either changes it is sent along, empty
    // if no gift stands behind the name, so that the former gift's id doesn't stay with a new
    // name.
    if (edits.detail !== undefined || edits.event !== undefined) {
      changes.giftId = this.#fields.detail.gift?.giftId ?? ''
    }
    // Keeps `#followDeletion` from taking an alert whose id changes during the save for one that
    // was deleted.
    this.#saving = true
    let giftRanges: LocalAlertRule['giftRanges']
    try {
      // Stands inside the `try`, so that an error from the sizes is worded the same way as one
      // from the book.
      giftRanges = this.#sizes.written()
      await this.#options.book.edit(quickStart(edited), { ...changes, ...(giftRanges && { giftRanges }) })
    } catch (error) {
      throw new Error(alertSaveFeedback(error))
    } finally {
      this.#saving = false
    }
    // The save itself went through, but another alert is open by now or none is. Its sizes and
    // title must stay untouched.
    if (this.#target !== edited) return
    if (giftRanges) this.#sizes.finish()
    // Event and name may just have changed, so the target takes them over before `#savedRule`
    // searches with it. The visit stays the same, since this is still the alert that was opened.
    const { platform = edited.platform, eventType = edited.eventType, detail = edited.detail } = changes
    Object.assign(edited, { platform, eventType, detail })
    const rule = this.#savedRule()
    if (!rule) return
    Object.assign(edited, { ruleId: rule.id }, quickTargetOf(rule, alertCards(this.#config)))
    this.#entitle(edited)
    this.#options.moved()
  }

  #adapt(draft: QuickDraft): void {
    const { visualAssetId, videoSoundEnabled, decoration } = this.#fields
    const rule = this.#ruleNow()
    // The gift picture can be chosen only for events it applies to. When the creator switches from
    // a gift to a follow, the choice falls back to the saved file, or to none.
    const hasGiftPicture = tiktokGiftPictureApplies(eventOf(draft.event))
    if (draft.visualAssetId === tiktokGiftPictureChoice && !hasGiftPicture) {
      // The alert's own picture stands behind it.
      enter(visualAssetId, rule?.visualAssetId ?? '')
      return
    }
    if (rule) this.#offerMedia(rule, hasGiftPicture)
    const { editing } = this.#options
    const visual = this.#config.assets.find(({ id }) => id === draft.visualAssetId)
    show(videoSoundEnabled.root, visual?.mimeType.startsWith('video/') === true)
    this.#offerGifts(draft.event === TIKTOK_GIFT)
    decoration.offer(editing.ready ? editing.layout.design : undefined, draft.visualAssetId !== '')
    this.#trial.offerMoments(decoration.on)
    setText(this.#summary, alertSummary(draft, this.#config.assets, decoration.on))
  }

  #offerGifts(offered: boolean): void {
    if (offered === this.#gifts) return
    this.#gifts = offered
    this.#fields.detail.offerGifts(offered)
  }

  #entitle({ eyebrow, title }: QuickTarget): void {
    setText(this.#eyebrow, eyebrow)
    setText(this.#heading, title)
  }

  /** What the alert shows or plays without a choice of its own. */
  #offerMedia(rule: LocalAlertRule, hasGiftPicture: boolean): void {
    const config = this.#config
    // Worked out anew for each draft, because the empty choice is labelled with what plays or
    // shows in its place.
    const without = withoutOwnMedia(rule, config)
    this.#fields.soundAssetId.offer(config, without.sound)
    const special = hasGiftPicture ? [{ id: tiktokGiftPictureChoice, name: 'TikTok gift picture (received gift)' }] : []
    this.#fields.visualAssetId.offer(config, without.picture, special)
  }

  /** An alert that was deleted elsewhere isn't brought back by a form that is still open. */
  #followDeletion(): void {
    const target = this.#target
    // An alert without an id was never saved, and a general one is exempt. A book without a config
    // has not loaded yet, which says nothing about deletion.
    if (!target?.ruleId || isGeneralAlert({ id: target.ruleId }) || !this.#options.book.config) return
    if (this.#saving || this.#savedRule()) return
    // A built-in alert still exists without a saved rule, so it stays open and begins anew under a
    // new visit. One of the creator's own has nothing left to edit.
    if (target.builtIn) {
      target.ruleId = ''
      this.#visit += 1
    } else this.close()
  }

  #update(): void {
    // Comes first, since it may clear the id or close the editor. Target and rule are read only
    // afterwards.
    this.#followDeletion()
    const { book } = this.#options
    const target = this.#target
    const rule = this.#ruleNow()
    show(this.root, target !== undefined)
    if (!target || !rule) return
    // The visit serves as the subject, so the same alert opened twice counts as two. Settings stay
    // undefined until the book has loaded, and all fields are locked while a task runs or the
    // connection is missing.
    this.#form.update({
      creator: book.creator,
      connected: book.connected,
      subject: String(this.#visit),
      settings: book.config && quickDraft(rule),
      locked: this.#busy || !book.connected ? (Object.keys(this.#fields) as (keyof QuickDraft)[]) : [],
    })
    this.#sizes.render()
    this.#trial.allowTest(this.#obstacle)
    this.#drawActions(target)
    this.#drawParts(target)
  }

  /** Why nothing can be saved or sent now. */
  get #obstacle(): string {
    // A missing connection is named before missing alerts, as nothing can load without it.
    const { connected, config } = this.#options.book
    if (!connected) return texts.unpaired
    return config ? '' : texts.loading
  }

  #drawActions({ builtIn }: QuickTarget): void {
    const remove = this.#confirming ? 'Confirm delete' : 'Delete'
    setText(this.#remove, builtIn ? 'Reset' : remove)
    show(this.#remove, this.#savedRule() !== undefined)
    setFlag(this.#remove, 'disabled', this.#busy || !this.#options.book.connected)
    setAttribute(this.#more, 'aria-expanded', String(this.#full))
  }

  #drawParts(target: QuickTarget): void {
    const { visualAssetId, decoration } = this.#fields
    // An alert for the points wheel has neither a picture nor a decoration to choose.
    for (const field of [visualAssetId, decoration]) show(field.root, target.eventType !== 'points-wheel')
    this.#trial.offerPlatforms(target)
    show(this.#extras, this.#full)
    show(this.#own, hasOwnName(target))
  }

  #showAll(all: boolean): void {
    this.#full = all
    this.#update()
  }

  /** With what the creator has changed and not saved. */
  #draftNow(): LocalAlertRule | undefined {
    const rule = this.#ruleNow()
    if (!this.#target || !rule) return undefined
    // Later values win: the saved rule, or the start of a new one, lies beneath the unsaved
    // changes. A rule with volume 50 and a slider at 80 is tried at 80.
    return { ...rule, ...quickChanges(this.#target, this.#unsaved(rule)) } as LocalAlertRule
  }

  #unsaved(rule: LocalAlertRule): Partial<QuickDraft> {
    const { draft } = this.#form
    return draft ? quickEdits(quickDraft(rule), draft) : {}
  }

  #testOnStream(): void {
    // A built-in alert plays something also before anything is chosen for it.
    const rule = this.#target?.builtIn ? this.#ruleNow() : this.#savedRule()
    // Here only an alert of the creator's own that was never saved has no rule.
    if (!rule) {
      this.#form.say(texts.saveFirst, 'waiting')
      return
    }
    const isEdited = Object.keys(this.#unsaved(rule)).length > 0
    // This one flag comes from the draft, the rest from the rule. By it the desk decides whether a
    // sample gift with a picture is sent.
    const { useTikTokGiftImage = false } = this.#draftNow() ?? rule
    this.#options.test({ ...rule, useTikTokGiftImage }, (sentence, state) =>
      this.#form.say(isEdited && state === 'good' ? `${sentence} ${texts.asSaved}` : sentence, state),
    )
  }

  /** Does something that changes more than the form, and says how it went unless another alert is open by then. */
  async #work(task: () => Promise<void>, failure: string): Promise<void> {
    // A second task is dropped, not queued.
    if (this.#busy) return
    const opened = this.#visit
    this.#busy = true
    this.#update()
    try {
      await task()
    } catch (error) {
      if (opened === this.#visit) this.#form.say(friendlyBridgeError(error, failure), 'bad')
    } finally {
      this.#busy = false
      this.#update()
    }
  }

  #addFile(kind: LocalAlertAsset['kind']): Promise<void> {
    const opened = this.#visit
    return this.#work(async () => {
      const asset = await this.#options.book.addFile(kind)
      // Nothing was added, or the editor has moved on. In the latter case the file is in the book
      // all the same, but isn't chosen for the alert that is open now.
      if (!asset || opened !== this.#visit) return
      // Ends the lock early: the fields are disabled while busy, and the new file is to be entered
      // in one that is open again. `#work` clears the flag once more at the end.
      this.#busy = false
      this.#update()
      const field = kind === 'sound' ? this.#fields.soundAssetId : this.#fields.visualAssetId
      enter(field, asset.id)
      this.#form.say(`${asset.name} added. Save to use it for this alert.`, 'waiting')
    }, texts.notAdded)
  }

  async #removeRule(): Promise<void> {
    const removed = this.#target
    const rule = this.#savedRule()
    if (!removed || !rule || this.#busy) return
    // Deleting takes two presses, the first of which only changes the label and asks. A built-in
    // alert can be reset at once, because its default remains.
    if (!removed.builtIn && !this.#confirming) {
      this.#confirming = true
      this.#update()
      this.#form.say(texts.confirm, 'waiting')
      return
    }
    this.#confirming = false
    this.#form.say(removed.builtIn ? 'Resetting…' : 'Deleting…')
    await this.#work(async () => {
      await this.#options.book.remove(rule.id)
      if (this.#target !== removed) return
      if (!removed.builtIn) return this.close()
      // A new visit makes the form start over from the default instead of keeping the removed
      // values as a draft.
      this.#visit += 1
      this.#update()
      this.#form.say('Reset. This alert uses its default again.', 'good')
    }, texts.notRemoved)
  }
}

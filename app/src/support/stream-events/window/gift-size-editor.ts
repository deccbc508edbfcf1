/*
 * Draws the size ranges of one gift alert and the form that adds or changes one of them. The
 * ranges aren't kept here: each render asks the host for the alert again, and a change goes out as
 * a whole new list through the host's save. Both saving the form and deleting a row pass through
 * one method, which locks the buttons, waits for the host and draws again. Because the creator can
 * turn to another alert during such a wait, the id of the alert shown is compared afterwards,
 * before the form or the status line is touched.
 */
import './gift-size-editor.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createField,
  createNumberField,
  createSelect,
  createStatusLine,
  element,
  optionsOf,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  type GiftRange,
  type GiftRangePlatform,
  type GiftTrigger,
  giftRangeLabel,
  giftRangeLimit,
  giftRangeMaximumAmount,
  giftRangePlatform,
  giftRangesUnavailable,
  giftRangeUnits,
  normalizeGiftRanges,
} from '../gift-ranges.ts'

interface SizedRule extends GiftTrigger {
  id: string
  giftRanges?: GiftRange[]
}

interface SizeMedium {
  id: string
  kind: 'sound' | 'visual'
  name: string
}

export interface GiftSizeEditorHost {
  /** The alert whose sizes are edited; nothing while none is open. */
  rule(): SizedRule | undefined
  assets(): readonly SizeMedium[]
  /**
   * While this is false, adding, editing, deleting and saving are disabled; Preview still works.
   */
  paired(): boolean
  /** Lets the creator add a file of their own; nothing when they choose none. */
  addFile(kind: SizeMedium['kind']): Promise<SizeMedium | undefined>
  /** Once it settles, `rule` answers with what is saved. */
  save(ranges: GiftRange[]): Promise<void>
  /** Plays a gift of that size for the creator alone. */
  preview(range: GiftRange): void
  tiktokDirect?(): boolean
}

/**
 * Each text starts with a space because it is put straight after the first sentence of the
 * introduction. Platforms without an entry add nothing.
 */
const dollarHelp: Partial<Record<GiftRangePlatform, string>> = {
  youtube: ' Use whole dollars: 5 to 9 covers US$5.00 to US$9.99. Super Chats paid in another currency use this alert.',
  rumble: ' Use whole dollars: 5 to 9 covers $5.00 to $9.99.',
}

const introduction = (platform: GiftRangePlatform) =>
  `Give bigger gifts their own sound and picture, by ${giftRangeUnits[platform].many}.${dollarHelp[platform] ?? ''} Amounts no range covers use this alert's own sound and picture. Size ranges work in Tavrin for Windows; Tavrin Sprig plays this alert for every amount.`

const limits = { least: 1, most: giftRangeMaximumAmount }

const saved = "Size range saved. Amounts no range covers use this alert's own sound and picture."

const notSaved = 'Could not save the size ranges. Your saved alert is unchanged.'
const notAdded = 'Could not add this file. Your saved alert is unchanged.'

const ownMedia = { sound: "Use this alert's sound", visual: "Use this alert's picture" } as const

/** Lets bigger gifts bring a sound and a picture of their own. It shows for a platform's own gift alert alone. */
export class GiftSizeEditor {
  readonly root: HTMLElement
  readonly #host: GiftSizeEditorHost
  readonly #help = element('p', { class: 'help' })
  readonly #list = element('ul', { class: 'rows' })
  /**
   * -1 is no place in the list, so the form opens empty and its range is appended on saving.
   */
  readonly #add = createButton('Add a size range', 'secondary', () => this.#open(-1))
  readonly #from = createNumberField('From', limits)
  readonly #to = createNumberField('Up to (empty: no upper amount)', limits)
  readonly #media = { sound: createSelect([], () => {}), visual: createSelect([], () => {}) }
  readonly #addFile = {
    sound: this.#createFileButton('sound', 'Add a sound…'),
    visual: this.#createFileButton('visual', 'Add a picture…'),
  }
  readonly #save = createButton('Save range', 'secondary', () => void this.#saveForm())
  /**
   * Has to stay below the fields, selects and buttons that it puts into the form, as class fields
   * are set in the order they are written.
   */
  readonly #form = this.#createForm()
  readonly #status = createStatusLine()
  /** The range that the form is open on; -1 for a new one. */
  #editing = -1
  /**
   * True while a save is under way. It counts for the buttons only once they are drawn again, so a
   * render follows each change of it.
   */
  #busy = false
  /** What the form held when it was opened. */
  #untouched: GiftRange | undefined
  /** The id of the alert whose sizes are shown; empty for one without sizes. */
  #shown = ''

  constructor(host: GiftSizeEditorHost) {
    this.#host = host
    this.root = element(
      'section',
      { class: 'giftSizes', 'aria-label': 'Gift sizes' },
      ...[element('h4', { text: 'Gift sizes' }), this.#help, this.#list, this.#add, this.#form, this.#status.root],
    )
    this.render()
  }

  /** Shows what the host answers now. */
  render(): void {
    const rule = this.#host.rule()
    const platform = giftRangePlatform(rule)
    show(this.root, platform !== undefined)
    const shown = rule && platform ? rule.id : ''
    // Another alert, or none with sizes, makes the open form and the last message meaningless. For
    // the same alert both survive a render, so what is half written isn't lost.
    if (this.#shown !== shown) {
      this.#shown = shown
      this.#close()
      this.#status.say('')
    }
    if (!rule || !platform) return
    const notice = giftRangesUnavailable(platform, { tiktokDirect: this.#host.tiktokDirect?.() === true })
    // With a notice, ranges can't be added or edited, but the saved ones stay listed and can still
    // be deleted.
    if (notice) this.#close()
    setText(this.#help, notice || introduction(platform))
    this.#drawList(rule, platform, !notice)
    const locked = this.#busy || !this.#host.paired()
    show(this.#add, !notice)
    setFlag(this.#add, 'disabled', locked || (rule.giftRanges?.length ?? 0) >= giftRangeLimit)
    for (const button of [this.#save, ...Object.values(this.#addFile)]) setFlag(button, 'disabled', locked)
  }

  /** The ranges with the one that is being written; nothing while none is. Throws what is wrong with it. */
  written(): GiftRange[] | undefined {
    const rule = this.#host.rule()
    // Both sides come from the same reading method, so their keys have the same order and the
    // texts can be compared. Empty number fields read as NaN, which JSON writes as null, so a new
    // form that nobody touched counts as unchanged as well.
    if (!rule || this.#form.hidden || JSON.stringify(this.#read()) === JSON.stringify(this.#untouched)) return undefined
    return this.#withRead(rule)
  }

  /** What was being written is saved now. */
  finish(): void {
    // For a caller that took the written ranges and saved them itself; nothing is sent to the host
    // here.
    this.#close()
    this.#status.say(saved, 'good')
  }

  #createFileButton(kind: SizeMedium['kind'], label: string): HTMLButtonElement {
    return createButton(label, 'quiet', () => void this.#takeFile(kind))
  }

  #createForm(): HTMLElement {
    const sound = createField('Sound', this.#media.sound)
    const picture = createField('Picture', this.#media.visual)
    sound.append(this.#addFile.sound)
    picture.append(this.#addFile.visual)
    const cancel = createButton('Cancel', 'quiet', () => this.#cancel())
    return element(
      'div',
      { class: 'giftSizeForm', role: 'group', 'aria-label': 'Size range', hidden: true },
      element('div', { class: 'fieldRow' }, this.#from.root, this.#to.root, sound, picture),
      element('div', { class: 'actions' }, this.#save, cancel),
    )
  }

  #open(index: number): void {
    const rule = this.#host.rule()
    if (!rule) return
    this.#editing = index
    // For a new range the index is -1, which finds nothing, and every field below starts empty.
    const range = rule.giftRanges?.[index]
    this.#from.write(range?.minimum ?? Number.NaN)
    this.#to.write(range?.maximum ?? Number.NaN)
    this.#offer('sound', range?.soundAssetId)
    this.#offer('visual', range?.visualAssetId)
    // Read back from the form and not taken from the range: if a chosen file is gone, its select
    // has already fallen back to the alert's own, and that must not count as an edit.
    this.#untouched = this.#read()
    show(this.#form, true)
    this.#status.say('')
    this.#form.scrollIntoView({ block: 'nearest' })
    // The form must be visible by now, because a hidden field can't take the focus.
    this.#from.control.focus({ preventScroll: true })
  }

  #close(): void {
    this.#editing = -1
    show(this.#form, false)
  }

  #cancel(): void {
    this.#close()
    this.#status.say('')
    this.#add.focus()
  }

  #offer(kind: SizeMedium['kind'], chosen = ''): void {
    const select = this.#media[kind]
    // Asks for the files anew, so one that was just added can be chosen. The empty id stands for
    // the alert's own medium, also when the wanted file is no longer there.
    const choices = [{ id: '', name: ownMedia[kind] }, ...this.#host.assets().filter((asset) => asset.kind === kind)]
    select.replaceChildren(...optionsOf(choices))
    select.value = choices.some(({ id }) => id === chosen) ? chosen : ''
  }

  /** A new file is meant for the range that is open, and leaves the alert's own as it is. */
  async #takeFile(kind: SizeMedium['kind']): Promise<void> {
    const target = this.#shown
    // Adding a file can take long. If the form was closed or another alert is shown by then,
    // neither the select nor the status line changes.
    const isOpen = () => target === this.#shown && !this.#form.hidden
    try {
      const asset = await this.#host.addFile(kind)
      if (!asset || !isOpen()) return
      this.#offer(kind, asset.id)
      this.#status.say(`${asset.name} added. Save the range to use it.`, 'waiting')
    } catch (error) {
      if (isOpen()) this.#status.say(friendlyBridgeError(error, notAdded), 'bad')
    }
  }

  #read(): GiftRange {
    const { sound, visual } = this.#media
    // An empty field reads as NaN, and the range then has no maximum at all. Media are left out in
    // the same way when the alert's own are chosen.
    const maximum = this.#to.read()
    return {
      minimum: this.#from.read(),
      ...(!Number.isNaN(maximum) && { maximum }),
      ...(sound.value && { soundAssetId: sound.value }),
      ...(visual.value && { visualAssetId: visual.value }),
    }
  }

  #withRead({ giftRanges = [] }: SizedRule): GiftRange[] {
    // A copy, so that the host's alert stays as it is if the ranges turn out wrong or the save
    // fails.
    const ranges = [...giftRanges]
    // With three saved ranges, a new one goes to place 3, where there is nothing to replace, and
    // is appended; editing place 1 replaces the second.
    ranges.splice(this.#editing < 0 ? ranges.length : this.#editing, 1, this.#read())
    return normalizeGiftRanges(ranges).sort((one, other) => one.minimum - other.minimum)
  }

  async #saveForm(): Promise<void> {
    const rule = this.#host.rule()
    if (!rule) return
    try {
      // A failed save is told inside the method called here. The catch is for ranges that can't be
      // accepted, whose message is shown as it is.
      await this.#keep(this.#withRead(rule), saved)
    } catch (error) {
      this.#status.say((error as Error).message, 'bad')
    }
  }

  async #keep(ranges: GiftRange[], success: string): Promise<void> {
    if (this.#busy) return
    this.#busy = true
    this.render()
    this.#status.say('Saving…')
    // Taken after the render above, which may itself have moved on to another alert.
    const target = this.#shown
    try {
      await this.#host.save(ranges)
      if (target !== this.#shown) return
      // Only a successful save closes the form; after a failure the entries stay, to be tried
      // again.
      this.#close()
      this.#status.say(success, 'good')
    } catch (error) {
      if (target === this.#shown) this.#status.say(friendlyBridgeError(error, notSaved), 'bad')
    } finally {
      this.#busy = false
      // Unlocks the buttons and draws what the host answers now, whichever alert that is.
      this.render()
    }
  }

  #drawList({ giftRanges: ranges = [] }: SizedRule, platform: GiftRangePlatform, editable: boolean): void {
    const rows = ranges.map((range, index) => this.#createRow(range, index, platform, editable))
    const none = element('li', { class: 'help', text: 'No size ranges yet. Every amount uses this alert.' })
    this.#list.replaceChildren(...(rows.length > 0 ? rows : [none]))
  }

  #createRow(range: GiftRange, index: number, platform: GiftRangePlatform, editable: boolean): HTMLElement {
    const label = giftRangeLabel(range, platform)
    // Fixed when the row is drawn; the rows are built again on each render.
    const disabled = this.#busy || !this.#host.paired()
    const button = (name: string, press: () => void) =>
      createButton(name, 'quiet', press, { 'aria-label': `${name} ${label}`, disabled })
    // Leaves out the row by its place, from the ranges the alert has at the moment of the press.
    const others = () => (this.#host.rule()?.giftRanges ?? []).filter((_, other) => other !== index)
    return element(
      'li',
      { class: 'row' },
      element(
        'div',
        {},
        element('strong', { text: label }),
        element('div', { class: 'caption', text: this.#mediaWords(range) }),
      ),
      element(
        'div',
        { class: 'rowActions' },
        createButton('Preview', 'quiet', () => this.#host.preview(range), { 'aria-label': `Preview ${label}` }),
        editable ? button('Edit', () => this.#open(index)) : undefined,
        button('Delete', () => void this.#keep(others(), 'Size range deleted.')),
      ),
    )
  }

  #mediaWords({ soundAssetId, visualAssetId }: GiftRange): string {
    const assets = this.#host.assets()
    // No id means the alert's own medium; an id without a file is shown as missing, so the creator
    // can tell the two apart.
    const nameOf = (id: string | undefined, own: string) =>
      id ? (assets.find((asset) => asset.id === id)?.name ?? 'missing file') : own
    const sound = nameOf(soundAssetId, "This alert's sound")
    return `Sound: ${sound} · Picture: ${nameOf(visualAssetId, "This alert's picture")}`
  }
}

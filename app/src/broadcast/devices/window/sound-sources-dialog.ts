/*
 * Offers the audio inputs in a modal dialog, with a checkbox for each one found and a repair row
 * for each selected one that is not. Every draw reads inventory, selection and notice from the
 * desk, and handlers only ask the desk to select or reconnect. The selection itself is not stored
 * here, just the elements that show it. Drawing does nothing while the dialog is closed, so
 * opening comes before drawing.
 */
import {
  createButton,
  createSelect,
  createStatusLine,
  element,
  placeChildren,
  setFlag,
  setText,
} from '../../../base/page-tools/window/index.ts'
import { type BroadcastDevice, devicesOf, findDevice } from '../device-inventory.ts'
import type { MixerDesk } from './mixer-desk.ts'

const NOTHING = 'No audio sources found. Check device connections and Windows permissions.'

interface SoundChoice {
  readonly root: HTMLElement
  readonly input: HTMLInputElement
  readonly label: HTMLElement
}

/** Where a creator chooses what is heard, and replaces what is gone. */
export class SoundSourcesDialog {
  readonly #desk: MixerDesk
  readonly #list = element('div', { class: 'soundSources' })
  readonly #nothing = element('p', { class: 'help', text: NOTHING })
  readonly #status = createStatusLine()
  readonly #choices = new Map<string, SoundChoice>()
  /** What can be done about the sounds that are gone, and for which state that was drawn. */
  #missing: HTMLElement[] = []
  #missingFor = ''
  readonly #dialog: HTMLDialogElement

  constructor(desk: MixerDesk) {
    this.#desk = desk
    const title = element('h2', { id: 'soundSourcesTitle', text: 'Audio sources' })
    const help = 'Choose up to four. Nothing is heard before you start a preview, a recording or a stream.'
    this.#dialog = element(
      'dialog',
      { class: 'soundSourcesDialog', 'aria-labelledby': title.id },
      title,
      element('p', { class: 'help', text: help }),
      this.#list,
      // The panel behind it can't be read meanwhile.
      this.#status.root,
      element(
        'div',
        { class: 'dialogActions' },
        createButton('Done', 'primary', () => this.#dialog.close()),
      ),
    )
  }

  get root(): HTMLElement {
    return this.#dialog
  }

  open(): void {
    // `showModal` throws for a dialog outside the document, so that case is left out beforehand.
    if (!this.#dialog.isConnected || this.#dialog.open) return
    this.#dialog.showModal()
    // This has to follow `showModal`, because `draw` returns early while the dialog is closed.
    this.draw()
  }

  close(): void {
    if (this.#dialog.open) this.#dialog.close()
  }

  /** Leads to the choice that replaces the missing sound at that place of the selection. */
  focusMissing(place: number): void {
    // The place is an index into the selected ids, as `#createMissing` wrote it. If no row has it,
    // nothing gets focus.
    this.#list.querySelector<HTMLElement>(`[data-place="${place}"]`)?.focus()
  }

  /** What somebody is about to press stays where it is. */
  draw(): void {
    if (!this.#dialog.open) return
    const { inventory, notice } = this.#desk
    // The status line is told only of a changed notice, so repeated draws don't say the same words
    // again.
    if (this.#status.root.textContent !== notice) this.#status.say(notice)
    const sounds = devicesOf(inventory, 'audio-input')
    this.#drawMissing(sounds)
    // Repair rows come after the inputs that are present. The help text stands in only when both
    // groups are empty.
    const rows = [...sounds.map((sound) => this.#drawChoice(sound)), ...this.#missing]
    placeChildren(this.#list, rows.length > 0 ? rows : [this.#nothing])
  }

  #drawChoice({ id, label }: BroadcastDevice): HTMLElement {
    const { state, editable } = this.#desk
    // Rows are kept by device id, so an input that vanishes and returns gets its earlier checkbox
    // back.
    const choice = this.#choices.get(id) ?? this.#createChoice(id)
    this.#choices.set(id, choice)
    setText(choice.label, label)
    // The desk's selection overrides what the browser ticked by itself.
    choice.input.checked = state.selectedIds.includes(id)
    setFlag(choice.input, 'disabled', !editable)
    return choice.root
  }

  #createChoice(id: string): SoundChoice {
    const input = element('input', { type: 'checkbox' })
    const label = element('span')
    input.addEventListener('change', () => {
      // The id is taken out first, so ticking can't list it twice. With a and b selected, ticking
      // c gives a, b, c, and unticking a gives b.
      const others = this.#desk.state.selectedIds.filter((known) => known !== id)
      // What is refused is drawn as it was.
      this.#desk.select(input.checked ? [...others, id] : others)
    })
    return { root: element('label', { class: 'soundChoice' }, input, label), input, label }
  }

  #drawMissing(sounds: readonly BroadcastDevice[]): void {
    const { inventory, state, editable } = this.#desk
    // Repair rows are rebuilt only when inputs, selection or editability change. Otherwise the
    // same elements return, which keeps a replacement that is chosen but not yet connected.
    const drawnFor = JSON.stringify([sounds, state.selectedIds, editable])
    if (drawnFor === this.#missingFor) return
    this.#missingFor = drawnFor
    // `place` counts all selected ids, not just the missing ones: if a is present and b is gone, b
    // has place 1. Without an inventory, every selected id counts as missing.
    this.#missing = state.selectedIds.flatMap((id, place) =>
      inventory && findDevice(inventory, 'audio-input', id) ? [] : [this.#createMissing(id, place, sounds)],
    )
  }

  #createMissing(id: string, place: number, sounds: readonly BroadcastDevice[]): HTMLElement {
    const { state, editable } = this.#desk
    // An empty channel name also falls back to the numbered one, which counts from 1: place 1
    // becomes "Sound input 2".
    const name = state.channels.find((channel) => channel.id === id)?.name || `Sound input ${place + 1}`
    // An input that is already selected can't serve as a replacement.
    const free = sounds.filter((sound) => !state.selectedIds.includes(sound.id))
    // `choice` is declared further down, which works because it is read only when the button is
    // pressed.
    const connect = createButton('Reconnect input', 'secondary', () => this.#desk.reconnect(id, choice.value))
    const choice = createSelect(
      [{ value: '', label: 'Choose replacement input' }, ...free.map(({ id: value, label }) => ({ value, label }))],
      (value) => setFlag(connect, 'disabled', !value || !this.#desk.editable),
      { 'aria-label': `Reconnect ${name}`, 'data-place': String(place) },
    )
    // Nothing is chosen at first. The select's handler enables the button once a real value is
    // picked while the desk is editable.
    connect.disabled = true
    const remove = createButton('Remove unavailable saved source', 'quiet', () =>
      this.#desk.select(this.#desk.state.selectedIds.filter((known) => known !== id)),
    )
    remove.disabled = !editable
    const words = element('p', { text: `${name} is unavailable.` })
    return element('div', { class: 'missingSound' }, words, choice, connect, remove)
  }
}

import { createButton, createSelect, element, setFlag } from '../../../base/page-tools/window/index.ts'
import { type BroadcastDevice, devicesOf, findDevice } from '../device-inventory.ts'
import type { MixerDesk } from './mixer-desk.ts'

/** Where a creator chooses what is heard, and replaces what is gone. */
export class SoundSourcesDialog {
  readonly #desk: MixerDesk
  readonly #list = element('div', { class: 'soundSources' })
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
    this.draw()
    if (this.#dialog.isConnected && !this.#dialog.open) this.#dialog.showModal()
  }

  close(): void {
    if (this.#dialog.open) this.#dialog.close()
  }

  /** Leads to the choice that replaces the missing sound at that place of the selection. */
  focusMissing(place: number): void {
    this.#list.querySelector<HTMLElement>(`[data-place="${place}"]`)?.focus()
  }

  draw(): void {
    const { inventory, state } = this.#desk
    const sounds = devicesOf(inventory, 'audio-input')
    const missing = state.selectedIds.flatMap((id, place) =>
      inventory && findDevice(inventory, 'audio-input', id) ? [] : [this.#createMissing(id, place, sounds)],
    )
    const nothing = 'No audio sources found. Check device connections and Windows permissions.'
    const rows = [...sounds.map((sound) => this.#createChoice(sound)), ...missing]
    this.#list.replaceChildren(...(rows.length > 0 ? rows : [element('p', { class: 'help', text: nothing })]))
  }

  #createChoice({ id, label }: BroadcastDevice): HTMLElement {
    const { state, editable } = this.#desk
    const input = element('input', { type: 'checkbox', checked: state.selectedIds.includes(id), disabled: !editable })
    input.addEventListener('change', () => {
      const others = this.#desk.state.selectedIds.filter((known) => known !== id)
      if (!this.#desk.select(input.checked ? [...others, id] : others)) input.checked = !input.checked
    })
    return element('label', { class: 'soundChoice' }, input, element('span', { text: label }))
  }

  #createMissing(id: string, place: number, sounds: readonly BroadcastDevice[]): HTMLElement {
    const { state, editable } = this.#desk
    const name = state.channels.find((channel) => channel.id === id)?.name || `Sound input ${place + 1}`
    const free = sounds.filter((sound) => !state.selectedIds.includes(sound.id))
    const connect = createButton('Reconnect input', 'secondary', () => {
      this.#desk.reconnect(id, choice.value)
      this.draw()
    })
    const choice = createSelect(
      [{ value: '', label: 'Choose replacement input' }, ...free.map(({ id: value, label }) => ({ value, label }))],
      (value) => setFlag(connect, 'disabled', !value || !this.#desk.editable),
      { 'aria-label': `Reconnect ${name}`, 'data-place': String(place) },
    )
    connect.disabled = true
    const remove = createButton('Remove unavailable saved source', 'quiet', () => {
      this.#desk.select(this.#desk.state.selectedIds.filter((known) => known !== id))
      this.draw()
    })
    remove.disabled = !editable
    const words = element('p', { text: `${name} is unavailable.` })
    return element('div', { class: 'missingSound' }, words, choice, connect, remove)
  }
}

/*
 * Offers one select for the camera and one for the display of the open layout, and writes a pick
 * back through `editing.change`. A pick and a finished device listing both end in `update()`,
 * which redraws the selects from the layout and the last inventory. That inventory belongs to one
 * creator: when another is in force it is dropped, and the selects stay disabled until devices are
 * listed again.
 */
import {
  createButton,
  createCard,
  createField,
  createSelect,
  createStatusLine,
  element,
  setChoices,
  setFlag,
} from '../../../base/page-tools/window/index.ts'
import type { CapturePlace } from '../../../stream/overlay-projects/capture-sources.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { StudioCard } from '../../../stream/overlay-studio/window/index.ts'
import { chosenCapture, withCapture } from '../capture-choice.ts'
import { type BroadcastDeviceInventory, devicesOf, whyNothingToCapture } from '../device-inventory.ts'

export interface CaptureChoicesOptions {
  editing: Pick<Editing, 'creator' | 'ready' | 'layout' | 'change'>
  /** Nothing is opened for it. */
  discover(): Promise<BroadcastDeviceInventory>
}

/**
 * Pairs a place in the layout with the kind of device that may fill it: the "gameplay" place takes
 * its choices from the "display" devices.
 */
const places = { camera: 'camera', gameplay: 'display' } as const
const askFirst = 'Refresh devices to choose a camera or display. No capture starts here.'
const inStudio = 'This canvas has capture layers of its own. Choose their sources in Broadcast Studio.'

/** Where a creator says which camera and which screen a broadcast shows in the open scene. It only takes a note of it. */
export class CaptureChoicesCard implements StudioCard {
  readonly root: HTMLElement
  readonly #options: CaptureChoicesOptions
  readonly #selects: Readonly<Record<CapturePlace, HTMLSelectElement>>
  readonly #refresh = createButton('Refresh capture devices', 'secondary', () => void this.#discover())
  readonly #status = createStatusLine()
  #creator: string | undefined
  /**
   * Undefined before the first listing, after a failed one and after a change of creator. Without
   * it the selects are disabled and `#choose` changes nothing.
   */
  #inventory: BroadcastDeviceInventory | undefined
  /** Another one for each look at the devices: only the latest counts. */
  #look = {}

  constructor(options: CaptureChoicesOptions) {
    this.#options = options
    // "None" has the value '', which goes on to `#choose` as null.
    const select = (place: CapturePlace, name: string) =>
      createSelect([], (id) => this.#choose(place, id || null), { 'aria-label': name })
    this.#selects = { camera: select('camera', 'Broadcast camera'), gameplay: select('gameplay', 'Broadcast display') }
    this.root = createCard(
      {
        id: 'broadcastSourceControls',
        title: 'Broadcast sources',
        help: 'Choose feeds for this scene and canvas. Changes save with your project and apply when you prepare output; they do not change an active recording.',
        aside: this.#refresh,
      },
      element(
        'div',
        { class: 'fieldRow' },
        createField('Camera', this.#selects.camera),
        createField('Game / window / display', this.#selects.gameplay),
      ),
      this.#status.root,
    )
  }

  update(): void {
    const { creator, layout, ready } = this.#options.editing
    if (creator !== this.#creator) {
      this.#creator = creator
      // A listing still under way for the earlier creator no longer matches, so its answer is
      // thrown away. It then won't enable the button again either, which is why that happens here.
      this.#look = {}
      this.#inventory = undefined
      setFlag(this.#refresh, 'disabled', false)
      this.#status.say(askFirst)
    }
    for (const [place, kind] of Object.entries(places) as [CapturePlace, 'camera' | 'display'][]) {
      const chosen = chosenCapture(layout, place)
      const select = this.#selects[place]
      const found = devicesOf(this.#inventory, kind)
      // Also true while `found` is empty: with "cam1" saved and nothing found, the choices are
      // None and a disabled "Unavailable" entry for "cam1", so the saved source stays visible.
      const gone = chosen && found.every(({ id }) => id !== chosen)
      const choices = [
        { value: '', label: 'None' },
        ...found.map(({ id, label }) => ({ value: id, label })),
        ...(gone ? [{ value: chosen, label: 'Unavailable · saved source', disabled: true }] : []),
      ]
      setChoices(select, choices, chosen ?? '')
      // An undefined choice means that the canvas has capture layers of its own, so nothing can be
      // picked here even when devices are known.
      setFlag(select, 'disabled', !this.#inventory || !ready || chosen === undefined)
      select.title = chosen === undefined ? inStudio : ''
    }
  }

  async #discover(): Promise<void> {
    const look = {}
    this.#look = look
    setFlag(this.#refresh, 'disabled', true)
    this.#status.say('Looking for capture devices…')
    const found = await this.#options.discover().catch(() => undefined)
    // Whoever replaced the token now looks after the button and the status, so both are left
    // alone.
    if (look !== this.#look) return
    // A failed listing arrives as undefined and clears an earlier inventory too. `#words()` reads
    // this field, so it is set first.
    this.#inventory = found
    setFlag(this.#refresh, 'disabled', false)
    this.#status.say(this.#words())
    this.update()
  }

  #words(): string {
    const nothing = whyNothingToCapture(this.#inventory)
    if (nothing) return nothing
    const { layout } = this.#options.editing
    const elsewhere = (Object.keys(places) as CapturePlace[]).some(
      (place) => chosenCapture(layout, place) === undefined,
    )
    if (elsewhere) return inStudio
    return 'Choose a source, or leave None. Device names may require operating-system permissions.'
  }

  #choose(place: CapturePlace, deviceId: string | null): void {
    const { editing } = this.#options
    // A pick counts only for the creator whose devices were listed, even if it comes before
    // `update()` has noticed a change.
    if (editing.creator === this.#creator && this.#inventory) {
      editing.change((layout) => withCapture(layout, place, deviceId), 'Broadcast source choices updated · saving…')
    }
    // Runs for a refused pick too, so that the select goes back to what the layout holds.
    this.update()
  }
}

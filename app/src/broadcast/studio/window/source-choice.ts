/*
 * Offers one screen and one camera for the scene on the canvas being edited. Drawing reads the
 * scene and the inventory from the studio and fills both selects. A choice becomes a scene edit,
 * which the scene store saves, and the drawing that follows shows what the studio then holds.
 * Separate lines tell of a search or save that went wrong and of a canvas that captures nothing.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createField,
  createSelect,
  element,
  setChoices,
  setFlag,
  setState,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { selectOverlayFormat } from '../../../stream/overlay-projects/overlay-formats.ts'
import { canvasesOf } from '../../devices/broadcast-plan.ts'
import { devicesOf, whyNothingToCapture } from '../../devices/device-inventory.ts'
import { shownCaptures } from '../../readiness/shown-captures.ts'
import { chooseQuickSource, type QuickSource, quickSourceOf } from '../quick-sources.ts'
import { canvasNames } from './output-actions.ts'
import type { ReadyInputs } from './ready-inputs.ts'
import type { SceneStore } from './scene-store.ts'
import type { StudioState } from './studio-state.ts'

const labels: Readonly<Record<QuickSource, string>> = { camera: 'Camera', display: 'Screen' }
const kinds: readonly QuickSource[] = ['display', 'camera']

/** The scene's camera and screen. Nothing is opened when one is chosen. */
export class SourceChoice {
  readonly root: HTMLElement
  readonly #studio: StudioState
  readonly #scenes: SceneStore
  readonly #selects: Readonly<Record<QuickSource, HTMLSelectElement>>
  readonly #look: HTMLButtonElement
  readonly #inputs: ReadyInputs
  readonly #words = element('p', { class: 'statusLine', role: 'status', hidden: true })
  readonly #lacking = element('p', { class: 'statusLine', role: 'status', hidden: true })
  /**
   * The creator of the last draw, kept to notice when another one takes over.
   */
  #creator = ''

  constructor(studio: StudioState, scenes: SceneStore, inputs: ReadyInputs, arrange: () => void) {
    this.#inputs = inputs
    this.#studio = studio
    this.#scenes = scenes
    const more = createButton('Arrange', 'quiet', arrange, {
      title: 'More cameras, screens, films and songs, and where they stand',
    })
    // The empty value belongs to “None” and is passed on as null, which stands for no device.
    const select = (kind: QuickSource) => createSelect([], (id) => void this.#take(kind, id || null))
    this.#selects = { display: select('display'), camera: select('camera') }
    this.#look = createButton('Find devices', 'quiet', () => void this.#find(), {
      title: 'Lists cameras, screens and sounds. None of them is opened.',
    })
    this.root = element(
      'section',
      { class: 'broadcastPart', 'aria-label': 'Sources' },
      element('header', { class: 'cardHead' }, element('h3', { text: 'Sources' }), this.#look, more),
      ...kinds.map((kind) => createField(labels[kind], this.#selects[kind])),
      this.#words,
      this.#lacking,
    )
  }

  /** Leads to the choice, with what there is to choose. */
  async choose(): Promise<void> {
    // The selects are disabled without an inventory, and a disabled select cannot take the focus.
    if (!this.#studio.now.inventory) await this.#find()
    this.#selects.display.focus()
  }

  draw(): void {
    const { inventory, editCanvas, busy, savingScene, checking } = this.#studio.now
    const { scene, creator } = this.#studio
    // What was said about one creator's devices or save must not remain for the next.
    if (creator !== this.#creator) this.#say('')
    this.#creator = creator
    if (checking) setText(this.#look, 'Looking…')
    else setText(this.#look, inventory ? 'Look again' : 'Find devices')
    setFlag(this.#look, 'disabled', !scene || busy || checking)
    for (const kind of kinds) {
      const select = this.#selects[kind]
      const chosen = scene && quickSourceOf(scene, editCanvas, kind)?.deviceId
      const devices = devicesOf(inventory, kind)
      const choices = [{ value: '', label: 'None' }, ...devices.map(({ id, label }) => ({ value: id, label }))]
      // A device that the scene names but the inventory lacks gets its own entry, so the select
      // does not look as if “None” were chosen. Before any search nobody knows whether it is
      // connected, so it is then called “Chosen device”.
      if (chosen && devices.every(({ id }) => id !== chosen)) {
        choices.push({ value: chosen, label: inventory ? 'Not connected now' : 'Chosen device' })
      }
      setChoices(select, choices, chosen ?? '')
      setFlag(select, 'disabled', !scene || busy || savingScene || !inventory)
    }
    this.#drawLacking()
  }

  /** Of two canvases, the one whose viewers would see neither camera nor game. */
  #drawLacking(): void {
    const { scene } = this.#studio
    const canvases = scene ? canvasesOf(this.#studio.now.mode) : []
    // Without a scene there are no canvases to go through, which is why the scene can be taken as
    // present here.
    const lacking = canvases.filter((canvas) => shownCaptures(selectOverlayFormat(scene!, canvas)).length === 0)
    // Speaks up only when one of several canvases is empty. In dual mode with a camera on
    // landscape alone, portrait is named; with both empty or a single canvas it stays quiet.
    const isOne = lacking.length === 1 && canvases.length > 1
    const words =
      'has no camera/display selected. Choose its Editing canvas, or save a layer with Use device on both canvases.'
    setState(this.#lacking, 'waiting', isOne ? `${canvasNames[lacking[0]!]} ${words}` : '')
    show(this.#lacking, isOne)
  }

  #say(words: string): void {
    setText(this.#words, words)
    show(this.#words, words !== '')
  }

  async #find(): Promise<void> {
    const isCurrent = this.#studio.scope()
    await this.#inputs.refresh()
    // The search may outlast the creator's stay, so its result is spoken only if the scope still
    // holds.
    if (isCurrent()) this.#say(whyNothingToCapture(this.#studio.now.inventory) ?? '')
  }

  async #take(kind: QuickSource, deviceId: string | null): Promise<void> {
    const { scene } = this.#studio
    const edit = scene && chooseQuickSource(scene, this.#studio.now.editCanvas, kind, deviceId)
    // Without a scene, or when the choice yields no edit, there is nothing to save.
    if (!edit) return
    const isCurrent = this.#studio.scope()
    // Stays empty when the save succeeds, which clears the sentence of an earlier failure.
    let words = ''
    try {
      await this.#scenes.save(edit)
    } catch (error) {
      words = friendlyBridgeError(error, 'The source could not be saved. Your scene is as it was.')
    }
    if (isCurrent()) this.#say(words)
    // Drawn after a failure as well, so that the select returns to the device that the scene still
    // has.
    this.draw()
  }
}

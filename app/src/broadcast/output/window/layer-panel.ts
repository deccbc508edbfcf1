/*
 * Lets the creator add, edit, remove and share the capture layers of the format that the studio
 * shows. The desk owns selection, notice, undo and saving; whenever it tells of a change, the
 * whole panel is drawn from it again. Submitting the form checks the chosen device against the
 * last listing, then hands the desk a change that is saved at once. Answers that arrive after an
 * await are dropped when a newer listing, another creator or another selection has made them
 * outdated.
 */
import './layer-panel.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createCard,
  createEmptyState,
  createOfferedField,
  createOptionsMenu,
  createStatusLine,
  createToggleField,
  element,
  setFlag,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  type BroadcastCaptureLayer,
  MOST_CAPTURE_LAYERS,
  normalizeBroadcastLayers,
} from '../../../stream/overlay-projects/capture-layer.ts'
import { otherFormat, selectOverlayFormat } from '../../../stream/overlay-projects/overlay-formats.ts'
import { studioCaptureLayers } from '../../devices/capture-layers.ts'
import { type BroadcastDeviceInventory, devicesOf, findDevice } from '../../devices/device-inventory.ts'
import { type EditedScene, LayerDesk, type SaveScene } from './layer-desk.ts'
import { createLayerFields, createPlaceRow, ShownLayer } from './layer-form.ts'
import { LayerList } from './layer-list.ts'

export interface BroadcastLayerPanelOptions {
  context(): EditedScene
  save: SaveScene
  /** As they were listed last, by whoever asked. */
  inventory(): BroadcastDeviceInventory | undefined
  /** Lists devices anew. Nothing is opened for it. */
  discover(): Promise<unknown>
  /**
   * Runs on each selection through the desk, so also after a layer is added or reviewed.
   */
  onSelect?(): void
  /** Takes the sound of a captured window along, or no longer. */
  sourceAudio?(audioId: string, wanted: boolean): Promise<unknown>
  /**
   * Without it, the sound switch shows as off.
   */
  sourceAudioSelected?(audioId: string): boolean
}

type Kind = BroadcastCaptureLayer['kind']
/**
 * The size is used for width and height alike, in percent of the canvas.
 */
const kinds: readonly { kind: Kind; label: string; size: number }[] = [
  { kind: 'camera', label: 'Camera', size: 26 },
  { kind: 'display', label: 'Game / window / display', size: 100 },
]

const tooMany = `Choose no more than ${MOST_CAPTURE_LAYERS} capture layers.`
/**
 * Sentences that may be shown to the creator as they are; an error with none of them gets the
 * general sentence in refusal.
 */
const known = [
  'Keep the layer inside the canvas.',
  'Choose a layer name up to 60 characters.',
  tooMany,
  'This scene changed. Reload the saved project before editing again.',
  'Scene no longer exists. Reload your project.',
]

function refusal(error: unknown): string {
  // The other format may hold too many as well, once it shares the device.
  const words = friendlyBridgeError(error, '').replace('custom capture layers', 'capture layers')
  // The sentence may stand anywhere in the error's words, so text around it does no harm. The
  // first match wins.
  return (
    known.find((sentence) => words.includes(sentence)) ??
    'Could not save layers. Reload the saved project and try again.'
  )
}

function check(layers: readonly BroadcastCaptureLayer[]): BroadcastCaptureLayer[] {
  // Counted before normalizing, so that a layer too many is refused with the sentence that refusal
  // knows.
  if (layers.length > MOST_CAPTURE_LAYERS) throw new Error(tooMany)
  return normalizeBroadcastLayers(layers)
}

/** The cameras and screens of a scene: which device each shows, and where it stands. No device is opened here. */
export class BroadcastLayerPanel {
  readonly root: HTMLElement
  readonly #options: BroadcastLayerPanelOptions
  readonly #desk: LayerDesk<BroadcastCaptureLayer>
  readonly #list: LayerList
  /**
   * Must stand above the next field, whose initializer already reads it.
   */
  readonly #fields = createLayerFields()
  readonly #shown = new ShownLayer(this.#fields)
  readonly #device = createOfferedField('Source')
  readonly #share = createToggleField('Use device on both canvases')
  readonly #sound = createToggleField('Take its sound along', {
    help: 'Its sound joins the Audio Mixer of your next prepared output.',
  })
  readonly #fault = element('p', { class: 'statusLine bad', role: 'alert', hidden: true })
  readonly #status = createStatusLine()
  readonly #refresh = createButton('Refresh devices', 'quiet', () => void this.#discover())
  readonly #undo = createButton('Undo', 'quiet', () => void this.#desk.undo())
  readonly #save = element('button', { type: 'submit', class: 'secondary', text: 'Save layer' })
  readonly #remove = createButton('Remove layer', 'quiet', () => void this.#desk.removeSelected())
  readonly #form: HTMLFormElement
  readonly #empty = createEmptyState(
    'No camera or screen yet',
    'Add one to put it between the background and the overlays of this scene.',
  )
  /** Of the latest listing; an earlier one that answers late is outdated. */
  #listing = 0
  /**
   * The device list and the layer's saved device as last drawn, both as JSON. They keep a redraw
   * from resetting a choice that isn't saved yet.
   */
  #offered = ''
  #shownDevice = ''

  constructor(options: BroadcastLayerPanelOptions) {
    this.#options = options
    const { context, save, onSelect } = options
    this.#desk = new LayerDesk({
      context,
      save,
      field: 'captureLayers',
      read: studioCaptureLayers,
      check,
      saving: 'Saving scene layers…',
      saved: 'Saved. Prepare output to use these layers; active output is unchanged.',
      refusal,
      ...(onSelect && { onSelect }),
    })
    this.#list = new LayerList((id) => this.#desk.select(id))
    this.#form = element(
      'form',
      { class: 'layerForm', onsubmit: (event: Event) => this.#submit(event) },
      this.#fields.name.root,
      this.#device.root,
      this.#fault,
      this.#sound.root,
      createPlaceRow(this.#fields),
      element('div', { class: 'layerSwitches' }, this.#fields.visible.root, this.#fields.locked.root, this.#share.root),
      element('div', { class: 'formFoot' }, this.#save, this.#remove),
    )
    this.#sound.root.addEventListener('change', () => void this.#turnSound())
    // Another device may have sound or none, so the sound switch has to be drawn again. The choice
    // itself stays, because the saved device hasn't changed.
    this.#device.root.addEventListener('change', () => this.#draw())
    const aside = element('div', { class: 'layerActions' }, this.#undo, this.#refresh, this.#createMenu())
    this.root = createCard(
      { title: 'Cameras and screens', aside },
      this.#empty,
      this.#list.root,
      this.#form,
      this.#status.root,
    )
    // Has to come before the first sync, which draws the panel only by telling this listener.
    this.#desk.changed.add(() => this.#draw())
    this.sync()
  }

  /** Follows the scene that the studio shows. */
  sync(): void {
    this.#desk.sync()
  }

  clear(): void {
    this.#desk.clear()
    // Outdates a listing that still runs, so that its answer puts no notice into the cleared
    // panel.
    this.#listing += 1
    this.#desk.draw()
  }

  /** Leads to a layer whose device is missing. False when it isn't there, or the creator went elsewhere meanwhile. */
  async reviewSource(place: number): Promise<boolean> {
    // The place counts in the edited format's list, topmost first; a place beyond its end gives no
    // layer.
    const layer = this.#desk.layers[place]
    if (!layer) return false
    // Taken before the wait below, to notice afterwards whether creator, project or format has
    // changed.
    const isCurrent = this.#desk.scope()
    this.#desk.select(layer.id)
    const { scene, format } = this.#desk.context
    const others = scene ? studioCaptureLayers(selectOverlayFormat(scene, otherFormat(format))) : []
    // Has to follow the selection, whose redraw turns this switch off when it shows another layer.
    // It is on only if the other format has a layer of the same id with the same device; two
    // layers without a device don't count as shared.
    this.#share.write(others.some(({ id, deviceId }) => id === layer.id && deviceId && deviceId === layer.deviceId))
    await this.#discover()
    // The creator may have chosen another layer during the listing, and the focus must not be
    // pulled away from it.
    if (!isCurrent() || this.#desk.selected?.id !== layer.id) return false
    this.#device.control.focus()
    this.#form.scrollIntoView({ block: 'nearest' })
    return true
  }

  #createMenu(): HTMLElement {
    const menu = createOptionsMenu(document, 'Add layer', 'addLayer')
    const add = (kind: Kind, name: string, size: number) => {
      // The pressed button lies in the panel that closes next, so the focus moves to the menu's
      // own button first and isn't lost.
      menu.button.focus({ preventScroll: true })
      menu.close()
      // The place is the middle of the layer: a camera of 26 percent reaches from 37 to 63, and a
      // display of 100 percent fills the canvas from 0 to 100.
      const box = { xPercent: 50, yPercent: 50, widthPercent: size, heightPercent: size, opacity: 1 }
      const id = `capture-${crypto.randomUUID()}`
      // A new layer is saved without a device. The desk selects it only once that save has
      // succeeded, so a refused one leaves the open layer alone.
      void this.#desk.add({ id, name, kind, deviceId: null, ...box, visible: true, locked: false })
    }
    menu.panel.append(
      ...kinds.map(({ kind, label, size }) => createButton(label, 'quiet', () => add(kind, label, size))),
    )
    return menu.root
  }

  get #inventory(): BroadcastDeviceInventory | undefined {
    return this.#options.inventory()
  }

  async #discover(): Promise<void> {
    // Each listing takes the next number. If listing 1 answers after listing 2 has begun, its
    // number no longer matches, and it neither frees the button nor says anything.
    this.#listing += 1
    const listing = this.#listing
    const { creatorId } = this.#desk.context
    const isLatest = () => listing === this.#listing
    setFlag(this.#refresh, 'disabled', true)
    this.#desk.say('Looking for capture devices…')
    await this.#options.discover()
    if (isLatest()) setFlag(this.#refresh, 'disabled', false)
    // The latest listing may still have been asked for by a creator who has left since; the notice
    // isn't for the next one.
    if (!isLatest() || creatorId !== this.#desk.context.creatorId) return
    this.#desk.say(
      this.#inventory
        ? 'Choose a device, then Save layer. No capture starts here.'
        : 'Devices could not be listed. Check connections and device permissions, then refresh.',
    )
  }

  #submit(event: Event): void {
    // Keeps the browser from sending the form and loading a page.
    event.preventDefault()
    const { selected } = this.#desk
    if (!selected) return
    const fields = this.#shown.read()
    // The option without a source has an empty value, which is saved as null.
    const deviceId = this.#device.read() || null
    // While nothing has been listed, a chosen device counts as not there, so a visible layer with
    // a device needs a listing before it can be saved.
    const isThere = deviceId === null || (this.#inventory && findDevice(this.#inventory, selected.kind, deviceId))
    // A layer at opacity 0 counts as hidden too, and may keep a device that is missing.
    const isSeen = fields.visible && fields.opacity > 0
    show(this.#fault, isSeen && !isThere)
    if (isSeen && !isThere) {
      this.#fault.textContent = 'Choose an available device, or hide this layer.'
      this.#device.control.focus()
      this.#desk.say(
        'Choose an available device before saving this visible layer. The saved source is no longer available.',
      )
      return
    }
    // The form has no id or kind, so these come from the selected layer; name, place and switches
    // from the form replace the saved ones.
    const edited = { ...selected, ...fields, deviceId }
    // The desk passes a copy of its saved layers, and the edited one takes the place of its own
    // id, so the order stays. When sharing, the desk takes the device from the checked result of
    // this change.
    void this.#desk.save((layers) => layers.map((layer) => (layer.id === selected.id ? edited : layer)), {
      share: this.#share.read(),
    })
  }

  get #audioId(): string | undefined {
    // Follows the device chosen in the field, which may not be saved yet.
    return this.#inventory?.devices.find(({ id }) => id === this.#device.read())?.audioId
  }

  async #turnSound(): Promise<void> {
    const id = this.#audioId
    if (id) await this.#options.sourceAudio?.(id, this.#sound.read())
    // Shows what the options report as selected now, so the switch turns back if the wish had no
    // effect.
    this.#draw()
  }

  #draw(): void {
    const { layers, selected, editable, canUndo, notice } = this.#desk
    show(this.#empty, layers.length === 0)
    // A layer at opacity 0 is as unseen as a hidden one, so both look faint.
    const rows = layers.map(({ id, name, visible, opacity }) => ({ id, label: name, faint: !visible || opacity === 0 }))
    this.#list.draw(rows, selected?.id, editable)
    show(this.#form, selected !== undefined)
    this.#shown.write(selected)
    this.#drawDevice(selected)
    for (const button of [this.#save, this.#remove, this.#undo]) setFlag(button, 'disabled', !editable)
    show(this.#undo, canUndo)
    this.#status.say(notice)
  }

  #drawDevice(selected: BroadcastCaptureLayer | undefined): void {
    const devices = devicesOf(this.#inventory, selected?.kind)
    // A listing without devices must differ from no listing at all, because a saved source that
    // isn't offered is worded differently in each case.
    const offered = JSON.stringify([devices, this.#inventory !== undefined])
    if (offered !== this.#offered) {
      const none = element('option', { value: '', text: 'No source' })
      const entries = devices.map(({ id, label }) => element('option', { value: id, text: label }))
      this.#device.offer([none, ...entries], this.#inventory ? 'Unavailable · saved source' : 'Saved source')
    }
    this.#offered = offered
    const shown = JSON.stringify([selected?.id, selected?.deviceId])
    // Only another layer or another saved device resets the choice, the sharing and the fault. A
    // new notice or a busy state redraws without touching them.
    if (shown !== this.#shownDevice) {
      this.#device.write(selected?.deviceId ?? '')
      this.#share.write(false)
      show(this.#fault, false)
    }
    this.#shownDevice = shown
    // Read only now, since it depends on the device that was just written into the field.
    const audioId = this.#audioId
    show(this.#sound.root, audioId !== undefined)
    this.#sound.enable(this.#desk.editable && audioId !== undefined && this.#options.sourceAudio !== undefined)
    this.#sound.write(audioId !== undefined && (this.#options.sourceAudioSelected?.(audioId) ?? false))
  }
}

/*
 * Builds the card where the films and songs of a scene are listed, added, edited and played. The
 * LayerDesk holds the layers, the selection and the notice; the panel listens to its changes and
 * then draws everything anew. Buttons and the form hand their edits to the desk, which was given
 * the way to save. Playback runs beside that: observe() brings in what plays, and the transport
 * buttons send actions out through control() without saving a layer. Answers that come late are
 * held off by one counter, shared by imports and listings.
 */
import './layer-panel.css'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createCard,
  createChoiceField,
  createEmptyState,
  createStatusLine,
  createToggleField,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import {
  type BroadcastMediaAsset,
  type BroadcastMediaLayer,
  normalizeBroadcastMedia,
} from '../../../stream/overlay-projects/media-layer.ts'
import { broadcastCanvases } from '../../shared/canvas.ts'
import type { MediaAction, SceneMediaStatus } from '../media-status.ts'
import { type EditedScene, LayerDesk, type SaveScene } from './layer-desk.ts'
import { createLayerFields, createPercentField, createPlaceRow, ShownLayer } from './layer-form.ts'
import { LayerList } from './layer-list.ts'

export interface BroadcastMediaPanelOptions {
  context(): EditedScene
  save: SaveScene
  /** The files that the creator has already. */
  list(): Promise<{ creatorId: string; assets: BroadcastMediaAsset[] }>
  /** Nothing when the creator chose none. */
  importFile(kind: BroadcastMediaAsset['kind']): Promise<BroadcastMediaAsset | undefined>
  /** Changes what plays in the output that is open. */
  control?(media: { id: string; action: MediaAction }): Promise<unknown>
  busy?(busy: boolean): void
  select?(): void
}

/**
 * Counted as slice() counts, in UTF-16 units: a file name of 75 becomes a layer name of its first
 * 60.
 */
const LONGEST_NAME = 60
const notAFile = 'File could not be imported. Choose MP3/WAV/OGG audio or MP4/WebM video smaller than 256 MB.'

/**
 * Both parts must agree, since an asset id is only compared within its library. The id of the
 * layer plays no part, so two layers can show one file.
 */
const isSameFile = (one: BroadcastMediaLayer, { library, assetId }: Pick<BroadcastMediaLayer, 'library' | 'assetId'>) =>
  one.library === library && one.assetId === assetId

/**
 * Shows a message only if it starts with one of these openings, in this spelling; "Please choose…"
 * would give the fallback. A new message meant for the creator needs its opening added here.
 */
function refusal(error: unknown): string {
  const fallback = 'Media could not be saved. Reload the project and try again.'
  const words = friendlyBridgeError(error, fallback)
  return /^(Choose|Keep|Check the media|This scene changed|Scene no longer)/.test(words) ? words : fallback
}

/** The films and songs of a scene: where they are seen, how they sound, and what plays now. */
export class BroadcastMediaPanel {
  readonly root: HTMLElement
  readonly #options: BroadcastMediaPanelOptions
  readonly #desk: LayerDesk<BroadcastMediaLayer>
  readonly #list: LayerList
  readonly #fields = {
    ...createLayerFields(),
    volume: createPercentField('Volume, %'),
    loop: createToggleField('Start again at its end'),
    restartOnScene: createToggleField('Start from the beginning with the scene'),
    muted: createToggleField('Without sound'),
    plane: createChoiceField('Stands', [
      { value: 'under-capture', label: 'Below cameras and screens' },
      { value: 'over-capture', label: 'Above cameras and screens' },
    ] as const),
  }
  /**
   * Takes #fields, so it has to stay below it, as does #place: class fields are set in the order
   * they are written.
   */
  readonly #shown = new ShownLayer(this.#fields)
  readonly #place = createPlaceRow(this.#fields)
  readonly #title = element('h4')
  readonly #position = element('p', { class: 'help' })
  readonly #status = createStatusLine()
  readonly #transport: readonly HTMLButtonElement[]
  readonly #adders: readonly HTMLButtonElement[]
  readonly #saved = createButton('Saved files', 'quiet', () => void this.#loadFiles())
  readonly #files = element('select', { 'aria-label': 'Saved files' })
  readonly #addFile = createButton('Add selected file', 'secondary', () => this.#addSelected())
  /**
   * Hidden until a listing brings at least one file, and hidden again when the files are
   * forgotten.
   */
  readonly #picker = element('div', { class: 'formFoot', hidden: true }, this.#files, this.#addFile)
  readonly #undo = createButton('Undo', 'quiet', () => void this.#desk.undo())
  readonly #save = element('button', { type: 'submit', class: 'secondary', text: 'Save media' })
  readonly #remove = createButton('Remove', 'quiet', () => void this.#desk.removeSelected())
  readonly #form: HTMLFormElement
  readonly #empty = createEmptyState('No film or song yet', 'Add one, and it plays whenever this scene is on air.')
  /**
   * In the order of the options in #files, whose values are places in this array.
   */
  #assets: readonly BroadcastMediaAsset[] = []
  #playing: { scene: string; files: readonly SceneMediaStatus[] } = { scene: '', files: [] }
  /** Of the latest import or listing; an earlier one that answers late is outdated. */
  #asked = 0

  constructor(options: BroadcastMediaPanelOptions) {
    this.#options = options
    const { context, save, busy, select } = options
    this.#desk = new LayerDesk({
      context,
      save,
      field: 'mediaLayers',
      // One normalizer both reads the layers from a layout and checks them for the desk.
      read: (layout) => normalizeBroadcastMedia(layout.mediaLayers),
      check: normalizeBroadcastMedia,
      saving: 'Saving scene media…',
      saved: 'Saved for the next prepared output. File audio uses the shared Sound mix.',
      refusal,
      ...(busy && { busy }),
      ...(select && { onSelect: select }),
    })
    this.#list = new LayerList((id) => this.#desk.select(id))
    const press = (label: string, action: MediaAction) => createButton(label, 'quiet', () => void this.#control(action))
    this.#transport = [press('Play', 'play'), press('Pause', 'pause'), press('Restart', 'restart')]
    this.#adders = [
      createButton('Add video', 'secondary', () => void this.#import('video')),
      createButton('Add audio', 'secondary', () => void this.#import('audio')),
    ]
    const { name, plane, volume, visible, locked, loop, restartOnScene, muted } = this.#fields
    const switches = [visible, locked, loop, restartOnScene, muted]
    this.#form = element(
      'form',
      { class: 'layerForm', onsubmit: (event: Event) => this.#submit(event) },
      this.#title,
      element('div', { class: 'formFoot' }, ...this.#transport, this.#position),
      element('div', { class: 'fieldRow' }, name.root, plane.root, volume.root),
      this.#place,
      element('div', { class: 'layerSwitches' }, ...switches.map(({ root }) => root)),
      element('div', { class: 'formFoot' }, this.#save, this.#remove),
    )
    this.root = createCard(
      { title: 'Films and songs', aside: element('div', { class: 'layerActions' }, this.#undo, this.#saved) },
      this.#empty,
      this.#list.root,
      element('div', { class: 'formFoot' }, ...this.#adders),
      this.#picker,
      this.#form,
      this.#status.root,
    )
    // Comes after every element is built, because #draw touches nearly all of them, and before the
    // first sync, so that a change it reports is drawn.
    this.#desk.changed.add(() => this.#draw())
    this.sync()
  }

  /** Follows the scene that the studio shows. */
  sync(): void {
    // The listed files go only when the desk answers true; otherwise an open picker stays as it
    // is.
    if (this.#desk.sync()) this.#forgetFiles()
  }

  /**
   * Outdates a running import or listing too, so a late answer neither adds a layer nor changes
   * the notice.
   */
  clear(): void {
    this.#desk.clear()
    this.#forgetFiles()
    this.#desk.draw()
  }

  /** What plays in the output that is open, and of which scene. */
  observe(files: readonly SceneMediaStatus[], scene: string): void {
    // The scene is kept with the files because #now compares it with the edited one. Only the
    // transport is drawn: a full #draw would write the selected layer into the fields again, over
    // what is being typed.
    this.#playing = { scene, files }
    this.#drawTransport()
  }

  #forgetFiles(): void {
    // Makes the check of every earlier #ask() answer false.
    this.#asked += 1
    this.#assets = []
    show(this.#picker, false)
  }

  /** Answers whether nobody has asked for anything else since, and the same scene is edited. */
  #ask(): () => boolean {
    // If an import takes number 1 and a listing then takes 2, the import finds 1 against 2 when it
    // answers, and is dropped. The scope is taken now, not at the answer, so that a change of
    // scene in between is noticed.
    this.#asked += 1
    const asked = this.#asked
    const isCurrent = this.#desk.scope()
    return () => asked === this.#asked && isCurrent()
  }

  async #import(kind: BroadcastMediaAsset['kind']): Promise<void> {
    if (!this.#desk.editable) return
    const isWanted = this.#ask()
    this.#desk.say(`Choose a ${kind} file…`)
    try {
      const file = await this.#options.importFile(kind)
      // A file chosen for one scene must not land in another that was opened meanwhile.
      if (!isWanted()) return
      // The save that #add starts isn't awaited, so a rejection of it doesn't reach the catch
      // below.
      if (file) this.#add(file)
      else this.#desk.say('No file added.')
    } catch {
      if (isWanted()) this.#desk.say(notAFile)
    }
  }

  async #loadFiles(): Promise<void> {
    const isWanted = this.#ask()
    setFlag(this.#saved, 'disabled', true)
    this.#desk.say('Loading saved scene files…')
    // A failed listing becomes undefined and then fails the comparison of creators, so both cases
    // end in the same sentence.
    const answer = await this.#options.list().catch(() => undefined)
    // Stands before the check for outdated answers; after it, an outdated listing would leave the
    // button disabled.
    setFlag(this.#saved, 'disabled', false)
    if (!isWanted()) return
    if (answer?.creatorId !== this.#desk.context.creatorId)
      return this.#desk.say('Saved files could not be loaded. Try again.')
    this.#assets = answer.assets
    this.#files.replaceChildren(
      ...answer.assets.map(({ name, kind }, place) =>
        element('option', { value: String(place), text: `${name} · ${kind}` }),
      ),
    )
    show(this.#picker, answer.assets.length > 0)
    this.#desk.say(
      answer.assets.length > 0
        ? 'Choose a saved file, then Add selected file. A project video added here is controlled by this layer in Broadcast; external browser sources stay unchanged.'
        : 'No saved audio/video files yet. Add a file above.',
    )
  }

  #addSelected(): void {
    // After #forgetFiles the select still holds its old options, but the array is empty, so
    // nothing is found and nothing is added.
    const file = this.#assets[Number(this.#files.value)]
    if (file) this.#add(file)
  }

  /** A file that plays already plays in the same way here. */
  #add({ id: assetId, library, name, kind }: BroadcastMediaAsset): void {
    const { scene } = this.#desk.context
    // Searches the layouts of all broadcast canvases, not just the edited one, and takes the first
    // layer with the same file.
    const everywhere = broadcastCanvases.flatMap((format) =>
      normalizeBroadcastMedia(scene?.formatLayouts[format].mediaLayers),
    )
    const same = everywhere.find((layer) => isSameFile(layer, { library, assetId }))
    // Defaults fill in only what is undefined. A file that already stands in the scene with volume
    // 0 and no loop gets exactly that here, while a new file loops at volume 1.
    const { loop = true, restartOnScene = true, muted = false, volume = 1 } = same ?? {}
    void this.#desk.add({
      id: `media-${crypto.randomUUID()}`,
      name: name.slice(0, LONGEST_NAME),
      ...{ assetId, library, kind, loop, restartOnScene, muted, volume },
      ...{ xPercent: 50, yPercent: 50, widthPercent: 100, heightPercent: 100, opacity: 1 },
      ...{ visible: true, locked: false, plane: 'under-capture' },
    })
  }

  #submit(event: Event): void {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    const { selected } = this.#desk
    if (!selected) return
    // Starts from the selected layer, so whatever the fields don't give, such as its file, is
    // kept.
    const edited = { ...selected, ...this.#shown.read() }
    const { loop, restartOnScene, muted, volume } = edited
    // Sound and looping belong to the file, not to one layer: with two layers of one song, setting
    // the first to volume 0.5 sets the second to 0.5 as well, while its name and place stay.
    void this.#desk.save((layers) =>
      layers.map((layer) => {
        // Has to come first. The edited layer is also the same file as itself, and would otherwise
        // receive only the four shared values.
        if (layer.id === selected.id) return edited
        return isSameFile(layer, selected) ? { ...layer, loop, restartOnScene, muted, volume } : layer
      }),
    )
  }

  /**
   * Undefined unless the observed scene is the edited one and the selected layer is among its
   * files. One status can stand for several layers, hence the search in ids.
   */
  get #now(): SceneMediaStatus | undefined {
    const { context, selected } = this.#desk
    if (!selected || this.#playing.scene !== context.scene?.id) return undefined
    return this.#playing.files.find(({ ids }) => ids.includes(selected.id))
  }

  async #control(action: MediaAction): Promise<void> {
    const { selected } = this.#desk
    // Takes the scope alone and not #ask(), so that pressing Play doesn't outdate an import that
    // is still running. A failure is told only while that scope is current.
    const isCurrent = this.#desk.scope()
    try {
      if (selected) await this.#options.control?.({ id: selected.id, action })
    } catch {
      if (isCurrent()) this.#desk.say('Playback could not be changed. Select media in the active prepared scene.')
    }
  }

  #draw(): void {
    const { layers, selected, editable, canUndo, notice } = this.#desk
    show(this.#empty, layers.length === 0)
    const rows = layers.map(({ id, name, kind, visible }) => ({
      id,
      label: `${kind === 'audio' ? 'Audio' : 'Video'} · ${name}`,
      faint: !visible,
    }))
    this.#list.draw(rows, selected?.id, editable)
    // The Saved files button isn't among these: #loadFiles alone switches it, so files can be
    // listed even when the scene can't be edited.
    for (const button of [...this.#adders, this.#addFile, this.#save, this.#remove, this.#undo])
      setFlag(button, 'disabled', !editable)
    show(this.#undo, canUndo)
    show(this.#form, selected !== undefined)
    this.#shown.write(selected)
    if (selected) this.#drawForm(selected, editable)
    this.#drawTransport()
    this.#status.say(notice)
  }

  #drawForm({ kind, locked }: BroadcastMediaLayer, editable: boolean): void {
    setText(this.#title, kind === 'audio' ? 'Audio file properties' : 'Video file properties')
    show(this.#place, kind === 'video')
    show(this.#fields.plane.root, kind === 'video')
    const { plane, xPercent, yPercent, widthPercent, heightPercent, opacity } = this.#fields
    // The order matters: first every field follows editable, then those of place and plane are
    // narrowed by the lock. Name, sound and the switches stay usable on a locked layer, so the
    // lock can be taken off again.
    for (const field of Object.values(this.#fields)) field.enable(editable)
    for (const field of [plane, xPercent, yPercent, widthPercent, heightPercent, opacity])
      field.enable(editable && !locked)
  }

  #drawTransport(): void {
    const now = this.#now
    // Needs a status for the selected layer, a desk that isn't busy and a control callback. The
    // words beside the buttons depend on the status alone.
    const usable = now !== undefined && !this.#desk.busy && this.#options.control !== undefined
    for (const button of this.#transport) setFlag(button, 'disabled', !usable)
    setText(this.#position, now ? positionWords(now) : 'Available when this media is in the active prepared scene.')
  }
}

/**
 * Seconds are rounded down: position 12.7 of 90.2 while playing gives "12s / 90s · Playing". An
 * unknown duration is shown as "…", and Ended wins over the other two states.
 */
function positionWords({ position, duration, ended, playing }: SceneMediaStatus): string {
  const length = duration === null ? '…' : `${Math.floor(duration)}s`
  const state = ended ? 'Ended' : playing ? 'Playing' : 'Paused'
  return `${Math.floor(position)}s / ${length} · ${state}`
}

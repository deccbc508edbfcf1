import { Listeners } from '../../../base/core/listeners.ts'
import type { BroadcastCaptureLayer } from '../../../stream/overlay-projects/capture-layer.ts'
import { otherFormat, selectOverlayFormat } from '../../../stream/overlay-projects/overlay-formats.ts'
import type { OverlayStudioScene } from '../../../stream/overlay-projects/overlay-project.ts'
import { studioCaptureLayers } from '../../devices/capture-layers.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastSceneEdit } from '../scene-edit.ts'

/** What the studio shows now. */
export interface EditedScene {
  /** Empty for nobody. */
  creatorId: string
  /** The project as it is saved; nothing while none is there. */
  scene: OverlayStudioScene | undefined
  format: BroadcastCanvas
}

export type SaveScene = (edit: Omit<BroadcastSceneEdit, 'creatorId'>) => Promise<unknown>

export interface LayerDeskOptions<Layer> {
  context(): EditedScene
  save: SaveScene
  /** The layout's field that holds the layers. */
  field: 'captureLayers' | 'mediaLayers'
  read(layout: OverlayStudioScene): Layer[]
  /** Throws the creator's sentence for layers that can't be saved. */
  check(layers: readonly Layer[]): Layer[]
  saving: string
  saved: string
  /** What to tell of a save that failed. */
  refusal(error: unknown): string
  onSelect?(): void
  /** A save runs, or no longer does. */
  busy?(busy: boolean): void
}

/** What one save changes beside the layers of its format. */
interface Beside {
  /** Puts the selected layer's device on the other format as well. */
  share?: boolean
  /** Puts back what Undo takes away. */
  undoes?: Undo<unknown>
}

interface Undo<Layer> {
  layers: readonly Layer[]
  /** The other format's capture layers, when the save changed them. */
  others?: BroadcastCaptureLayer[] | undefined
  /** What the save led to. Once another room has changed that, there is nothing to take back. */
  left: string
}

/** The layers of one format as the window edits them: each change is saved at once. */
export class LayerDesk<Layer extends { id: string }> {
  readonly changed = new Listeners()
  notice = ''
  busy = false
  readonly #options: LayerDeskOptions<Layer>
  #selected = ''
  #undo: Undo<Layer> | undefined
  #key = ''

  constructor(options: LayerDeskOptions<Layer>) {
    this.#options = options
  }

  get context(): EditedScene {
    return this.#options.context()
  }

  /** The saved project with the edited format open. */
  get layout(): OverlayStudioScene | undefined {
    const { scene, format } = this.context
    return scene && selectOverlayFormat(scene, format)
  }

  get layers(): Layer[] {
    const { layout } = this
    return layout ? this.#options.read(layout) : []
  }

  get selected(): Layer | undefined {
    return this.layers.find(({ id }) => id === this.#selected)
  }

  get canUndo(): boolean {
    return this.#undo !== undefined && this.#undo.left === this.#standing(this.#undo.others)
  }

  get editable(): boolean {
    const { creatorId, scene } = this.context
    return !this.busy && creatorId !== '' && scene !== undefined
  }

  /** Answers whether the creator still edits what they edit now. */
  scope(): () => boolean {
    const key = this.#currentKey()
    return () => key === this.#currentKey()
  }

  /** Follows what the studio shows. Answers whether that is another scene now, and forgets what belonged to the last one. */
  sync(): boolean {
    const key = this.#currentKey()
    const moved = key !== this.#key
    if (moved) this.clear()
    this.#key = key
    this.draw()
    return moved
  }

  clear(): void {
    this.#selected = ''
    this.#undo = undefined
    this.notice = ''
  }

  draw(): void {
    this.changed.tellNow()
  }

  say(notice: string): void {
    this.notice = notice
    this.draw()
  }

  select(id: string): void {
    this.#selected = id
    this.#options.onSelect?.()
    this.draw()
  }

  /** What is open stays open when there is no more room. */
  async add(layer: Layer): Promise<boolean> {
    const isCurrent = this.scope()
    const added = await this.save((layers) => [layer, ...layers])
    if (added && isCurrent()) this.select(layer.id)
    return added
  }

  removeSelected(): Promise<boolean> {
    return this.save((layers) => layers.filter(({ id }) => id !== this.#selected))
  }

  undo(): Promise<boolean> {
    const undoes = this.canUndo && this.#undo
    return undoes ? this.save(() => [...undoes.layers], { undoes }) : Promise.resolve(false)
  }

  /** Answers whether the change is saved. */
  async save(change: (layers: Layer[]) => Layer[], { share = false, undoes }: Beside = {}): Promise<boolean> {
    const { context, layout } = this
    if (!this.editable || !layout || !context.scene) return false
    const { field, check, saving, saved, refusal, busy } = this.#options
    const isCurrent = this.scope()
    const before = this.layers
    const others = share ? this.#otherCaptures() : undefined
    let notice = saved
    this.busy = true
    busy?.(true)
    this.say(saving)
    try {
      const layers = check(change(structuredClone(before)))
      await this.#options.save({
        projectId: layout.id,
        format: context.format,
        expectedScene: JSON.stringify(layout),
        scene: { ...layout, [field]: layers },
        ...(share && { shareDevice: this.#sharedDevice(layers) }),
        ...(undoes?.others && { restoreOtherCaptureLayers: undoes.others }),
      })
      if (isCurrent()) this.#undo = undoes ? undefined : { layers: before, others, left: this.#standing(others) }
      return true
    } catch (error) {
      notice = refusal(error)
      return false
    } finally {
      this.busy = false
      busy?.(false)
      if (isCurrent()) this.say(notice)
      else this.sync()
    }
  }

  #sharedDevice(layers: readonly Layer[]): NonNullable<BroadcastSceneEdit['shareDevice']> {
    const layer = layers.find(({ id }) => id === this.#selected) as Partial<BroadcastCaptureLayer> | undefined
    return { layerId: this.#selected, deviceId: layer?.deviceId ?? null }
  }

  #otherCaptures(): BroadcastCaptureLayer[] {
    const { scene, format } = this.context
    return scene ? studioCaptureLayers(selectOverlayFormat(scene, otherFormat(format))) : []
  }

  /** All that a save has changed, as it stands now. */
  #standing(others: Undo<unknown>['others']): string {
    return JSON.stringify([this.layers, others && this.#otherCaptures()])
  }

  #currentKey(): string {
    const { creatorId, scene, format } = this.context
    return JSON.stringify([creatorId, scene?.id, format])
  }
}

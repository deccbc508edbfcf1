/*
 * Joins the layer panel and the media panel of a scene with the studio's state, the scene store
 * and the bridge. Both panels save through the same store and ask for the current creator, scene
 * and canvas through one shared context. What they fetch goes into the studio's state, where the
 * readiness check finds it. After such changes draw() brings the panels up to date.
 */
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import { createButton, createSegments, element, show } from '../../../base/page-tools/window/index.ts'
import type { outputBridge } from '../../output/bridge.ts'
import type { SceneMediaStatus } from '../../output/media-status.ts'
import { BroadcastLayerPanel, BroadcastMediaPanel } from '../../output/window/index.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { ReadyInputs } from './ready-inputs.ts'
import type { SceneStore } from './scene-store.ts'
import type { StudioSound, StudioState } from './studio-state.ts'

const SOURCES_ARE_THERE = 'Selected sources are available. Finish saving, then approve capture and start when ready.'

export interface LayerPanelsOptions {
  studio: StudioState
  scenes: SceneStore
  inputs: ReadyInputs
  bridge: Pick<BridgeOf<typeof outputBridge>, 'broadcastMedia' | 'importBroadcastMedia' | 'controlBroadcastMedia'>
  sound: StudioSound & { setSourceAudio(id: string, wanted: boolean): Promise<unknown> }
  close(): void
}

/** Where the sources of a scene are arranged, beside its picture. */
export class LayerPanels {
  readonly root: HTMLElement
  readonly #studio: StudioState
  readonly #inputs: ReadyInputs
  readonly #layers: BroadcastLayerPanel
  readonly #media: BroadcastMediaPanel
  readonly #canvas = createSegments<BroadcastCanvas>(
    'Editing canvas',
    [
      { value: 'landscape', label: 'Landscape' },
      { value: 'portrait', label: 'Portrait' },
    ],
    (editCanvas) => this.#studio.set({ editCanvas }),
  )

  constructor({ studio, scenes, inputs, bridge, sound, close }: LayerPanelsOptions) {
    this.#studio = studio
    this.#inputs = inputs
    // A function rather than a value, so the panels get the scene and canvas of the moment they
    // ask, not those at construction.
    const context = () => ({ creatorId: studio.creator, scene: studio.scene, format: studio.now.editCanvas })
    /** For whoever was led here by a source that is missing: whether all are there now. */
    async function lookAgain(): Promise<void> {
      const isCurrent = studio.scope()
      await inputs.refresh()
      const { items } = studio.readinessOf()
      // Stays silent if the creator or scene has moved on, if the devices are still unknown, or if
      // even one of several sources is unavailable.
      if (!isCurrent() || !studio.now.inventory || items.some(({ reason }) => reason === 'source-unavailable')) return
      studio.say(SOURCES_ARE_THERE)
    }
    this.#layers = new BroadcastLayerPanel({
      context,
      async save(edit) {
        // Only a successful save is followed by the look, which isn't awaited, so the panel
        // needn't wait for the devices.
        if (await scenes.save(edit)) void lookAgain()
      },
      inventory: () => studio.now.inventory,
      discover: () => inputs.refresh(),
      sourceAudio: (id, wanted) => sound.setSourceAudio(id, wanted),
      sourceAudioSelected: (id) => sound.selectedIds.includes(id),
    })
    // A scene is checked against them: with those of an earlier look, what is added now would seem to be gone.
    const listFiles = async () => {
      const isCurrent = studio.scope()
      const files = await bridge.broadcastMedia()
      // A late answer isn't written into a studio that has moved on, though the panel that asked
      // still gets its files.
      if (isCurrent()) studio.set({ media: files.assets })
      return files
    }
    this.#media = new BroadcastMediaPanel({
      context,
      save: (edit) => scenes.save(edit),
      list: listFiles,
      async importFile(kind) {
        const file = await bridge.importBroadcastMedia(kind)
        // Awaited before the file is handed back, so the studio already knows it when the panel
        // saves a layer with it. Without a file there is nothing new to list.
        if (file) await listFiles()
        return file
      },
      control: (media) => bridge.controlBroadcastMedia(media),
    })
    this.root = element(
      'div',
      { class: 'broadcastArrange' },
      element('div', { class: 'actions' }, createButton('Done arranging', 'secondary', close), this.#canvas.root),
      this.#layers.root,
      this.#media.root,
    )
  }

  /** A layer can only be saved once its device is known to be there. */
  open(): void {
    this.draw()
    // A known inventory isn't fetched again just because the panels open.
    if (!this.#studio.now.inventory) void this.#inputs.refresh()
  }

  draw(): void {
    const { mode, editCanvas } = this.#studio.now
    this.#canvas.choose(editCanvas)
    // Only in dual mode are there two canvases to choose between.
    show(this.#canvas.root, mode === 'dual')
    this.#layers.sync()
    this.#media.sync()
  }

  /** Leads to the source at that place among the scene's. */
  review(place: number): void {
    void this.#layers.reviewSource(place)
  }

  observe(files: readonly SceneMediaStatus[], scene: string): void {
    this.#media.observe(files, scene)
  }
}

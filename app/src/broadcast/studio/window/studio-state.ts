import { Listeners } from '../../../base/core/listeners.ts'
import type { BroadcastMediaAsset } from '../../../stream/overlay-projects/media-layer.ts'
import type { OverlayStudioScene } from '../../../stream/overlay-projects/overlay-project.ts'
import type { BroadcastCanvasMode } from '../../devices/broadcast-plan.ts'
import type { BroadcastDevice, BroadcastDeviceInventory } from '../../devices/device-inventory.ts'
import type { BroadcastWorkspaceData } from '../../output/bridge.ts'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import { type BroadcastReadiness, broadcastReadiness } from '../../readiness/readiness.ts'
import type { BroadcastStartFailure } from '../../readiness/start-failure.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastLiveState } from '../../shared/live-state.ts'
import { isLiveRunning, isOutputRunning, isSending } from '../start-intent.ts'

/** The sounds that the next output takes. */
export interface StudioSound {
  readonly selectedIds: readonly string[]
  /** There is sound, or the creator said that none is wanted. */
  readonly ready: boolean
  /** Sound was chosen, and none of it is heard. */
  readonly silent: boolean
}

export interface StudioStream extends BroadcastLiveState {
  /** The name of the camera, screen or sound with which it ended, where that is known. */
  endedInput?: string
}

/** What a new creator begins with. */
const fresh = () => ({
  /** The saved projects, replaced as a whole with every load and save. */
  data: undefined as BroadcastWorkspaceData | undefined,
  loadFailed: false,
  /** The newest answer about the outputs. */
  status: undefined as BroadcastOutputStatus | undefined,
  consent: false,
  /** Why the last preview, recording or stream didn't start. */
  failure: undefined as BroadcastStartFailure | undefined,
  /** Something else was begun since the last stream, so how that ended is no news any more. */
  streamIsPast: false,
  /** Outputs that were changed since the last stream: how they fared in it is no news any more. */
  changedOutputs: [] as readonly string[],
  /** What can be captured and played, as it was listed last. */
  inventory: undefined as BroadcastDeviceInventory | undefined,
  media: undefined as readonly BroadcastMediaAsset[] | undefined,
  /** The scenes that can be put on air now. */
  preparedSceneIds: [] as readonly string[],
  /** The cameras, screens and sounds that were made ready last: one that is gone is on no list any more. */
  preparedInputs: [] as readonly BroadcastDevice[],
  /** What is on air, as the program's last picture told. */
  monitoredScene: '',
  monitoredCanvases: {} as Partial<Record<BroadcastCanvas, string>>,
  /** Where the next scene change is seen, while both canvases are live. */
  takeScope: 'both' as BroadcastCanvas | 'both',
  /** The program is shown rather than the saved design, while there is one. */
  showProgram: true,
  notice: '',
})

type Creators = ReturnType<typeof fresh>

interface Choices {
  project: string
  /** Made ready together with the first, so that it can be put on air. */
  secondProject: string
  /** The show that was chosen last, with what was ready beside it. */
  show: { project: string; second: string } | undefined
  mode: BroadcastCanvasMode
  editCanvas: BroadcastCanvas
  /** While the computer struggles, the game comes before the studio's own picture. */
  gamePriority: boolean
}

const firstChoices: Readonly<Choices> = {
  project: '',
  secondProject: '',
  show: undefined,
  mode: 'landscape',
  editCanvas: 'landscape',
  gamePriority: true,
}

interface Work {
  visible: boolean
  /** An action on the outputs is under way, and every other one waits. */
  busy: boolean
  savingScene: boolean
  /** Devices and files, which a start needs, are being listed. */
  checking: boolean
}

export interface StudioFields extends Creators, Choices, Work {}

/** What all parts of the studio's page know together. Each change is drawn by all of them at once. */
export class StudioState {
  readonly changed = new Listeners()
  sound: StudioSound = { selectedIds: [], ready: false, silent: false }
  #creator = ''
  #generation = 0
  #readiness: { key: string; of: readonly unknown[]; value: BroadcastReadiness } | undefined
  #fields: StudioFields = {
    ...fresh(),
    ...firstChoices,
    visible: false,
    busy: false,
    savingScene: false,
    checking: false,
  }

  get now(): Readonly<StudioFields> {
    return this.#fields
  }

  get creator(): string {
    return this.#creator
  }

  set(change: Partial<StudioFields>): void {
    this.#fields = { ...this.#fields, ...change }
    this.changed.tellNow()
  }

  chooseMode(mode: BroadcastCanvasMode): void {
    this.set({ mode, consent: false, ...(mode !== 'dual' && { editCanvas: mode }) })
  }

  /** Nothing of the former creator stays. */
  setCreator(creator: string): void {
    this.#creator = creator
    this.set(firstChoices)
    this.forget()
  }

  forget(): void {
    this.#generation += 1
    this.#readiness = undefined
    this.set({ ...fresh(), busy: false, savingScene: false, checking: false })
  }

  /** Answers whether the page still belongs to whoever it belonged to now. */
  scope(): () => boolean {
    const generation = this.#generation
    return () => generation === this.#generation && this.#creator !== ''
  }

  say(notice: string): void {
    this.set({ notice })
  }

  get running(): boolean {
    return isOutputRunning(this.now.status)
  }

  /** More than the creator alone may see it. */
  get sending(): boolean {
    return isSending(this.now.status)
  }

  /** The stream that runs, or what is still to be told of the last one. */
  get stream(): StudioStream | undefined {
    const { status, streamIsPast, changedOutputs } = this.now
    const live = status?.live
    if (!live || isLiveRunning(live.phase)) return live
    const outputs = streamIsPast ? [] : live.outputs.filter(({ id }) => !changedOutputs.includes(id))
    return { ...live, outputs, endedInput: this.#endedInput }
  }

  get #endedInput(): string {
    const { status, preparedInputs } = this.now
    return preparedInputs.find(({ id }) => id === status?.endedInput)?.label ?? ''
  }

  get scene(): OverlayStudioScene | undefined {
    return this.now.data?.config.scenes.find(({ id }) => id === this.now.project)
  }

  nameOf(sceneId: string): string {
    return this.now.data?.config.scenes.find(({ id }) => id === sceneId)?.name ?? 'Prepared scene'
  }

  /** The scenes that a start makes ready. Every check and every start asks here. */
  get startSceneIds(): string[] {
    const { project, secondProject } = this.now
    return [...new Set([project, secondProject])].filter(Boolean)
  }

  /** How ready everything is; worked out anew only when something that it depends on has changed. */
  readinessOf(canvas?: BroadcastCanvas): BroadcastReadiness {
    const { data, status, inventory, media, failure, mode, project, consent, busy } = this.now
    const { selectedIds, ready } = this.sound
    const seen = status && [
      status.runtimeReady,
      status.encoder,
      status.routes,
      status.videoSettings,
      status.live.phase,
      status.recording.phase,
    ]
    const of = [data?.config, inventory, media, failure]
    const key = JSON.stringify([canvas, mode, project, this.startSceneIds, consent, busy, selectedIds, ready, seen])
    const known = this.#readiness
    if (known?.key === key && known.of.every((value, place) => value === of[place])) return known.value
    const value = broadcastReadiness({
      config: data?.config ?? null,
      sceneId: project,
      sceneIds: this.startSceneIds,
      mode,
      audioIds: selectedIds,
      inventory: inventory ?? null,
      media: media ?? null,
      status,
      soundReady: ready,
      consent,
      busy,
      failure: failure ?? null,
      ...(canvas && { canvas }),
    })
    this.#readiness = { key, of, value }
    return value
  }
}

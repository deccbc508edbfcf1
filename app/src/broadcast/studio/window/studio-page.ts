import {
  createSegments,
  createStateWord,
  createTabs,
  element,
  placeChildren,
  type StateName,
  setClass,
  setState,
  show,
  type Tabs,
} from '../../../base/page-tools/window/index.ts'
import type { BroadcastCanvasMode } from '../../devices/broadcast-plan.ts'
import type { BroadcastMixerPanel } from '../../devices/window/index.ts'
import type { BroadcastReadyAction, BroadcastReadyItem } from '../../readiness/ready-item.ts'
import type { BroadcastSetupStepId } from '../../readiness/setup-steps.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import { isRecordingRunning, type StudioStatus } from '../start-intent.ts'
import { GoLive, type GoLiveBridge } from './go-live.ts'
import { OutputActions, type OutputActionsOptions } from './output-actions.ts'
import { OutputList } from './output-list.ts'
import { OutputSettings } from './output-settings.ts'
import { OutputSetup, type OutputSetupOptions } from './output-setup.ts'
import { OutputWatch, type OutputWatchOptions } from './output-watch.ts'
import { Preparation, type PreparationBridge } from './preparation.ts'
import { ProgramView } from './program-view.ts'
import { type ReadyBridge, ReadyInputs } from './ready-inputs.ts'
import { ReadyPanel } from './ready-panel.ts'
import { SceneList } from './scene-list.ts'
import { type SceneBridge, SceneStore } from './scene-store.ts'
import { SourceChoice } from './source-choice.ts'
import { StartBar } from './start-bar.ts'
import { createStudioMixer, type SoundBridge } from './studio-mixer.ts'
import { StudioState } from './studio-state.ts'

/** Wide enough for the chat to stand beside the picture. */
const WIDE = 1180

export interface StudioPageOptions {
  bridge: SceneBridge &
    ReadyBridge &
    SoundBridge &
    PreparationBridge &
    GoLiveBridge &
    OutputActionsOptions['bridge'] &
    OutputSetupOptions['bridge'] &
    OutputWatchOptions['bridge']
  overlayOrigin: string
  /** Opens a scene where it is arranged. */
  edit(project: string, canvas: BroadcastCanvas): void
  openStreamDetails(): void
  /** The chat stands in the page's dock now, or must leave it. */
  dockShown(shown: boolean): void
}

type Tab = 'canvas' | 'live' | 'sound'

/** The page from the first camera to "you are live". It only joins its parts: they share one state, and each draws itself. */
export class StudioPage {
  readonly root: HTMLElement
  /** Where the Live screen stands while this page is open. */
  readonly dock = element('div', { class: 'broadcastDock' })
  readonly state = new StudioState()
  readonly #options: StudioPageOptions
  readonly #scenes: SceneStore
  readonly #watch: OutputWatch
  readonly #inputs: ReadyInputs
  readonly #goLive: GoLive
  readonly #actions: OutputActions
  readonly #sound: BroadcastMixerPanel
  readonly #sources: SourceChoice
  readonly #settings: OutputSettings
  readonly #bar: StartBar
  readonly #ready = new ReadyPanel((item, action) => void this.#fix(item, action))
  readonly #program: ProgramView
  readonly #headline = createStateWord('quiet', 'Offline')
  readonly #tabs: Tabs<Tab>
  readonly #center = element('div', { class: 'broadcastCenter' })
  readonly #side: HTMLElement
  readonly #soundPane = element('div', { class: 'broadcastSoundPane' })
  readonly #draws: (() => void)[]
  #narrow = false
  #docked = false

  constructor(options: StudioPageOptions) {
    this.#options = options
    const { bridge, overlayOrigin } = options
    const studio = this.state
    this.#scenes = new SceneStore(studio, bridge)
    this.#inputs = new ReadyInputs(studio, bridge)
    this.#sound = createStudioMixer(studio, bridge, this.#inputs)
    studio.sound = this.#sound
    this.#program = new ProgramView(studio, overlayOrigin)
    this.#watch = new OutputWatch({
      studio,
      bridge,
      show: (frame) => {
        this.#program.showFrame(frame, this.#watch.limited)
        this.#sound.levels(frame?.levels ?? [])
      },
      watched: () => !this.#narrow || this.#tabs.chosen !== 'live',
    })
    const watch = this.#watch
    const preparation = new Preparation(studio, bridge)
    this.#goLive = new GoLive({
      studio,
      bridge,
      scenes: this.#scenes,
      watch,
      preparation,
      plan: rememberedPlan(),
      cancelled: () => this.#bar.live.focus({ preventScroll: true }),
    })
    this.#actions = new OutputActions({
      studio,
      bridge,
      watch,
      inputs: this.#inputs,
      preparation,
      goLive: this.#goLive,
      notReady: () => this.#ready.focusFirst(),
    })
    const setup = new OutputSetup({ studio, bridge, watch })
    this.#settings = new OutputSettings(studio, setup, (step) => this.#goTo(step))
    const outputs = new OutputList(studio, {
      edit: (id) => this.#settings.open(id),
      turn: (id, enabled) => void setup.changeRoute({ id, enabled }),
    })
    const actions = this.#actions
    this.#bar = new StartBar(studio, {
      consent: (on) => void actions.setConsent(on),
      preview: () => void actions.togglePreview(),
      live: () => void actions.toggleLive(),
      canvas: (canvas) => void actions.toggleCanvas(canvas),
      take: (scene, canvas) => void actions.take(scene, canvas),
      settings: () => this.#settings.open(),
    })
    const list = new SceneList(studio, this.#scenes, {
      choose: (project) => studio.set({ project, ...(!studio.running && { consent: false }) }),
      edit: () => this.#edit(),
    })
    this.#sources = new SourceChoice(studio, this.#scenes, this.#inputs)
    const mode = createSegments<BroadcastCanvasMode>(
      'Canvas',
      [
        { value: 'landscape', label: 'Landscape' },
        { value: 'portrait', label: 'Portrait' },
        { value: 'dual', label: 'Both' },
      ],
      (value) => this.#setMode(value),
    )
    this.#side = element('div', { class: 'broadcastSide' }, list.root, this.#sources.root, outputs.root)
    this.#tabs = createTabs<Tab>(
      'Parts of the studio',
      'broadcastTab',
      [
        { id: 'canvas', label: 'Picture' },
        { id: 'live', label: 'Chat and events' },
        { id: 'sound', label: 'Sound' },
      ],
      () => this.#arrange(),
    )
    this.root = element(
      'div',
      { id: 'broadcastWorkspace' },
      element(
        'header',
        { class: 'broadcastHead' },
        element('h2', { text: 'Broadcast Studio' }),
        this.#headline,
        mode.root,
        element(
          'div',
          { class: 'actions' },
          quiet('Stream details', options.openStreamDetails),
          quiet('Output settings', () => this.#settings.open()),
          element('span', { 'data-heading-actions': '' }),
        ),
      ),
      this.#tabs.root,
      element('div', { class: 'broadcastBody' }, this.#side, this.#center, this.dock),
      this.#bar.root,
      this.#settings.root,
      this.#goLive.dialog.root,
    )
    this.#draws = [
      () => list.draw(),
      () => this.#sources.draw(),
      () => outputs.draw(),
      () => this.#sound.sync(),
      () => this.#program.draw(),
      () => this.#ready.draw(this.#shownItems()),
      () => this.#bar.draw(),
      () => this.#settings.root.open && this.#settings.draw(),
      () => mode.choose(studio.now.mode),
      () => this.#drawHeadline(),
    ]
    studio.changed.add(() => {
      for (const draw of this.#draws) draw()
    })
    new ResizeObserver(([entry]) => this.#fit(entry!.contentRect.width)).observe(this.root)
    this.#arrange()
  }

  get busy(): boolean {
    return this.state.now.busy || this.state.now.savingScene
  }

  show(creator: string): void {
    if (creator !== this.state.creator) this.setCreator(creator)
    this.state.set({ visible: true })
    this.#arrange()
    if (!creator) return
    void this.#scenes.load()
    void this.#watch.refresh()
  }

  /** What is on air goes on. Only what the creator alone sees ends with the page. */
  hide(): void {
    const waited = this.#goLive.pending
    this.#goLive.cancel()
    if (!waited && this.state.now.status?.preview.active) {
      void this.#options.bridge.stopBroadcastPreview().catch(() => {})
      this.state.set({ consent: false })
    }
    this.#settings.close()
    this.#watch.stop()
    this.state.set({ visible: false })
    this.#arrange()
  }

  setCreator(creator: string): void {
    this.#goLive.cancel()
    this.#settings.close()
    this.#watch.forget()
    this.state.setCreator(creator)
    if (!creator) return
    if (this.state.now.visible) {
      void this.#scenes.load()
      void this.#watch.refresh()
    }
  }

  /** Somebody else has changed what is on air. */
  refresh(): void {
    if (this.state.now.visible) void this.#watch.refresh()
  }

  /** Before anything is chosen, the steps lead the way; a list of faults would only frighten. */
  #shownItems(): readonly BroadcastReadyItem[] {
    const { status } = this.state.now
    if (!status || this.state.running) return []
    const { items, streamSetup, routeReady } = this.state.readinessOf()
    return streamSetup && routeReady ? items : items.filter(({ reason }) => reason !== 'route-missing')
  }

  #setMode(mode: BroadcastCanvasMode): void {
    this.state.set({
      mode,
      ...(mode !== 'dual' && { editCanvas: mode }),
      ...(!this.state.running && { consent: false }),
    })
  }

  #drawHeadline(): void {
    const [state, words] = standing(this.state.now.status)
    setState(this.#headline, state, words)
    setClass(this.root, 'onAir', this.state.now.status?.live.live ?? false)
  }

  #fit(width: number): void {
    if (width === 0) return
    const narrow = width < WIDE
    if (narrow === this.#narrow) return
    this.#narrow = narrow
    this.#arrange()
  }

  /** In a narrow window one part shows at a time, and the buttons that start and stop always. */
  #arrange(): void {
    const narrow = this.#narrow
    const tab = this.#tabs.chosen ?? 'canvas'
    setClass(this.root, 'broadcastNarrow', narrow)
    show(this.#tabs.root, narrow)
    const parts = [this.#program.root, this.#ready.root]
    if (narrow) this.#soundPane.append(this.#sound.root)
    placeChildren(this.#center, narrow ? parts : [...parts, this.#sound.root])
    if (narrow && !this.#soundPane.isConnected) this.#center.after(this.#soundPane)
    show(this.#soundPane, narrow && tab === 'sound')
    show(this.#side, !narrow || tab === 'canvas')
    show(this.#center, !narrow || tab === 'canvas')
    show(this.dock, !narrow || tab === 'live')
    const docked = this.state.now.visible && !this.dock.hidden
    if (docked === this.#docked) return
    this.#docked = docked
    this.#options.dockShown(docked)
  }

  #openTab(tab: Tab): void {
    this.#tabs.choose(tab)
    this.#arrange()
  }

  #goTo(step: BroadcastSetupStepId): void {
    this.#openTab(step === 'sound' ? 'sound' : 'canvas')
    if (step === 'sources') void this.#inputs.refresh(true)
    if (step === 'sound') void this.#sound.reviewSources()
    else if (step === 'sources') this.#sources.focus()
    else this.#bar.consent.focus()
  }

  #edit(): void {
    const { project, editCanvas } = this.state.now
    if (project) this.#options.edit(project, editCanvas)
  }

  async #fix({ source }: BroadcastReadyItem, { fix }: BroadcastReadyAction): Promise<void> {
    const studio = this.state
    if (this.busy || !studio.now.data) return
    switch (fix) {
      case 'recheck':
        studio.set({ failure: undefined, notice: '', checking: true })
        await this.#inputs.refresh(true)
        studio.set({ checking: false })
        return
      case 'review-source':
        if (source?.kind === 'audio-input') {
          this.#openTab('sound')
          return this.#sound.reviewSources(source.index)
        }
        this.#reviewScene(source)
        return this.#goTo('sources')
      case 'review-sound':
        return this.#goTo('sound')
      case 'add-screen-capture':
        return this.#goTo('sources')
      case 'edit-scene':
      case 'edit-media':
        return this.#edit()
      case 'output-settings':
        return this.#settings.open()
      case 'choose-dual':
        return this.#setMode('dual')
      default:
        if (this.#narrow) this.#openTab('sound')
        await this.#sound.fixSound(fix)
    }
  }

  #reviewScene(source: BroadcastReadyItem['source']): void {
    const project = source && this.state.startSceneIds[source.sceneIndex]
    if (project) this.state.set({ project, ...(source.canvas && { editCanvas: source.canvas }) })
  }
}

function quiet(text: string, press: () => void): HTMLButtonElement {
  return element('button', { class: 'quiet', text, onclick: press })
}

/** How the whole broadcast stands, in one glance. */
export function standing(status: StudioStatus | undefined): [StateName, string] {
  if (!status) return ['quiet', 'Looking…']
  const { phase, outputs } = status.live
  const live = outputs.filter((output) => output.live && output.phase === 'live').length
  if (phase === 'unconfirmed') return ['bad', 'End not confirmed']
  if (phase === 'stopping') return ['waiting', 'Ending your stream']
  if (live > 0 && live === outputs.length)
    return ['good', live === 1 ? 'You are live' : `You are live on ${live} outputs`]
  if (live > 0) return ['waiting', `Live on ${live} of ${outputs.length} outputs`]
  if (phase === 'starting' || phase === 'live') return ['waiting', 'Connecting']
  if (isRecordingRunning(status.recording?.phase)) return ['good', 'Recording']
  if (phase === 'failed') return ['bad', 'Your stream has stopped']
  return status.preview.active ? ['info', 'Private preview'] : ['quiet', 'Offline']
}

const PLAN = 'qiv-broadcast-plan'

/** A window that is loaded anew while it is live can still let the other canvas join. */
function rememberedPlan(memory: Storage = sessionStorage): { id: string } {
  return {
    get id() {
      return memory.getItem(PLAN) ?? ''
    },
    set id(id) {
      memory.setItem(PLAN, id)
    },
  }
}

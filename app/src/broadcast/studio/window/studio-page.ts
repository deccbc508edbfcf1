/*
 * Builds the parts of the Broadcast Studio page around one shared state and wires them to each
 * other. Parts change that state, and one listener added at the end of the constructor then
 * redraws them, so they needn't call each other to stay current. Frames of the running program
 * take a separate path, from the watch through `#showFrame` to the picture, outputs, sound levels
 * and layer panels. The owner calls `show`, `hide` and `setCreator`; loading happens only while
 * the page is visible and a creator is set.
 */
import {
  createButton,
  createSegments,
  createStateWord,
  element,
  pageStorage,
  setFlag,
  setState,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { BroadcastCanvasMode } from '../../devices/broadcast-plan.ts'
import type { BroadcastMixerPanel } from '../../devices/window/index.ts'
import type { BroadcastProgramFrame } from '../../output/program-frame.ts'
import type { BroadcastReadyItem } from '../../readiness/ready-item.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import { isLiveRunning } from '../start-intent.ts'
import { GoLive, type GoLiveBridge } from './go-live.ts'
import { LayerPanels, type LayerPanelsOptions } from './layer-panels.ts'
import { OutputActions, type OutputActionsOptions } from './output-actions.ts'
import { OutputList } from './output-list.ts'
import { OutputSettings } from './output-settings.ts'
import { OutputSetup, type OutputSetupOptions } from './output-setup.ts'
import { OutputWatch, type OutputWatchOptions } from './output-watch.ts'
import { Preparation, type PreparationBridge } from './preparation.ts'
import { ProgramView } from './program-view.ts'
import { type ReadyBridge, ReadyInputs } from './ready-inputs.ts'
import { ReadyPanel } from './ready-panel.ts'
import { Recorder, type RecorderOptions } from './recorder.ts'
import { SceneList } from './scene-list.ts'
import { type SceneBridge, SceneStore } from './scene-store.ts'
import { SourceChoice } from './source-choice.ts'
import { standing } from './standing.ts'
import { StartBar } from './start-bar.ts'
import { StudioGuide } from './studio-guide.ts'
import { StudioLayout } from './studio-layout.ts'
import { createStudioMixer, type SoundBridge } from './studio-mixer.ts'
import { StudioState } from './studio-state.ts'

const GAME_PRIORITY = 'qiv-broadcast-game-priority'
const KEPT =
  'Viewers keep seeing the sources this stream began with; changes show from the next. To hide your camera now, put another scene on air.'

export interface StudioPageOptions {
  /**
   * One object serves the parts named here. A part that needs another call widens its own bridge
   * type, and this intersection then demands it from the caller.
   */
  bridge: SceneBridge &
    ReadyBridge &
    SoundBridge &
    PreparationBridge &
    GoLiveBridge &
    LayerPanelsOptions['bridge'] &
    OutputActionsOptions['bridge'] &
    OutputSetupOptions['bridge'] &
    OutputWatchOptions['bridge'] &
    RecorderOptions['bridge']
  overlayOrigin: string
  /** Opens a scene where it is arranged. */
  edit(project: string, canvas: BroadcastCanvas): void
  /** A scene has other sources now: whoever shows the projects beside the studio reads them anew. */
  sceneSaved(): void
  openStreamDetails(): void
  openSearch(): void
  /** Leads to what the evening came to. */
  openReport(): void
  copyReport(text: string): Promise<unknown>
  /** The Live screen belongs into the page's dock now, or must leave it. */
  dockShown(shown: boolean): void
}

/** The page from the first camera to "you are live". It joins its parts, which share one state and each draw themselves. */
export class StudioPage {
  readonly dock = element('div', { class: 'broadcastDock' })
  readonly state = new StudioState()
  readonly #options: StudioPageOptions
  readonly #scenes: SceneStore
  readonly #watch: OutputWatch
  readonly #goLive: GoLive
  readonly #recorder: Recorder
  readonly #sound: BroadcastMixerPanel
  readonly #settings: OutputSettings
  readonly #program: ProgramView
  readonly #outputs: OutputList
  readonly #panels: LayerPanels
  readonly #overview: HTMLElement
  readonly #layout: StudioLayout

  constructor(options: StudioPageOptions) {
    // These callbacks are taken off `options` and called without it, so they must not rely on
    // `this`.
    const { bridge, overlayOrigin, copyReport, sceneSaved } = options
    const studio = this.state
    const memory = pageStorage()
    studio.set({ gamePriority: memory.read(GAME_PRIORITY) !== false })
    this.#options = options
    this.#scenes = new SceneStore(studio, bridge, sceneSaved)
    const scenes = this.#scenes
    const inputs = new ReadyInputs(studio, bridge)
    this.#sound = createStudioMixer(studio, bridge, inputs)
    const sound = this.#sound
    // The state works out readiness from this object's `selectedIds` and `ready`. Until it is set
    // here, the state holds a placeholder with no sound chosen and not ready.
    studio.sound = sound
    this.#program = new ProgramView(studio, scenes, overlayOrigin, (gamePriority) => {
      memory.write(GAME_PRIORITY, gamePriority)
      studio.set({ gamePriority })
    })
    this.#watch = new OutputWatch({
      studio,
      bridge,
      show: (frame) => this.#showFrame(frame),
      // `#layout` is assigned much further down, so this has to stay a function that is called
      // later. Reading the value here would fail.
      watched: () => this.#layout.showsProgram,
    })
    const watch = this.#watch
    const preparation = new Preparation(studio, bridge)
    this.#recorder = new Recorder({ studio, bridge, watch, preparation })
    const recorder = this.#recorder
    this.#goLive = new GoLive({
      studio,
      bridge,
      scenes,
      watch,
      preparation,
      plan: rememberedPlan(),
      // `bar` is declared below, as is `guide`, which other callbacks use. That works because
      // these functions run only after the constructor has passed those declarations; a part that
      // called one while being built would throw.
      cancelled: () => bar.live.focus({ preventScroll: true }),
    })
    const goLive = this.#goLive
    const ready = new ReadyPanel((item, action) => void guide.fix(item, action))
    // The picture is opened before the focus moves, because an element that isn't rendered can't
    // take the focus.
    const notReady = () => {
      this.#layout.openPicture()
      ready.focusFirst()
    }
    const actions = new OutputActions({ studio, bridge, watch, inputs, preparation, goLive, recorder, notReady })
    const setup = new OutputSetup({ studio, bridge, watch })
    this.#settings = new OutputSettings(studio, setup, (step) => guide.goTo(step))
    const bar = new StartBar(studio, {
      consent: (on) => void actions.setConsent(on),
      preview: () => void actions.togglePreview(),
      record: (seconds) => void recorder.toggle(seconds),
      openRecordings: () => recorder.openFolder(),
      openReport: options.openReport,
      live: () => void actions.toggleLive(),
      canvas: (canvas) => void actions.toggleCanvas(canvas),
      take: (scene, canvas) => void actions.take(scene, canvas),
      mend: (step) => guide.goTo(step),
    })
    this.#outputs = new OutputList(studio, {
      edit: (id) => this.#settings.open(id),
      turn: (id, enabled) => void setup.changeRoute({ id, enabled }),
      copyReport,
    })
    const outputs = this.#outputs
    const list = new SceneList(studio, scenes, {
      choose: (project) => scenes.choose(project),
      edit: () => this.#edit(),
    })
    const sources = new SourceChoice(studio, scenes, inputs, () => this.#arrange(true))
    this.#panels = new LayerPanels({ studio, scenes, inputs, bridge, sound, close: () => this.#arrange(false) })
    this.#overview = element('div', { class: 'broadcastOverview' }, sources.root, outputs.root)
    const kept = element('p', { class: 'broadcastPart broadcastKept', role: 'status', text: KEPT, hidden: true })
    const head = this.#createHead()
    this.#layout = new StudioLayout(
      {
        head: head.root,
        scenes: list.root,
        side: element('div', { class: 'broadcastSide' }, kept, this.#overview, this.#panels.root),
        center: element('div', { class: 'broadcastCenter' }, this.#program.root, ready.root),
        sound: sound.root,
        dock: this.dock,
        start: bar.root,
      },
      [this.#settings.root, sound.dialog, goLive.dialog.root],
      options.dockShown,
    )
    // Comes last of the parts because it leads to nearly everything built above: tabs, settings,
    // sources, layer panels and the consent box.
    const guide = new StudioGuide({
      studio,
      scenes,
      inputs,
      sound,
      openTab: (tab) => this.#layout.openTab(tab),
      openSettings: (output) => this.#settings.open(output),
      editScene: () => this.#edit(),
      chooseSources: () => void sources.choose(),
      // The panels have to be on show before one of them is asked to review a place, so the order
      // of these two calls matters.
      reviewSource: (place) => {
        this.#arrange(true)
        this.#panels.review(place)
      },
      arrange: () => this.#arrange(true),
      approve: () => bar.consent.focus(),
    })
    // Starts with the overview shown and the layer panels hidden, before the listener below
    // exists. The first redraw therefore skips the panels.
    this.#arrange(false)
    // Runs at every `studio.set` and whenever the mixer reports a change. What is called here must
    // not change the state unconditionally: each `set` tells the listeners again, and that would
    // go round without end.
    studio.changed.add(() => {
      for (const part of [list, sources, outputs, this.#program, bar, head]) part.draw()
      show(kept, isLiveRunning(studio.now.status?.live.phase))
      sound.sync()
      // Read after `sync`, so that the layout shows the mute state that the sync left behind.
      this.#layout.setMuted(sound.muted)
      ready.draw(this.#shownItems(), studio.now.busy || studio.now.savingScene)
      // Hidden panels and closed settings are passed over here. Whatever opens them has to bring
      // them up to date, as a change made meanwhile didn't reach them.
      if (!this.#panels.root.hidden) this.#panels.draw()
      if (this.#settings.root.open) this.#settings.draw()
      // These two act on the new state rather than draw it, and come after the parts already show
      // it.
      actions.followConsent()
      recorder.followEnd()
    })
  }

  get root(): HTMLElement {
    return this.#layout.root
  }

  show(creator: string): void {
    // On a hidden page `setCreator` loads nothing, so the load below is the only one. The
    // comparison matters because `setCreator` clears the studio even when it is given the same
    // creator again.
    if (creator !== this.state.creator) this.setCreator(creator)
    this.state.set({ visible: true })
    this.#layout.setOpen(true)
    this.#load()
  }

  /** What is on air goes on. Only what the creator alone sees ends with the page. */
  hide(): void {
    // Has to be read before `cancel`, which ends the waiting that it asks about.
    const waited = this.#goLive.pending
    this.#goLive.cancel()
    if (!waited && this.state.now.status?.preview.active) {
      // Nobody waits for the answer, and a failed stop is swallowed so that it can't surface as an
      // unhandled rejection while the page closes.
      void this.#options.bridge.stopBroadcastPreview().catch(() => {})
    }
    this.#settings.close()
    this.#sound.closeSources()
    this.#watch.stop()
    this.state.set({ visible: false })
    this.#layout.setOpen(false)
  }

  setCreator(creator: string): void {
    // The pending start and open settings belong to the former creator, so they end before the
    // state changes hands. The state then resets its fields and moves on its generation, after
    // which scope checks taken earlier answer false.
    this.#goLive.cancel()
    this.#settings.close()
    this.#watch.forget()
    this.state.setCreator(creator)
    if (this.state.now.visible) this.#load()
  }

  /** The saved projects have changed. */
  reload(): void {
    // A hidden page may skip this, as in `refresh` below, because `show` loads the scenes and the
    // status anyway.
    if (this.state.now.visible) void this.#scenes.load()
  }

  /** What is on air has changed. */
  refresh(): void {
    if (this.state.now.visible) void this.#watch.refresh()
  }

  #load(): void {
    // Without a creator there is nothing to ask for. Otherwise the three requests start side by
    // side, and none waits for another.
    if (!this.state.creator) return
    void this.#scenes.load()
    void this.#watch.refresh()
    void this.#recorder.tellCompleted()
  }

  #showFrame(frame: BroadcastProgramFrame | undefined | null): void {
    this.#program.showFrame(frame, this.#watch.limited)
    this.#outputs.observe(frame?.paintPerformance)
    // Without a frame the levels get an empty list, so the meters aren't left with the values of
    // the last frame.
    this.#sound.levels(frame?.levels ?? [])
    if (!this.#panels.root.hidden) this.#panels.observe(frame?.media ?? [], frame?.sceneId ?? '')
  }

  #createHead(): { root: HTMLElement; draw(): void } {
    const studio = this.state
    const word = createStateWord('quiet', 'Offline')
    const mode = createSegments<BroadcastCanvasMode>(
      'Canvas',
      [
        { value: 'landscape', label: 'Landscape' },
        { value: 'portrait', label: 'Portrait' },
        { value: 'dual', label: 'Both' },
      ],
      (value) => studio.chooseMode(value),
    )
    // Kept as a list because `draw` disables exactly these two while no creator is set; the tool
    // search beside them stays usable.
    const ofCreator = [
      createButton('Stream details', 'quiet', this.#options.openStreamDetails),
      createButton('Output settings', 'quiet', () => this.#settings.open()),
    ]
    const actions = element(
      'div',
      { class: 'actions' },
      createButton('Find a tool', 'quiet', this.#options.openSearch),
      ...ofCreator,
      element('span', { 'data-heading-actions': '' }),
    )
    // The header names the page for everybody who sees it.
    const title = element('h2', {}, element('span', { class: 'srOnly', text: 'Broadcast Studio: ' }), word)
    return {
      root: element('header', { class: 'broadcastHead' }, title, mode.root, actions),
      // Uses `#layout`, which the constructor assigns only after this head has been made, so it
      // must not be called before then.
      draw: () => {
        const { status, busy, mode: chosen, streamIsPast } = studio.now
        if (studio.creator) setState(word, ...standing(status, streamIsPast))
        else setState(word, 'waiting', 'Connect this computer first')
        this.#layout.setOnAir(status?.live.live ?? false)
        for (const button of ofCreator) setFlag(button, 'disabled', !studio.creator)
        mode.choose(chosen)
        // The canvas can't be switched while an action is under way or while the studio is
        // sending.
        for (const input of mode.root.querySelectorAll('input')) setFlag(input, 'disabled', busy || studio.sending)
      },
    }
  }

  #shownItems(): readonly BroadcastReadyItem[] {
    const { status } = this.state.now
    // The list is empty before the first status arrives and again while sending, when there is no
    // start left to prepare.
    return status && !this.state.sending ? this.state.readinessOf().items : []
  }

  #arrange(arranges: boolean): void {
    // Overview and layer panels share the side column, and exactly one of them is shown. The
    // panels are unhidden before `open`, so a redraw during that call reaches them.
    show(this.#overview, !arranges)
    show(this.#panels.root, arranges)
    if (arranges) this.#panels.open()
  }

  #edit(): void {
    const { project, editCanvas } = this.state.now
    // With no scene chosen, `project` is the empty string and nothing opens.
    if (project) this.#options.edit(project, editCanvas)
  }
}

const PLAN = 'qiv-broadcast-plan'

/** A window that is loaded anew while it is live can still let the other canvas join. */
function rememberedPlan(memory: Storage = sessionStorage): { id: string } {
  return {
    get id() {
      // No stored plan reads as the empty string, so callers never meet null.
      return memory.getItem(PLAN) ?? ''
    },
    set id(id) {
      memory.setItem(PLAN, id)
    },
  }
}

/*
 * Draws the card of the Countdown pack and carries out its buttons. Actions that call the bridge
 * go through #run, which lets one run at a time, shows its progress and hands a returned status to
 * #accept; #draw then sets the controls from what packControls allows. The shell calls for update,
 * which compares the connected creator with the one the card knows and starts over when they
 * differ. A rising generation number ties these together: an answer that comes back under an older
 * number is dropped.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import type { BridgeOf } from '../../../base/core/bridge-table.ts'
import {
  createButton,
  createCard,
  createChoiceField,
  createOfferedField,
  createStatusLine,
  element,
  optionsOf,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../overlay-projects/widget-placement.ts'
import type { StudioCard, StudioTools } from '../../overlay-studio/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import type { designPacksBridge } from '../bridge.ts'
import type { DesignPackStatus } from '../design-pack.ts'
import { packControls } from './pack-rules.ts'

/**
 * The text `loaded` also decides a tone: #run compares with it to keep a plain refresh quiet
 * instead of showing it as a success.
 */
const texts = {
  loading: 'Loading your installed packs…',
  loaded: 'Ready. Installation and previews do not change your stream.',
  installing: 'Verifying and installing pack…',
  installed: 'Pack installed and verified. Preview it, then choose a project below.',
  choosing: 'Choose an QIV pack file…',
  notChosen: 'Installation cancelled.',
  imported: 'Pack file verified and installed.',
  saving: 'Choose where to save the pack file…',
  notSaved: 'Save cancelled.',
  saved: 'Pack file saved. Install it through Install from pack file on a compatible Tavrin.',
  removing: 'Removing pack…',
  removed: 'Pack removed. Countdown settings are kept; standard appearance is restored.',
  applying: 'Saving current edits, then adding the design to your selected project…',
  unsaved: 'Your current edits could not be saved. The pack was not added.',
  otherCreator: 'Your account changed. Reload pack status.',
  failed: 'Could not complete the action. Try Refresh pack status.',
} as const

export type DesignPacksBridge = BridgeOf<typeof designPacksBridge>

function button(id: string, label: string, press: () => void, kind: 'secondary' | 'quiet' = 'secondary') {
  return createButton(label, kind, press, { id })
}

/** The pack's clock, as it stands over a game. */
export function createPackSample(): HTMLElement {
  // The frame around it has the role of an image with a label, so a screen reader gets the
  // sentence and not the bare digits.
  const time = element('span', { class: 'countdownTime', text: '05:00' })
  const about = 'A neon countdown at 05:00'
  return element(
    'div',
    { class: 'packSample', role: 'img', 'aria-label': about },
    element('div', { class: 'panel countdown neon' }, time),
  )
}

/** The Countdown pack: installed, kept as a file, and worn by a project. */
export class DesignPackCard implements StudioCard {
  readonly root: HTMLElement
  readonly #tools: StudioTools
  readonly #bridge: DesignPacksBridge
  readonly #state = element('p', { id: 'countdownPackState' })
  readonly #feedback = createStatusLine()
  readonly #project = createOfferedField('Project', { id: 'countdownPackProject' })
  readonly #format = createChoiceField<OverlayStudioCanvasFormat>(
    'Orientation',
    canvasFormats.map((value) => ({ value, label: formatNames[value] })),
    { id: 'countdownPackFormat' },
  )
  /**
   * Fields are set up before the constructor's body, when #bridge is still missing. The arrow
   * functions put off reading it, and #creator, until the button is pressed.
   */
  readonly #install = button('installCountdownPack', 'Install pack', () =>
    this.#run(texts.installing, texts.installed, () => this.#bridge.installDesignPack(this.#creator)),
  )
  readonly #load = button('importCountdownPack', 'Install from pack file', () =>
    this.#run(texts.choosing, texts.imported, () => this.#bridge.importDesignPack(this.#creator), texts.notChosen),
  )
  readonly #save = button('exportCountdownPack', 'Save pack file', () =>
    this.#run(texts.saving, texts.saved, () => this.#bridge.exportDesignPack(this.#creator), texts.notSaved),
  )
  readonly #remove = button('removeCountdownPack', 'Remove', () => void this.#askToRemove(), 'quiet')
  readonly #refresh = button('retryCountdownPack', 'Refresh pack status', () => void this.#read(), 'quiet')
  readonly #apply = button('applyCountdownPack', 'Use it in this project', () => void this.#use())
  readonly #customize = button('customizeCountdownPack', 'Set up the countdown', () => this.#openProject(), 'quiet')
  /** Empty while nobody is connected. */
  #creator = ''
  /**
   * Nothing until a first status is accepted, and again after a change of creator. Without it the
   * card offers no more than a refresh.
   */
  #known: DesignPackStatus | undefined
  #busy = false
  /** Rises with every action and every other creator: an older answer changes nothing any more. */
  #generation = 0

  constructor(tools: StudioTools, bridge: DesignPacksBridge) {
    this.#tools = tools
    this.#bridge = bridge
    const controls = element(
      'div',
      { class: 'studioStack' },
      this.#state,
      element('div', { class: 'actions' }, this.#install, this.#load, this.#save, this.#remove, this.#refresh),
      element('div', { class: 'fieldRow' }, this.#project.root, this.#format.root),
      element('div', { class: 'actions' }, this.#apply, this.#customize),
      this.#feedback.root,
    )
    this.root = createCard(
      {
        id: 'designPacks',
        title: 'Neon Countdown',
        help: 'A neon clock for your starting scene, in your project’s color.',
        findBy: 'design packs, countdown designs',
      },
      element('div', { class: 'packColumns' }, createPackSample(), controls),
    )
    // Using the pack and setting up the countdown both need a chosen project, so a new choice can
    // switch their buttons.
    this.#project.root.addEventListener('change', () => this.#draw())
  }

  update(): void {
    const { creator } = this.#tools.shell.status
    const changed = creator !== this.#creator
    if (changed) {
      // The old action may still be waiting. Raising the number silences it, and clearing #busy
      // below lets the read for the new creator begin at once; with only one of the two, either an
      // old answer would show or the read would be turned away.
      this.#generation += 1
      this.#creator = creator
      this.#known = undefined
      this.#busy = false
    }
    this.#draw()
    if (changed && creator) void this.#read()
  }

  #draw(): void {
    const { words, installed, can, install } = packControls({
      ...{ paired: this.#creator !== '', creatorId: this.#creator, status: this.#known, busy: this.#busy },
      project: this.#project.read(),
    })
    setText(this.#state, words)
    setText(this.#install, install)
    show(this.#remove, installed)
    setFlag(this.#install, 'disabled', !can.install)
    for (const each of [this.#load, this.#save, this.#remove]) setFlag(each, 'disabled', !can.manage)
    for (const each of [this.#project, this.#format]) each.enable(can.manage)
    setFlag(this.#refresh, 'disabled', !can.refresh)
    setFlag(this.#apply, 'disabled', !can.apply)
    setFlag(this.#customize, 'disabled', !can.customize)
  }

  #accept(next: DesignPackStatus): void {
    // Thrown inside the try of #run, so it ends up as a message on the card, and the status known
    // before stays.
    if (next.creatorId !== this.#creator) throw new Error(texts.otherCreator)
    // Read before the new options are offered, so that the choice can be put back. If "starting"
    // was chosen and is still among the projects, it stays; if it is gone, or nothing was chosen
    // yet, the active project takes its place.
    const chosen = this.#project.read()
    this.#known = next
    this.#project.offer(optionsOf(next.projects))
    this.#project.write(next.projects.some(({ id }) => id === chosen) ? chosen : next.activeProject)
  }

  /** Answers whether the work was done, and nobody else is connected by then. */
  async #run(words: string, done: string, work: () => Promise<object | undefined>, cancelled = ''): Promise<boolean> {
    if (this.#busy) return false
    this.#generation += 1
    // Kept to compare after the wait: if an action starts as number 4 and the creator changes
    // meanwhile, the card is at 5, and the answer for 4 touches nothing.
    const own = this.#generation
    this.#busy = true
    this.#feedback.say(words)
    this.#draw()
    try {
      const answer = await work()
      if (own !== this.#generation) return false
      // Only a status has the field `installed`. A saved file, a cancelled dialog and the empty
      // answer from #use leave the known status as it is.
      if (answer && 'installed' in answer) this.#accept(answer as DesignPackStatus)
      const stopped = answer && 'cancelled' in answer
      this.#feedback.say(stopped ? cancelled : done, stopped || done === texts.loaded ? 'quiet' : 'good')
      return !stopped
    } catch (error) {
      if (own === this.#generation) this.#feedback.say(friendlyBridgeError(error, texts.failed), 'bad')
      return false
    } finally {
      // An outdated action must not clear #busy, which may by now belong to a newer one.
      if (own === this.#generation) {
        this.#busy = false
        this.#draw()
      }
    }
  }

  async #read(): Promise<void> {
    const read = await this.#run(texts.loading, texts.loaded, () => this.#bridge.designPackStatus(this.#creator))
    // A true answer means that #accept has just set #known. The orientation is written only after
    // such a read, so installing or removing a pack keeps the one the creator has chosen.
    if (read) this.#format.write(this.#known!.format)
  }

  async #askToRemove(): Promise<void> {
    const question = 'Remove the Neon Countdown pack? Your countdowns keep their settings and look as usual again.'
    // Asked before #run, so the card isn't busy while the question is open.
    if (await this.#tools.shell.frame.confirmInApp(question))
      await this.#run(texts.removing, texts.removed, () => this.#bridge.removeDesignPack(this.#creator))
  }

  #openProject(): void {
    this.#tools.editing.open(this.#project.read(), this.#format.read())
    this.#tools.shell.navigation.openSidebarRoute('widget-countdown')
  }

  async #use(): Promise<void> {
    const { editing } = this.#tools
    // Taken before the first wait, so creator, project and orientation belong together even if the
    // card changes during the save.
    const wanted = { creatorId: this.#creator, projectId: this.#project.read(), format: this.#format.read() }
    const added = await this.#run(texts.applying, '', async () => {
      // The order matters: edits are saved first, the pack is then added to the saved project, and
      // loading brings the result back into the editor. A failed save throws, so the pack isn't
      // applied.
      if (!(await editing.save())) throw new Error(texts.unsaved)
      await this.#bridge.applyDesignPack(wanted)
      await editing.load()
      return undefined
    })
    // Stays on the card after a failure, where the message stands.
    if (added) this.#openProject()
  }
}

/*
 * Edits one selected design for the project, the goal or the fundraiser, and shows it on a sample
 * and on the canvas before it is saved. Every edit passes through `#take`, which stores the
 * selection, redraws the form and lays it over the canvas as a trial. `open` notes the creator,
 * project and format it was opened for, and `#follow` compares them whenever the editing changes,
 * so the selection never lands on another canvas. Apply and reset both end in `#finish`, which
 * locks the panel while saving and closes it on success.
 */
import { showGoalCelebration } from '@qiv/events/goal-celebration'
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import {
  createButton,
  createStatusLine,
  element,
  setAttribute,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import { createHalloweenDesignRequestPanel } from '../../design-requests/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import type { ProjectPreview } from '../../overlay-widgets/window/index.ts'
import { type DesignCollectionId, designCollection } from '../../stream-design/design-collections.ts'
import {
  normalizeStreamDesign,
  type StreamDesignSettings,
  streamDesignForCollection,
} from '../../stream-design/stream-design.ts'
import { type DesignSettings, editedDesign, reactiveDesign, withSceneOf } from '../design-settings.ts'
import type { DesignScope } from '../library-designs.ts'
import { wornFields } from '../worn-design.ts'
import { createAppLook } from './app-look.ts'
import { createDesignForm } from './design-form.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { createLookSample } from './previews.ts'
import { type DesignTools, saveDesign } from './save-design.ts'

const headings: Readonly<Record<DesignScope, string>> = {
  project: 'Customize theme',
  goal: 'Goal design',
  charity: 'Fundraiser design',
}

const texts = {
  moved: 'Your account, project or orientation changed. Close this preview and open it again for the selected project.',
  saving: 'Saving design and overlay visibility…',
  failed: 'Could not save the design. Your selection is still here.',
  reaction: 'Private seasonal reaction preview. Nothing was sent to viewers or changed in rewards.',
  celebration: 'Private celebration preview · your goal totals are unchanged.',
  reactive: 'Reactive Extra Life preview · matching frames and fundraiser. Apply to save this project and orientation.',
} as const

/**
 * The last resort of `open`, when nothing was given, put away or saved.
 */
const usual = normalizeStreamDesign({ collection: 'neon-pulse' })!

/** What other features have for the designs of a collection. */
export type DesignParts = Map<DesignCollectionId, () => StudioCard>

/**
 * `saveDesign` is handed these options whole, which is why they include everything that
 * `DesignTools` asks for.
 */
export interface DesignPanelOptions
  extends Pick<SceneLibraryOptions, keyof DesignTools | 'tryOn' | 'added' | 'toggled'> {
  preview: Pick<ProjectPreview, 'tell'>
  parts: DesignParts
  /** Leads back to where looks are found. */
  back(): void
}

/** Fine-tunes a design. The canvas wears it while it is edited, and nothing is saved before Apply. */
export class DesignPanel {
  readonly root: HTMLElement
  readonly #options: DesignPanelOptions
  readonly #status = createStatusLine('designStatus')
  readonly #kicker = element('p', { class: 'caption' })
  readonly #title = element('h3', { id: 'streamDesignTitle', tabIndex: -1 })
  readonly #sample = createLookSample('Community goal', '$625 of $1,000', 62.5)
  /**
   * Fields are set up from top to bottom, and this one reads `#status` at once, so it has to stay
   * below it. The form in turn reads `#appLook` and `#own`, so both stay above it.
   */
  readonly #appLook = createAppLook(this.#status.say)
  readonly #own = element('div')
  readonly #parts = new Map<string, StudioCard>()
  readonly #form = createDesignForm({
    play: (kind) => {
      this.#play({ type: 'qiv-spooky-test', kind }, texts.reaction)
      this.#sample.panel.qivSpooky?.pulse(kind)
    },
    react: (kind) =>
      this.#play(
        { type: 'qiv-extra-life-test', kind },
        `Private Extra Life ${kind} sample · no stream event, provider action or total change.`,
      ),
    celebrate: () => this.#celebrate(),
    makeReactive: () => {
      // These changes reach beyond a single widget, so the panel leaves the widget it was opened
      // for and edits the whole project from here on.
      this.#turnTo('project')
      this.#take(reactiveDesign(this.#selection))
      this.#status.say(texts.reactive)
    },
    edited: (name, settings) => this.#edit(name, settings),
    app: this.#appLook.root,
    own: this.#own,
  })
  /**
   * Begins with `#refined` instead of the selection, so that a look merely glanced at in the
   * library isn't built upon. What it drafts is taken like any other edit.
   */
  readonly #describe = createHalloweenDesignRequestPanel({
    current: () => this.#refined,
    drafted: (design) => this.#take(design),
  })
  readonly #apply = createButton('Apply', 'primary', () => void this.#finish(this.#selection), {
    id: 'applyStreamDesign',
  })
  /**
   * Has no words yet, because they depend on the scope. `#turnTo` sets them.
   */
  readonly #reset = createButton('', 'secondary', () => void this.#finish(undefined), { id: 'resetStreamDesign' })
  #scope: DesignScope = 'project'
  #selection = usual
  /** What a described look begins with: nothing for a design that was only looked at in the library. */
  #refined: StreamDesignSettings | undefined
  /** The layout that it was opened for. */
  #opened = ''
  /** Another layout is open by now. */
  #isElsewhere = false
  /**
   * True from the start of a save to its end. Meanwhile a second press does nothing, the form is
   * closed and changes of the editing are not followed.
   */
  #applying = false
  /** What was put away unsaved. */
  #waiting: { place: string; scope: DesignScope; design: StreamDesignSettings } | undefined

  constructor(options: DesignPanelOptions) {
    this.#options = options
    const back = createButton('Back to looks', 'quiet', () => {
      this.close()
      options.back()
    })
    const close = createButton('Close', 'quiet', () => this.close())
    this.root = element(
      'section',
      { id: 'streamDesignLibrary', class: 'card designPanel', 'aria-labelledby': this.#title.id, hidden: true },
      element('header', { class: 'cardHead' }, element('div', {}, this.#kicker, this.#title), back),
      element('div', { class: 'designSample' }, this.#sample.root),
      this.#describe.root,
      this.#form.root,
      this.#status.root,
      element('div', { class: 'actions' }, this.#apply, this.#reset, close),
    )
    // The panel listens for as long as it exists. `#follow` returns at once while it is closed.
    options.editing.onChange(() => this.#follow())
  }

  get isOpen(): boolean {
    return !this.root.hidden
  }

  /**
   * With a design that isn't saved yet, with what was put away here, or with what the open project has, unless that is of
   * another collection than the preferred one.
   */
  open(scope: DesignScope = 'project', given?: StreamDesignSettings, preferred?: DesignCollectionId): void {
    const { layout } = this.#options.editing
    // Noted before anything is worn, since `#wear` compares it with the place that is open now.
    this.#opened = this.#place()
    this.#isElsewhere = false
    // What was put away returns only for the same creator, project, format and scope. A goal
    // design put away in landscape doesn't open for the fundraiser or in portrait.
    const kept =
      this.#waiting?.place === this.#opened && this.#waiting.scope === scope ? this.#waiting.design : undefined
    // A widget starts with its own design, or with that of the project when it has none.
    const own = scope === 'project' ? undefined : normalizeStreamDesign(layout[`${scope}Design`])
    this.#turnTo(scope)
    const saved = own ?? normalizeStreamDesign(layout.design)
    // With aurora saved and winter-lights preferred, this starts with winter-lights as it was
    // drawn. With winter-lights saved, the creator's own version of it is kept.
    const start = preferred && saved?.collection !== preferred ? streamDesignForCollection(preferred) : saved
    // A given design wins over one put away, and that one over the saved or preferred one.
    this.#selection = given ?? kept ?? start ?? usual
    const isSame = saved?.collection === this.#selection.collection
    // For a given design, a described look builds on the saved one of the same collection, or on
    // nothing if the collections differ. Without one, it builds on the selection itself.
    this.#refined = given ? (isSame ? saved : undefined) : this.#selection
    this.#status.say('')
    show(this.root, true)
    this.#options.toggled(true)
    this.#draw()
    // Takes the place of a trial that the library may have left on the canvas.
    this.#wear()
    this.root.scrollTop = 0
    this.#title.focus({ preventScroll: true })
  }

  /**
   * Changes the scope together with everything that names it. Setting `#scope` alone would leave
   * the heading and the reset button speaking of another one.
   */
  #turnTo(scope: DesignScope): void {
    this.#scope = scope
    setText(this.#kicker, `${headings[scope]} · ${formatNames[this.#options.editing.project.canvasFormat]}`)
    setText(this.#reset, scope === 'project' ? 'Take the look off' : 'Follow project')
    setAttribute(this.root, 'data-scope', scope)
    this.#form.showParts(scope === 'project')
  }

  close(): void {
    if (!this.isOpen) return
    // Closing gives the selection up for good, unlike `putAway`, which sets this again afterwards.
    this.#waiting = undefined
    // Takes the selection off the canvas, then gives the app its former look unless that was kept.
    this.#options.tryOn.end()
    this.#appLook.restore()
    this.#describe.dispose()
    this.#sample.wear(undefined)
    show(this.root, false)
    this.#options.toggled(false)
  }

  /** Makes room for something else. The selection waits until the same project is opened here again. */
  putAway(): void {
    if (!this.isOpen) return
    // Gathered before `close` and stored after it, because `close` clears what is waiting.
    const kept = { place: this.#opened, scope: this.#scope, design: this.#selection }
    this.close()
    this.#waiting = kept
  }

  #place(): string {
    const { creator, project } = this.#options.editing
    // Written as JSON, so that two places compare as plain strings and the borders between the
    // three values stay clear.
    return JSON.stringify([creator, project.id, project.canvasFormat])
  }

  /** Its own canvas keeps wearing the selection while other things change there. Another one never wears it. */
  #follow(): void {
    // While applying, the save itself may change the layout. `#finish` then closes the panel or
    // wears the selection again, so nothing needs following.
    if (!this.isOpen || this.#applying) return
    const isElsewhere = this.#opened !== this.#place()
    // Speaks only when the answer turns: leaving says the sentence and coming back clears it,
    // while other changes leave the status as it was.
    if (isElsewhere !== this.#isElsewhere) this.#status.say(isElsewhere ? texts.moved : '', 'waiting')
    this.#isElsewhere = isElsewhere
    this.#drawParts(this.#selection.collection)
    // A change of the layout has ended the trial by then, so the selection is laid over the new
    // layout. A trial still running needs no restart.
    if (!isElsewhere && !this.#options.tryOn.trial) this.#wear()
  }

  #play(message: Parameters<ProjectPreview['tell']>[0], words: string): void {
    this.#options.preview.tell(message)
    this.#status.say(words)
  }

  #celebrate(): void {
    // A project design is celebrated on the goal, as is a goal design. Only the fundraiser has its
    // own target.
    const target = this.#scope === 'charity' ? 'charity' : 'goal'
    this.#play({ type: 'qiv-goal-celebration-test', target, milestone: 100 }, texts.celebration)
    showGoalCelebration(this.#sample.panel, 100)
  }

  #edit(name: keyof DesignSettings, settings: DesignSettings): void {
    const next = editedDesign(this.#selection, name, settings)
    // Events that change nothing stop here, such as a change event following an input event with
    // the same value. The designs are compared as text.
    if (JSON.stringify(next) !== JSON.stringify(this.#selection)) this.#take(next)
  }

  #take(design: StreamDesignSettings): void {
    this.#selection = design
    // Once edited, the design is the creator's own, so a described look builds on it from now on.
    this.#refined = design
    this.#draw()
    this.#wear()
  }

  /** On the sample, and on the canvas. */
  #wear(): void {
    const design = this.#selection
    // The small sample is dressed without the seasonal scene, while the canvas gets the design
    // whole.
    this.#sample.wear(normalizeStreamDesign({ ...design, seasonalScene: false }))
    // Held in constants because the trial runs its edit later, when the canvas asks for it. It
    // then still uses the scope and design of this moment.
    const scope = this.#scope
    // With another project or format open, edits still show on the sample but stay off the canvas.
    if (this.#opened === this.#place())
      this.#options.tryOn.start({ edit: (layout) => wornFields(layout, scope, design) })
  }

  #draw(): void {
    const { collection } = this.#selection
    // The form is closed while a save is running, so the selection can't drift from what is being
    // saved.
    this.#form.draw(this.#selection, !this.#applying)
    const { name, describeLook } = designCollection(collection)!
    setText(this.#title, name)
    show(this.#describe.root, describeLook === 'halloween')
    this.#appLook.follow(collection)
    this.#drawParts(collection)
    for (const button of [this.#apply, this.#reset]) setFlag(button, 'disabled', this.#applying)
    setText(this.#apply, this.#applying ? 'Saving design…' : 'Apply')
  }

  #drawParts(collection: DesignCollectionId): void {
    const make = this.#options.parts.get(collection)
    // A part is made when its collection is first shown and then kept, so going to another
    // collection and back finds the same element.
    const part = make && (this.#parts.get(collection) ?? make())
    if (part) this.#parts.set(collection, part)
    // Replaced only when the part isn't already there, because moving an element that is in use
    // would lose its focus. Without a part, this empties the place.
    if (part?.root.parentElement !== this.#own) this.#own.replaceChildren(...(part ? [part.root] : []))
    part?.update()
  }

  /** Without a design, the project wears its plain theme again, and a widget what the project wears. */
  async #finish(design: StreamDesignSettings | undefined): Promise<void> {
    const { editing, added } = this.#options
    if (this.#applying) return
    // Checked again at the press: the selection belongs to the place it was opened for and must
    // not be saved into another one.
    if (this.#opened !== this.#place() || !editing.ready) {
      this.#status.say(texts.moved, 'waiting')
      return
    }
    const dressesAll = design && this.#scope === 'project'
    // Only a design for the whole project is joined with the one the layout has now, read afresh
    // because other things may have changed it since opening. A widget's design, or undefined for
    // taking a design off, goes on as it is.
    const wanted = dressesAll ? withSceneOf(normalizeStreamDesign(editing.layout.design), design) : design
    this.#applying = true
    this.#draw()
    this.#status.say(texts.saving)
    try {
      await saveDesign(this.#options, this.#scope, wanted)
      // Set back before closing, so that the next opening draws an unlocked form.
      this.#applying = false
      this.close()
      added(design ? `${this.#title.textContent} is applied.` : 'The design is off.')
    } catch (error) {
      // Comes before `#draw`, which reads it to open the form and its buttons again.
      this.#applying = false
      this.#draw()
      // The creator may have closed the panel during the save. Wearing the selection then would
      // leave it on the canvas with nothing open to take it off.
      if (this.isOpen) this.#wear()
      this.#status.say(friendlyBridgeError(error, texts.failed), 'bad')
    }
  }
}

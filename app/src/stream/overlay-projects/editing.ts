import type { PageStorage } from '../../base/core/page-storage.ts'
import { CreatorDraft } from './creator-draft.ts'
import { selectOverlayFormat } from './overlay-formats.ts'
import type { OverlayStudioFormatLayout, OverlayStudioScene } from './overlay-project.ts'
import type { OverlayStudioAsset } from './overlay-studio-asset.ts'
import type { OverlayStudioConfig } from './overlay-studio-config.ts'
import { showsWidget } from './present-widgets.ts'
import { projectOf, withLayoutFields } from './project-layout.ts'
import { withStreamFormat } from './stream-format.ts'
import { type OverlayStudioCanvasFormat, overlayWidgetIds } from './widget-placement.ts'
import type { ConfigFields, UnsavedWork } from './working-copy.ts'

/** Where the configurations are kept. Both refuse when another creator than the expected one is in force. */
export interface EditingStore {
  overlayStudioConfig(expectedCreatorId: string): Promise<OverlayStudioConfig>
  saveOverlayStudio(edit: ConfigFields, expectedCreatorId: string): Promise<OverlayStudioConfig>
}

export type ConfigEdit = (config: OverlayStudioConfig) => ConfigFields
export type LayoutEdit = (layout: OverlayStudioFormatLayout) => Partial<OverlayStudioFormatLayout>

const AUTOSAVE_PAUSE = 900
const unsavedOf = (creator: string) => `qiv-unsaved-project:${creator}`

const texts = {
  changed: 'Unsaved changes · saving automatically…',
  undone: 'History restored · saving automatically…',
  opened: 'Project opened · saving…',
  saving: 'Saving overlay…',
  loaded: '✓ Project loaded. Changes save automatically.',
  restored: 'Your unsaved project draft was restored. Save your settings to apply it.',
  creatorChanged: 'Your account changed. Open the project again before saving.',
  otherCreator: 'The connected account changed. Loading its projects; try again in a moment.',
  notLoaded: 'Your overlay projects have not loaded yet. Try again in a moment.',
  loadFailed: "Your project couldn't load right now. Your saved project is unchanged; use Retry loading project.",
  saveFailed:
    'Your project save did not complete. Your draft is still open here. Keep this window open and use Retry save to try again; reopening may load the last saved design.',
  reviewUnconfirmed:
    'Local design save unconfirmed. Do not retry this Apply. Reopen the saved project to review its state; the recovery copy is kept.',
} as const

/** Whether a change of one layout has put widgets on stream or taken them off. */
function showsOthers(before: OverlayStudioFormatLayout, after: OverlayStudioFormatLayout): boolean {
  const isSame = before.id === after.id && before.canvasFormat === after.canvasFormat
  return isSame && overlayWidgetIds.some((id) => showsWidget(before, id) !== showsWidget(after, id))
}

/** Only as long as viewers see the project that is open. */
export const UPDATED = 'The browser source is updated.'

function savedWords(): string {
  const time = new Date().toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })
  return `✓ Saved locally at ${time}. ${UPDATED}`
}

/**
 * The creator's overlay projects as the window edits them, the open one among them. Changes show at once and save by
 * themselves; what couldn't be saved when the creator changed waits until they are back.
 */
export class Editing {
  readonly #store: EditingStore
  readonly #memory: PageStorage | undefined
  readonly #listeners: (() => void)[] = []
  #draft = new CreatorDraft('')
  /** How often another creator has come, or nobody. */
  #arrivals = 0
  #autosave: ReturnType<typeof setTimeout> | undefined

  /** `memory` outlasts the page, which is loaded anew for each creator. */
  constructor(store: EditingStore, memory?: PageStorage) {
    this.#store = store
    this.#memory = memory
  }

  /** Whose projects these are; an empty id stands for a computer that is nobody's. */
  get creator(): string {
    return this.#draft.creator
  }

  /** The projects are loaded and may be changed. Until then there are defaults, or what was open when the creator left. */
  get ready(): boolean {
    return this.#draft.ready
  }

  get config(): OverlayStudioConfig {
    return this.#draft.copy.config
  }

  /** The open project, in the format that is open. */
  get project(): OverlayStudioScene {
    return projectOf(this.config, this.config.activeScene)
  }

  /** What the open project shows in its open format, with a box for each widget that is shown. */
  get layout(): OverlayStudioFormatLayout {
    return this.#draft.copy.layout
  }

  /** All pictures and videos of the creator, as the layout places them. */
  get assets(): readonly OverlayStudioAsset[] {
    return this.config.assets
  }

  /** What happened last, as a sentence for the creator. */
  get words(): string {
    return this.#draft.words
  }

  get state(): CreatorDraft['state'] {
    return this.#draft.state
  }

  get canUndo(): boolean {
    return this.#draft.copy.canUndo
  }

  get canRedo(): boolean {
    return this.#draft.copy.canRedo
  }

  /** Rises with every change and every step back, so that whoever offers to undo one knows whether it is still the last. */
  get revision(): number {
    return this.#draft.revision
  }

  /** Hears of every change, also of the words alone. What didn't change in `config` keeps its identity. */
  onChange(listener: () => void): void {
    this.#listeners.push(listener)
  }

  /** Opens the projects of whoever is connected now. The same creator again changes nothing. */
  creatorChanged(creator: string): void {
    if (this.#arrivals > 0 && creator === this.#draft.creator) return
    this.#arrivals += 1
    clearTimeout(this.#autosave)
    this.#leave(this.#draft)
    this.#draft = this.#reopened(creator)
    this.#tell()
    void this.load()
  }

  #leave(draft: CreatorDraft): void {
    draft.ready = false
    if (draft.dirty && !draft.localReviewUnconfirmed) this.#memory?.write(unsavedOf(draft.creator), draft.copy.work)
  }

  #reopened(creator: string): CreatorDraft {
    const draft = new CreatorDraft(creator)
    const left = this.#memory?.read(unsavedOf(creator)) as UnsavedWork | undefined
    if (left) {
      draft.copy.goOnWith(left)
      draft.dirty = true
    }
    return draft
  }

  /**
   * Looks what is saved by now. Unsaved changes stay on top of it. Answers whether the projects may be edited
   * afterwards.
   */
  async load(): Promise<boolean> {
    const draft = this.#draft
    draft.loadFailed = false
    try {
      await draft.inTurn(async () => {
        const saved = await this.#store.overlayStudioConfig(draft.creator)
        if (draft === this.#draft) this.#takeLoaded(draft, saved)
      })
    } catch {
      draft.loadFailed = true
      this.#say(draft, texts.loadFailed)
    }
    return draft === this.#draft && draft.ready
  }

  /**
   * Changes the open layout. Answers false while nothing is loaded. Changes with the same `gesture` (an object made when
   * a drag begins, say) are undone together.
   */
  change(edit: LayoutEdit, words?: string, gesture?: object): boolean {
    const { id, canvasFormat } = this.project
    return this.changeAll((config) => withLayoutFields(config, id, canvasFormat, edit(this.layout)), words, gesture)
  }

  /** Opens a project, in the format in which it was left or in the given one. */
  open(project: string, format?: OverlayStudioCanvasFormat, words: string = texts.opened): boolean {
    const turned = (scene: OverlayStudioScene) => (format ? selectOverlayFormat(scene, format) : scene)
    const edit = ({ scenes }: OverlayStudioConfig) => ({
      activeScene: project,
      scenes: scenes.map((scene) => (scene.id === project ? turned(scene) : scene)),
    })
    const turns = project === this.config.activeScene
    return this.#apply(words, ({ copy }) => (turns ? copy.turn(edit(copy.config)) : copy.change(edit(copy.config))))
  }

  /** Chooses the format in which the creator streams, also for the projects that they haven't edited yet. */
  streamIn(format: OverlayStudioCanvasFormat): boolean {
    return this.#apply(texts.opened, ({ copy }) => copy.turn(withStreamFormat(copy.config, format)))
  }

  /** Changes anything else: the list of projects, which one is open, the brand. */
  changeAll(edit: ConfigEdit, words: string = texts.changed, gesture?: object): boolean {
    return this.#apply(words, ({ copy }) => copy.change(edit(copy.config), gesture))
  }

  /** Lets undo take back what was just added for the creator elsewhere, and what is changed with the same gesture. */
  addStep(without: (config: OverlayStudioConfig) => OverlayStudioConfig, gesture: object): void {
    const draft = this.#draft
    draft.copy.addStep(without, gesture)
    draft.revision += 1
    this.#tell()
  }

  undo(): void {
    this.#apply(texts.undone, ({ copy }) => copy.undo())
  }

  redo(): void {
    this.#apply(texts.undone, ({ copy }) => copy.redo())
  }

  /** Saves at once. Answers whether all that is open is saved then. */
  async save(words: string = texts.saving): Promise<boolean> {
    try {
      return await this.#save(words)
    } catch {
      return false
    }
  }

  /**
   * Applies a design that the creator has reviewed, with a request of its own. It is never repeated: while it isn't
   * confirmed, the project stands as it was, and can't be changed until the saved ones are loaded again.
   */
  async saveReviewed(
    design: ConfigEdit,
    send: EditingStore['saveOverlayStudio'],
    words: string = texts.saving,
  ): Promise<boolean> {
    const draft = this.#draft
    const takeBack = draft.copy.mark()
    if (!this.changeAll(design, words)) return false
    const { revision } = draft
    try {
      return await this.#save(words, send)
    } catch {
      if (draft.revision === revision) takeBack()
      if (draft !== this.#draft) return false
      draft.failed = false
      draft.localReviewUnconfirmed = true
      this.#say(draft, texts.reviewUnconfirmed)
      return false
    }
  }

  /** Changes and saves at once. A change that is refused is taken back, and throws; `refused` says so beside the project. */
  async saveChange(edit: ConfigEdit, words: string = texts.saving, refused = ''): Promise<void> {
    const draft = this.#draft
    const { dirty } = draft
    const takeBack = draft.copy.mark()
    if (!this.changeAll(edit, words)) throw new Error(draft.words)
    const { revision } = draft
    try {
      await this.#save(words)
    } catch (error) {
      const alone = draft.revision === revision && draft.saving === 0
      if (alone && draft.ready) {
        takeBack()
        Object.assign(draft, { dirty, failed: dirty })
        this.#say(draft, refused)
      }
      throw error
    }
  }

  /** Answers whether the projects may be changed now. `work` says whether it changed anything. */
  #apply(words: string, work: (draft: CreatorDraft) => boolean): boolean {
    const draft = this.#draft
    const obstacle = this.#obstacle(draft)
    const before = this.layout
    if (obstacle) this.#say(draft, obstacle)
    // Viewers don't wait for what comes or goes.
    else if (work(draft)) this.#changed(draft, words, showsOthers(before, this.layout) ? 0 : AUTOSAVE_PAUSE)
    return !obstacle
  }

  /** Why nothing can be changed or saved now. */
  #obstacle({ ready, localReviewUnconfirmed }: CreatorDraft): string | undefined {
    if (localReviewUnconfirmed) return texts.reviewUnconfirmed
    if (ready) return undefined
    return this.#arrivals > 1 ? texts.otherCreator : texts.notLoaded
  }

  #takeLoaded(draft: CreatorDraft, saved: OverlayStudioConfig): void {
    const { copy, ready } = draft
    const before = copy.config
    const dirty = draft.dirty && !draft.localReviewUnconfirmed
    Object.assign(draft, { dirty, localReviewUnconfirmed: false, loadFailed: false })
    if (dirty) copy.takeBelow(saved)
    else copy.take(saved)
    if (!ready) {
      copy.forgetSteps()
      Object.assign(draft, { ready: true, restoredDraft: dirty, failed: false })
    }
    if (!dirty) this.#say(draft, texts.loaded)
    else if (!ready) this.#say(draft, texts.restored)
    else if (before !== copy.config && !draft.restoredDraft) this.#changed(draft, texts.changed)
    else this.#tell()
  }

  #changed(draft: CreatorDraft, words: string, pause = AUTOSAVE_PAUSE): void {
    draft.revision += 1
    draft.dirty = true
    draft.restoredDraft = false
    clearTimeout(this.#autosave)
    this.#autosave = setTimeout(() => void this.save(pause === 0 ? words : undefined), pause)
    this.#say(draft, words)
  }

  /** Throws the refusal. */
  async #save(words: string, send = this.#store.saveOverlayStudio): Promise<boolean> {
    const draft = this.#draft
    const obstacle = this.#obstacle(draft)
    if (obstacle) {
      this.#say(draft, obstacle)
      if (!draft.ready) void this.load()
      return false
    }
    clearTimeout(this.#autosave)
    draft.saving += 1
    this.#say(draft, words)
    try {
      const complete = await draft.inTurn(async () => {
        const { copy, creator } = draft
        const check = () => {
          if (draft !== this.#draft) throw new Error(texts.creatorChanged)
        }
        check()
        if (copy.unsure) {
          const saved = await this.#store.overlayStudioConfig(creator)
          check()
          copy.takeBelow(saved)
        }
        const { edit, take } = copy.send()
        return take(await send(edit, creator))
      })
      draft.saving -= 1
      if (complete) {
        if (draft === this.#draft) clearTimeout(this.#autosave)
        // Not before: this page may be about to make way for the next creator's.
        this.#memory?.write(unsavedOf(draft.creator), null)
        Object.assign(draft, { dirty: false, restoredDraft: false, failed: false, loadFailed: false })
      }
      this.#say(draft, complete ? savedWords() : draft.words)
      return complete && draft === this.#draft
    } catch (error) {
      draft.saving -= 1
      draft.failed = draft.saving === 0
      this.#say(draft, draft.failed ? texts.saveFailed : draft.words)
      throw error
    }
  }

  #say(draft: CreatorDraft, words: string): void {
    draft.words = words
    if (draft === this.#draft) this.#tell()
  }

  #tell(): void {
    for (const listener of this.#listeners) {
      try {
        listener()
      } catch (error) {
        // What can't be drawn must neither keep others from drawing nor pass for a save that failed.
        console.error('A part of QIV Tavrin could not show the open project.', error)
      }
    }
  }
}

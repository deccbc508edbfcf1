import { preserveCountdownRuns } from './countdown-runs.ts'
import { keepSame } from './keep-same.ts'
import type { OverlayStudioFormatLayout } from './overlay-project.ts'
import { normalizeOverlayStudioConfig, type OverlayStudioConfig, withOpenLayout } from './overlay-studio-config.ts'
import { placedProjects } from './placed-projects.ts'
import { projectOf } from './project-layout.ts'
import { withMediaOf } from './saved-media.ts'
import { isSame, withEdit } from './with-edit.ts'

export type ConfigFields = Partial<OverlayStudioConfig>

/** All but the steps back, as JSON keeps it. */
export interface UnsavedWork {
  config: OverlayStudioConfig
  base?: OverlayStudioConfig | undefined
  sent?: { config: OverlayStudioConfig; edit: ConfigFields } | undefined
  touched: string[]
}

const MOST_STEPS = 40

/**
 * The layout that is open stands at the top level as well: it follows from the list of projects. What was switched on has
 * its place at once.
 */
function opened(config: OverlayStudioConfig): OverlayStudioConfig {
  const placed = placedProjects(config)
  return withOpenLayout(placed, projectOf(placed, placed.activeScene))
}

/** Two states that hold the same are no change. */
function withoutRevision({ revision: _, ...config }: OverlayStudioConfig): OverlayStudioConfig {
  return config as OverlayStudioConfig
}

function openLayout(config: OverlayStudioConfig): OverlayStudioFormatLayout {
  const { formatLayouts, canvasFormat } = projectOf(config, config.activeScene)
  return formatLayouts[canvasFormat]
}

/** Whether an edit of `base` is among what is saved. */
function holds(saved: OverlayStudioConfig, edit: ConfigFields, base: OverlayStudioConfig | undefined): boolean {
  return isSame(withoutRevision(withEdit(saved, edit, base)), withoutRevision(saved))
}

/** What every copy begins with, until the creator's projects have loaded. Finding places for it would only delay the start. */
const untouched = keepSame(undefined, normalizeOverlayStudioConfig(undefined))

/** One creator's configuration as it is being edited, with the way back. Its records are frozen. */
export class WorkingCopy {
  #config = untouched
  /** What was saved when that was last heard. */
  #base: OverlayStudioConfig | undefined
  /** What was sent to be saved, until the answer comes. */
  #sent: UnsavedWork['sent']
  #undo: OverlayStudioConfig[] = []
  #redo: OverlayStudioConfig[] = []
  #gesture: object | undefined
  #layout = openLayout(this.#config)
  /** The fields that may differ from the saved ones. */
  #touched = new Set<string>()

  get config(): OverlayStudioConfig {
    return this.#config
  }

  /** What the open project shows in its open format, with a box for each widget that is shown. */
  get layout(): OverlayStudioFormatLayout {
    return this.#layout
  }

  get canUndo(): boolean {
    return this.#undo.length > 0
  }

  get canRedo(): boolean {
    return this.#redo.length > 0
  }

  /** Answers whether that changes anything. Changes with the same gesture are undone together. */
  change(fields: ConfigFields, gesture?: object): boolean {
    const before = this.#config
    if (!this.#show({ ...before, ...fields })) return false
    if (!gesture || gesture !== this.#gesture) this.#undo = [...this.#undo, before].slice(-MOST_STEPS)
    this.#gesture = gesture
    this.#redo = []
    return true
  }

  /**
   * Something was added for the creator elsewhere: undo leads to where it wasn't there, together with what the gesture
   * changes. Earlier steps hold it by now, too.
   */
  addStep(without: (config: OverlayStudioConfig) => OverlayStudioConfig, gesture: object): void {
    this.#undo = [...this.#undo, this.#config].map(without).slice(-MOST_STEPS)
    this.#gesture = gesture
    this.#redo = []
  }

  /** Changes what is open without a step back: whoever only looks at the other format can still redo. */
  turn(fields: ConfigFields): boolean {
    this.#gesture = undefined
    return this.#show({ ...this.#config, ...fields })
  }

  undo(): boolean {
    return this.#stepBack(this.#undo, this.#redo)
  }

  redo(): boolean {
    return this.#stepBack(this.#redo, this.#undo)
  }

  /** A save has failed. It may have been made all the same: look what is saved before the next one. */
  get unsure(): boolean {
    return this.#sent !== undefined
  }

  get work(): UnsavedWork {
    return { config: this.#config, base: this.#base, sent: this.#sent, touched: [...this.#touched] }
  }

  /** Goes on where an earlier copy was left. */
  goOnWith({ config, base, sent, touched }: UnsavedWork): void {
    this.#show(config)
    this.#base = base
    this.#sent = sent
    this.#touched = new Set(touched)
  }

  /** What to save, and who takes in the answer: it tells whether all that is open is saved by then. */
  send(): { edit: ConfigFields; take(saved: OverlayStudioConfig): boolean } {
    const sent = this.#config
    const edit = { ...this.#unsaved(), revision: this.#base?.revision }
    this.#sent = { config: sent, edit }
    return {
      edit,
      take: (saved) => {
        this.#sent = undefined
        const complete = this.#config === sent
        if (complete) this.take(saved)
        else this.#layOver(saved, sent)
        return complete
      },
    }
  }

  /** Takes over what is saved. */
  take(saved: OverlayStudioConfig): void {
    const before = this.#config
    this.#base = keepSame(before, saved)
    if (this.#show(withoutRevision(this.#base))) this.#moveSteps(before, this.#config)
    this.#touched.clear()
  }

  /** Lays what isn't saved over what is. */
  takeBelow(saved: OverlayStudioConfig): void {
    const sent = this.#sent
    this.#sent = undefined
    this.#layOver(saved, sent && holds(saved, sent.edit, this.#base) ? sent.config : this.#base)
  }

  forgetSteps(): void {
    this.#undo = []
    this.#redo = []
    this.#gesture = undefined
  }

  /** Remembers this state and its steps; the answer leads back to them. */
  mark(): () => void {
    const [config, undo, redo] = [this.#config, [...this.#undo], [...this.#redo]]
    return () => {
      this.#show(config)
      this.#undo = undo
      this.#redo = redo
      this.#gesture = undefined
    }
  }

  /**
   * The fields that may differ from the saved ones. Projects go with the media that they were made with, so that what was
   * added or removed since is told from what the creator did.
   */
  #unsaved(): ConfigFields {
    const names = new Set(this.#touched)
    if (names.has('scenes')) names.add('assets')
    return Object.fromEntries([...names].map((name) => [name, this.#config[name]]))
  }

  /** `base` is the state that the creator has changed since. */
  #layOver(answer: OverlayStudioConfig, base: OverlayStudioConfig | undefined): void {
    const saved = keepSame(base ?? this.#config, answer)
    const touched = new Set(this.#touched)
    this.#show(withoutRevision(withEdit(saved, this.#unsaved(), base)))
    if (base) this.#moveSteps(base, saved)
    this.#base = base && saved
    this.#touched = touched
  }

  /**
   * What others have changed stays when the creator undoes what they did themselves. A step that is left with nothing to
   * take back is gone.
   */
  #moveSteps(shown: OverlayStudioConfig, now: OverlayStudioConfig): void {
    // What was only brought into form for saving, nobody else has changed.
    const before = keepSame(shown, normalizeOverlayStudioConfig(shown))
    const moved = (steps: OverlayStudioConfig[]) => {
      const left: OverlayStudioConfig[] = []
      for (const step of steps.toReversed()) {
        const formed = before === shown ? step : withEdit(before, step, shown)
        const next = left[0] ?? this.#config
        const changed = keepSame(next, withoutRevision(withEdit(now, formed, before, 'saved')))
        if (!isSame(changed, next)) left.unshift(changed)
      }
      return left
    }
    const undo = moved(this.#undo)
    // What a drag began with may be gone: the rest of it is a step of its own.
    if (undo.length < this.#undo.length) this.#gesture = undefined
    this.#undo = undo
    this.#redo = moved(this.#redo)
  }

  #stepBack(from: OverlayStudioConfig[], to: OverlayStudioConfig[]): boolean {
    const earlier = from.pop()
    if (!earlier) return false
    to.push(this.#config)
    this.#gesture = undefined
    // A countdown runs on.
    this.#show(preserveCountdownRuns(this.#config, withMediaOf(earlier, this.#config)))
    return true
  }

  #show(config: OverlayStudioConfig): boolean {
    const before = this.#config
    const next = keepSame(before, config)
    if (next === before) return false
    this.#config = keepSame(before, opened(next))
    this.#layout = keepSame(this.#layout, openLayout(this.#config))
    const names = new Set([...Object.keys(before), ...Object.keys(this.#config)])
    for (const name of names) if (before[name] !== this.#config[name]) this.#touched.add(name)
    return before !== this.#config
  }
}

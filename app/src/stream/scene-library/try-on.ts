import type { Editing, LayoutEdit } from '../overlay-projects/editing.ts'
import type { OverlayStudioConfig } from '../overlay-projects/overlay-studio-config.ts'
import { placedProjects } from '../overlay-projects/placed-projects.ts'
import { withLayoutFields } from '../overlay-projects/project-layout.ts'

export interface Trial {
  /** What it would change of the open layout. */
  edit: LayoutEdit
  /** What the trial puts on the canvas, and what it is called. */
  item?: { key: `${string}:${string}`; name: string }
}

/**
 * What the creator tries on the open project. It lies over what the canvas shows and never reaches `Editing`, so nothing
 * of it can be saved, undone or shown on stream. Whatever changes the open layout takes it off.
 */
export class TryOn {
  readonly #editing: Editing
  readonly #listeners: (() => void)[] = []
  #layout: Editing['layout'] | undefined
  #trial: Trial | undefined
  /** The projects with the trial, and those that it was laid over. */
  #shown: { of: OverlayStudioConfig; config: OverlayStudioConfig } | undefined

  constructor(editing: Editing) {
    this.#editing = editing
    editing.onChange(() => {
      if (editing.layout !== this.#layout) this.end()
    })
  }

  get trial(): Trial | undefined {
    return this.#trial
  }

  /** The projects as the canvas shows them. */
  get config(): OverlayStudioConfig {
    const { config, project, layout } = this.#editing
    if (!this.#trial) return config
    if (this.#shown?.of !== config) {
      const edited = withLayoutFields(config, project.id, project.canvasFormat, this.#trial.edit(layout))
      // What it switches on stands where it will once it is added.
      this.#shown = { of: config, config: placedProjects({ ...config, ...edited }) }
    }
    return this.#shown.config
  }

  /** Takes the place of whatever was tried before. */
  start(trial: Trial): void {
    this.#layout = this.#editing.layout
    this.#trial = trial
    this.#shown = undefined
    this.#tell()
  }

  end(): void {
    if (!this.#trial) return
    this.#trial = undefined
    this.#tell()
  }

  onChange(listener: () => void): void {
    this.#listeners.push(listener)
  }

  #tell(): void {
    for (const listener of this.#listeners) listener()
  }
}

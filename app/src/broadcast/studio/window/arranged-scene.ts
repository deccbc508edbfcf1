import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'

/**
 * The scene that the studio has opened in the editor. Back in the studio, the project from before is the open one again:
 * chats are reminded of its fundraiser and its sponsors, and every other page puts widgets there.
 */
export class ArrangedScene {
  readonly #editing: Editing
  #visit: { creator: string; scene: string; before: string } | undefined

  constructor(editing: Editing) {
    this.#editing = editing
  }

  open(scene: string, canvas: OverlayStudioCanvasFormat): boolean {
    const { creator, project } = this.#editing
    const before = project.id
    if (!this.#editing.open(scene, canvas)) return false
    this.#visit = { creator, scene, before }
    return true
  }

  /** Answers whether the saved projects have changed. One that the creator has opened meanwhile stays open. */
  async leave(): Promise<boolean> {
    const visit = this.#visit
    this.#visit = undefined
    const { creator, project, config } = this.#editing
    if (!visit || visit.before === visit.scene || visit.creator !== creator || visit.scene !== project.id) return false
    if (config.scenes.every(({ id }) => id !== visit.before)) return false
    return this.#editing.open(visit.before) && this.#editing.save()
  }
}

import { record } from '../../../base/core/normalize.ts'
import { createButton, element, setText } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { withFields } from '../../../stream/overlay-projects/project-layout.ts'
import { withProject } from '../../../stream/overlay-projects/project-list.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { isUntouchedGoal } from '../untouched-goal.ts'
import type { GoalCounting } from './goal-counting.ts'

/** Says on each page of the goals whether viewers see them on the creator's open project, and leads there. */
export class GoalPlaces {
  readonly #editing: Editing
  readonly #editor: Pick<ProjectEditor, 'createPlace'>
  readonly #counting: GoalCounting
  readonly #openDesign: () => void

  constructor(
    editing: Editing,
    editor: Pick<ProjectEditor, 'createPlace'>,
    counting: GoalCounting,
    /** Leads to how goals look, and to whether they are celebrated. */
    openDesign: () => void,
  ) {
    this.#editing = editing
    this.#editor = editor
    this.#counting = counting
    this.#openDesign = openDesign
  }

  /** Whether viewers are thanked on stream when a goal is reached. Only what wears a design can do that. */
  #withCelebrations(place: HTMLElement): HTMLElement {
    const words = element('p', { class: 'help' })
    const slot = () => (this.#editing.layout.goalDesign ? 'goalDesign' : 'design')
    const worn = () => widgetDesign(this.#editing.layout, 'goal')
    const button = createButton('', 'secondary', () => {
      const design = worn()
      if (!design || design.celebrations) this.#openDesign()
      else this.#editing.change(() => ({ [slot()]: { ...record(this.#editing.layout[slot()]), celebrations: true } }))
    })
    const draw = () => {
      const isOn = worn()?.celebrations === true
      setText(
        words,
        isOn ? 'Your stream celebrates each quarter of a goal.' : 'Your stream doesn’t celebrate goals yet.',
      )
      setText(button, isOn ? 'Change their design' : 'Celebrate goals')
    }
    this.#editing.onChange(draw)
    draw()
    return element('div', { class: 'goalPlaces' }, place, element('div', { class: 'actions' }, words, button))
  }

  goals(): HTMLElement {
    const place = this.#editor.createPlace('goal', {
      shown: () => {
        if (this.#counting.showsSubscriptions) {
          return 'Viewers see them on your open project, under your subscription goal.'
        }
        return isUntouchedGoal(this.#editing.layout)
          ? 'Viewers see them on your open project.'
          : 'Viewers see them on your open project, under the goal whose numbers you enter there yourself.'
      },
      missing: 'Your open project doesn’t show them yet, so viewers don’t see them.',
      label: 'Show them on your open project',
      switchedInLibrary: true,
    })
    return this.#withCelebrations(place)
  }

  ticker(): HTMLElement {
    return this.#editor.createPlace('ticker', {
      shown: () => 'The ticker has its place on your open project.',
      switchedInLibrary: true,
    })
  }

  subscriptions(): HTMLElement {
    const place = this.#editor.createPlace('goal', {
      isShown: () => this.#counting.showsSubscriptions,
      shown: () => 'Viewers see it on your open project, above your other goals.',
      label: 'Show it on your open project',
      prepare: () => {
        const { project } = this.#editing
        const counting = withFields(project, project.canvasFormat, { goalMetric: 'subscriptions' })
        this.#editing.changeAll((config) => withProject(config, counting))
      },
      switchedInLibrary: true,
    })
    return this.#withCelebrations(place)
  }
}

import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { withProject } from '../../../stream/overlay-projects/project-list.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { isUntouchedGoal } from '../untouched-goal.ts'
import type { GoalCounting } from './goal-counting.ts'
import { countingSubscriptions } from './subscription-panel.ts'

/** Says on each page of the goals whether viewers see them on the creator's open project, and leads there. */
export class GoalPlaces {
  readonly #editing: Editing
  readonly #editor: Pick<ProjectEditor, 'addWidget' | 'createPlace'>
  readonly #counting: GoalCounting

  constructor(editing: Editing, editor: Pick<ProjectEditor, 'addWidget' | 'createPlace'>, counting: GoalCounting) {
    this.#editing = editing
    this.#editor = editor
    this.#counting = counting
  }

  goals(): HTMLElement {
    return this.#editor.createPlace('goal', {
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
  }

  ticker(): HTMLElement {
    return this.#editor.createPlace('ticker', {
      shown: () => 'The ticker has its place on your open project.',
      switchedInLibrary: true,
    })
  }

  subscriptions(): HTMLElement {
    return this.#editor.createPlace('goal', {
      isShown: () => this.#counting.showsSubscriptions,
      shown: () => 'Viewers see it on your open project, above your other goals.',
      label: 'Show it on your open project',
      put: () => {
        this.#editing.changeAll((config) => withProject(config, countingSubscriptions(this.#editing.project)))
        this.#editor.addWidget('goal')
      },
      switchedInLibrary: true,
    })
  }
}

import { createButton, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import { withProject } from '../../../stream/overlay-projects/project-list.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { isUntouchedGoal } from '../untouched-goal.ts'
import type { GoalCounting } from './goal-counting.ts'
import { countingSubscriptions } from './subscription-panel.ts'

interface Place {
  isShown(): boolean
  shown(): string
  /** What the button says that puts it there. */
  label: string
  put(): unknown
}

/** Says on each page of the goals whether the creator's open project shows them, and leads there. */
export class GoalPlaces {
  readonly #editing: Editing
  readonly #editor: Pick<ProjectEditor, 'addWidget'>
  readonly #counting: GoalCounting

  constructor(editing: Editing, editor: Pick<ProjectEditor, 'addWidget'>, counting: GoalCounting) {
    this.#editing = editing
    this.#editor = editor
    this.#counting = counting
  }

  goals(): HTMLElement {
    return this.#create({
      isShown: () => this.#editing.layout.goalEnabled,
      shown: () => {
        if (this.#counting.showsSubscriptions) {
          return 'Viewers see them on your open project, under your subscription goal.'
        }
        return isUntouchedGoal(this.#editing.layout)
          ? 'Viewers see them on your open project.'
          : 'Viewers see them on your open project, under the goal whose numbers you enter there yourself.'
      },
      label: 'Show them on your open project',
      put: () => this.#editor.addWidget('goal'),
    })
  }

  ticker(): HTMLElement {
    return this.#create({
      isShown: () => this.#editing.layout.widgets.some(({ id }) => id === 'ticker'),
      shown: () => 'The ticker has its place on your open project.',
      label: 'Put it on your open project',
      put: () => this.#editor.addWidget('ticker'),
    })
  }

  subscriptions(): HTMLElement {
    return this.#create({
      isShown: () => this.#counting.showsSubscriptions,
      shown: () => 'Viewers see it on your open project, above your other goals.',
      label: 'Show it on your open project',
      put: () => {
        this.#editing.changeAll((config) => withProject(config, countingSubscriptions(this.#editing.project)))
        this.#editor.addWidget('goal')
      },
    })
  }

  #create({ isShown, shown, label, put }: Place): HTMLElement {
    const words = element('p', { class: 'help' })
    const button = createButton(label, 'secondary', () => void put())
    const draw = () => {
      setText(words, shown())
      show(words, isShown())
      show(button, !isShown())
    }
    this.#editing.onChange(draw)
    draw()
    return element('div', { class: 'actions' }, words, button)
  }
}

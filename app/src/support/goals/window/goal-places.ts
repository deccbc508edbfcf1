/*
 * Builds the blocks that tell a creator whether viewers see the goals, the ticker or the
 * subscription goal on the open project. The project editor makes each place, and this code
 * supplies the sentence to show once the widget is there. Both goal places are then wrapped with a
 * line and a button about celebrations, which redraw on each change of what is on stream; the
 * ticker's place stays bare.
 */
import { record } from '../../../base/core/normalize.ts'
import { createButton, element, setText } from '../../../base/page-tools/window/index.ts'
import type { OnStream } from '../../../stream/overlay-widgets/window/index.ts'
import type { ProjectEditor } from '../../../stream/project-editor/window/index.ts'
import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { isUntouchedGoal } from '../untouched-goal.ts'
import { countsSubscriptions } from './subscription-panel.ts'

export type GoalsOnStream = Pick<OnStream, 'editingFor' | 'look' | 'onChange'>

/** Says on each page of the goals whether viewers see them on the creator's open project, and leads there. */
export class GoalPlaces {
  readonly #onStream: GoalsOnStream
  readonly #editor: Pick<ProjectEditor, 'createPlace'>
  readonly #openDesign: () => void

  constructor(
    onStream: GoalsOnStream,
    editor: Pick<ProjectEditor, 'createPlace'>,
    /** Leads to how goals look, and to whether they are celebrated. */
    openDesign: () => void,
  ) {
    this.#onStream = onStream
    this.#editor = editor
    this.#openDesign = openDesign
  }

  /** Whether viewers are thanked on stream when a goal is reached. Only what wears a design can do that. */
  #withCelebrations(place: HTMLElement): HTMLElement {
    const words = element('p', { class: 'help' })
    // Looked up anew at each use, because the project on which viewers see the goals can change
    // while the place stays on the page.
    const seen = () => this.#onStream.editingFor('goal')
    const worn = () => widgetDesign(seen().layout, 'goal')
    const button = createButton('', 'secondary', () => {
      const design = worn()
      // Without a design there is nothing to switch on, and with celebrations on already the
      // button reads 'Change their design', so both cases lead to the design.
      if (!design || design.celebrations) return this.#openDesign()
      seen().change((layout) => {
        // Goals with a design of their own get the flag there, others in the design of the whole
        // project. The spread keeps the remaining settings: `{ collection: 'aurora' }` becomes `{
        // collection: 'aurora', celebrations: true }`.
        const slot = layout.goalDesign ? 'goalDesign' : 'design'
        return { [slot]: { ...record(layout[slot]), celebrations: true } }
      })
    })
    const draw = () => {
      const isOn = worn()?.celebrations === true
      // When `held` has words about this setting, they take the place of the plain sentence below.
      const held = seen().held((layout) => widgetDesign(layout, 'goal')?.celebrations)
      const now = isOn ? 'Your stream celebrates each quarter of a goal.' : 'Your stream doesn’t celebrate goals yet.'
      setText(words, held || now)
      setText(button, isOn ? 'Change their design' : 'Celebrate goals')
    }
    this.#onStream.onChange(draw)
    draw()
    return element('div', { class: 'goalPlaces' }, place, element('div', { class: 'actions' }, words, button))
  }

  goals(): HTMLElement {
    const place = this.#editor.createPlace('goal', {
      shown: () => {
        // Asked first, since a goal that counts subscriptions decides the wording. Only without
        // one does it matter whether the goal on the project is untouched or carries numbers
        // entered by hand.
        if (this.#onStream.look('goal', countsSubscriptions.has) === 'seen') {
          return 'Viewers see them on your open project, under your subscription goal.'
        }
        return isUntouchedGoal(this.#onStream.editingFor('goal').layout)
          ? 'Viewers see them on your open project.'
          : 'Viewers see them on your open project, under the goal whose numbers you enter there yourself.'
      },
      switchedInLibrary: true,
    })
    return this.#withCelebrations(place)
  }

  /** `follow`: calls whenever what runs there has changed. */
  ticker(follow: (draw: () => void) => void): HTMLElement {
    return this.#editor.createPlace('ticker', {
      shown: () => 'The ticker has its place on your open project.',
      follow,
      switchedInLibrary: true,
    })
  }

  subscriptions(): HTMLElement {
    const place = this.#editor.createPlace('goal', {
      needs: countsSubscriptions,
      // The counterpart of the sentence in `goals()`, which says 'under your subscription goal';
      // the two must keep describing the same order.
      shown: () => 'Viewers see it on your open project, above your other goals.',
      switchedInLibrary: true,
    })
    return this.#withCelebrations(place)
  }
}

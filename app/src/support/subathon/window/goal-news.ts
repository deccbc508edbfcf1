import { createButton, element, setFlag, setText, show } from '../../../base/page-tools/window/index.ts'
import type { GoalDeed, TimerDesk } from './timer-desk.ts'

/** Says, beside the button for it, when the subscription goal couldn't follow a deed, and offers to add its subs. */
export function createGoalNews(desk: TimerDesk, deed: GoalDeed): HTMLElement {
  const message = element('p', { class: 'help', role: 'status' })
  const button = createButton('Add to goal only', 'secondary', () => desk.addToGoal())
  const root = element('div', { class: 'actions' }, message, button)
  function draw(): void {
    const { message: sentence, canRepair, busy } = desk.goalNews
    setText(message, sentence)
    show(root, sentence !== '' && desk.goalDeed === deed)
    show(button, canRepair || busy)
    setFlag(button, 'disabled', busy)
  }
  desk.onChange(draw)
  draw()
  return root
}

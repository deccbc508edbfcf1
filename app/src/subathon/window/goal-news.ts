import { createButton, element, setFlag, setText, show } from '../../page-tools/window/index.ts'
import type { TimerDesk } from './timer-desk.ts'

/** Says when the subscription goal couldn't follow the timer, and offers to add its subs after all. */
export function createGoalNews(desk: TimerDesk): HTMLElement {
  const message = element('p', { class: 'help', role: 'status' })
  const button = createButton('Add to goal only', 'secondary', () => desk.addToGoal())
  const root = element('div', { class: 'actions' }, message, button)
  function draw(): void {
    const { message: sentence, canRepair, busy } = desk.goalNews
    setText(message, sentence)
    show(root, sentence !== '')
    show(button, canRepair || busy)
    setFlag(button, 'disabled', busy)
  }
  desk.onChange(draw)
  draw()
  return root
}

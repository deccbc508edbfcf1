import './goal-celebration.css'
import { element } from './element.ts'
import { goalMilestones } from './goal-milestones.ts'

const LASTS = 3200
const PIECES = 28

/** One piece of paper. Where it flies follows from its number, so that the cloud is always well spread. */
function createPiece(_: unknown, index: number): HTMLElement {
  const share = index / (PIECES - 1)
  const piece = element('i')
  piece.style.left = `${6 + share * 88}%`
  piece.style.setProperty('--x', `${(share - 0.5) * 6 + ((index * 7) % 5) - 2}em`)
  piece.style.setProperty('--up', `${-2.5 - ((index * 5) % 7) * 0.55}em`)
  piece.style.setProperty('--turn', `${((index * 137) % 720) - 360}deg`)
  piece.style.animationDelay = `${(index * 11) % 240}ms`
  return piece
}

/** Thanks the viewers on a goal's own panel; with paper for the goal itself. A newer one takes the place of the last. */
export function showGoalCelebration(panel: HTMLElement, milestone: unknown): void {
  if (!goalMilestones.some((known) => known === milestone)) return
  panel.querySelector(':scope > .goalCelebration')?.remove()
  const pieces = milestone === 100 ? Array.from({ length: PIECES }, createPiece) : []
  // Where it takes two lines, the second one doesn't begin with the dot.
  const reached = element('span', { text: milestone === 100 ? 'Goal reached!' : `${milestone}% reached ·` })
  const layer = element(
    'div',
    { class: 'goalCelebration', 'aria-hidden': 'true' },
    ...pieces,
    element('span', { class: 'cutLetters' }, reached, ' Thank you!'),
  )
  panel.append(layer)
  panel.dataset.celebrates = 'on'
  setTimeout(() => {
    layer.remove()
    if (!panel.querySelector(':scope > .goalCelebration')) panel.dataset.celebrates = 'off'
  }, LASTS)
}

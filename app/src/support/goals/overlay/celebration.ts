import './celebration.css'
import { element } from '@qiv/events/element'
import { type GoalMilestone, milestoneWords } from '../milestone-tracker.ts'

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

/** Thanks the viewers on the goal's own panel; with paper for the goal itself. A newer one takes the place of the last. */
export function createCelebration(panel: HTMLElement): (milestone: GoalMilestone) => void {
  let shown: HTMLElement | undefined
  let leaving: ReturnType<typeof setTimeout> | undefined
  return (milestone) => {
    clearTimeout(leaving)
    shown?.remove()
    const pieces = milestone === 100 ? Array.from({ length: PIECES }, createPiece) : []
    const words = element('span', { text: milestoneWords(milestone) })
    const layer = element('div', { class: 'goalCelebration', 'aria-hidden': 'true' }, ...pieces, words)
    panel.append(layer)
    shown = layer
    leaving = setTimeout(() => layer.remove(), LASTS)
  }
}

import './progress-bar.css'
import { element } from '@qiv/events/element'

export interface ProgressBar {
  readonly root: HTMLElement
  /** `done` goes from 0 to 1. */
  draw(done: number): void
}

/** How far a goal is, in the project's look. */
export function createProgressBar(): ProgressBar {
  const fill = element('div', { class: 'progressFill' })
  return {
    root: element('div', { class: 'progressBar' }, fill),
    draw(done) {
      // Pushed to the left, its round end keeps its shape.
      fill.style.transform = `translateX(${(done - 1) * 100}%)`
      fill.classList.toggle('full', done >= 1)
    },
  }
}

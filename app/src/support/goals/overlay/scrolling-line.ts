import './scrolling-line.css'
import { element } from '@qiv/events/element'

const SHORTEST = 12_000
const A_LETTER = 150

export interface ScrollingLine {
  readonly root: HTMLElement
  /** Without words there is no line. */
  show(words: string, scrolls: boolean): void
}

/** One line that moves to its end and back where it is too long, or stands still and is cut. */
export function createScrollingLine(): ScrollingLine {
  const text = element('span', { dir: 'auto' })
  const root = element('p', { class: 'scrollingLine', hidden: true }, text)

  function measure(): void {
    const beyond = Math.min(0, root.clientWidth - text.scrollWidth)
    text.style.setProperty('--beyond', `${beyond}px`)
    root.classList.toggle('moves', root.classList.contains('scrolls') && beyond < 0)
  }
  new ResizeObserver(measure).observe(root)

  return {
    root,
    show(words, scrolls) {
      root.hidden = words === ''
      if (text.textContent === words && root.classList.contains('scrolls') === scrolls) return
      text.textContent = words
      root.title = words
      text.style.animationDuration = `${Math.max(SHORTEST, words.length * A_LETTER)}ms`
      root.classList.toggle('scrolls', scrolls)
      measure()
    },
  }
}

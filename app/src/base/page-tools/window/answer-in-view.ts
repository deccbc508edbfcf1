import { onEveryPage } from './small-windows.ts'

/** The card in which somebody acted last. Its button may be disabled by now, and then it has no focus either. */
let acted: Element | null = null

function remember({ target }: Event): void {
  // In a small window it is made by another page, and no `Element` of this one.
  acted = (target as Partial<Element> | null)?.closest?.('.card') ?? acted
}

onEveryPage((page) => {
  page.addEventListener('click', remember, { capture: true, passive: true })
  page.addEventListener('change', remember, { capture: true, passive: true })
})

/**
 * Brings the answer to what somebody has just done into view, when it stands below the window's edge. A sentence that
 * comes by itself moves nothing, and nothing moves a list that people read.
 */
export function bringAnswerIntoView(line: HTMLElement): void {
  const card = line.closest('.card')
  if (!card || card !== acted || line.closest('.containedHistory')) return
  if (navigator.userActivation?.isActive) line.scrollIntoView({ block: 'nearest' })
}

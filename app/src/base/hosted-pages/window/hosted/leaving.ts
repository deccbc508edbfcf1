/** A page says that it holds something unsaved by objecting to this event, which the browser sends before it goes. */
const LEAVING = 'beforeunload'

/** Marks the link that was pressed: first it waits for the creator's decision, then it is followed. */
const PRESSED = 'data-qiv-pressed'

export function objectsToLeaving(): boolean {
  const question = document.createEvent('BeforeUnloadEvent') as BeforeUnloadEvent
  question.initEvent(LEAVING, false, true)
  window.dispatchEvent(question)
  return question.defaultPrevented || question.returnValue !== ''
}

/** The creator has decided, so the page goes this once without being asked. */
export function leave(): void {
  window.addEventListener(LEAVING, (event) => event.stopImmediatePropagation(), { capture: true, once: true })
}

export function followLink(): void {
  const link = document.querySelector<HTMLElement>(`[${PRESSED}]`)
  link?.setAttribute(PRESSED, 'follow')
  leave()
  link?.click()
}

/** The desktop shell can't ask in the middle of a navigation, and a link of such a page would seem to do nothing. */
export function askBeforeLinks(): void {
  document.addEventListener('click', (event) => {
    const link = event.target instanceof Element ? event.target.closest('a') : null
    if (!link?.href || link.target || event.defaultPrevented) return
    const follow = link.getAttribute(PRESSED) === 'follow'
    document.querySelector(`[${PRESSED}]`)?.removeAttribute(PRESSED)
    const here = link.hash && link.href.split('#')[0] === location.href.split('#')[0]
    if (follow || here || !objectsToLeaving()) return
    event.preventDefault()
    link.setAttribute(PRESSED, '')
    console.info('QIV_CONFIRM_LEAVING')
  })
}

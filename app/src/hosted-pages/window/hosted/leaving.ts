/** A page says that it holds something unsaved by objecting to this event, which the browser sends before it goes. */
const LEAVING = 'beforeunload'

export function objectsToLeaving(): boolean {
  const question = document.createEvent('BeforeUnloadEvent') as BeforeUnloadEvent
  question.initEvent(LEAVING, false, true)
  window.dispatchEvent(question)
  return question.defaultPrevented || question.returnValue !== ''
}

/** The creator has decided: the page isn't asked again. */
export function leave(): void {
  window.addEventListener(LEAVING, (event) => event.stopImmediatePropagation(), { capture: true })
}

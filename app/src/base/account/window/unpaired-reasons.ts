import { element } from '../../page-tools/window/index.ts'

const REASON_ID = 'unpairedControlReason'
const REASON = 'Connect this computer in Connection Center to use this.'

/** Read only as the description of a control, which it can be without being on the page. */
function reasonParagraph(): void {
  if (document.getElementById(REASON_ID)) return
  document.body.append(element('p', { id: REASON_ID, hidden: true, text: REASON }))
}

function explain(control: HTMLElement): void {
  if (!control.hasAttribute('aria-describedby')) control.setAttribute('aria-describedby', REASON_ID)
  if (!control.title) control.title = REASON
}

function unexplain(control: HTMLElement): void {
  if (control.getAttribute('aria-describedby') === REASON_ID) control.removeAttribute('aria-describedby')
  if (control.title === REASON) control.removeAttribute('title')
}

const CONTROLS = ':is(button, input, select, textarea)'
const MARKED = `${CONTROLS}[data-needs-pairing], [data-needs-pairing] ${CONTROLS}`

/**
 * Says why a control does nothing on a computer without a creator. Features mark such controls, or what holds nothing
 * else, with the attribute `data-needs-pairing`. Descriptions and tooltips that a control already has are left alone.
 */
export function syncUnpairedReasons(paired: boolean): void {
  reasonParagraph()
  for (const control of document.querySelectorAll<HTMLElement>(MARKED)) (paired ? unexplain : explain)(control)
}

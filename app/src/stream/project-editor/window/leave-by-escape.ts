/** What takes text, and Escape with it. */
const TYPING =
  'input:not([type=range], [type=checkbox], [type=radio], [type=color]), textarea, select, [contenteditable]'

export interface EscapeOptions {
  /** The editor's page is on screen. */
  isShown(): boolean
  /** Closes what lies over the scene. Answers whether something did. */
  closeTop(): boolean
  /** Answers whether something was selected. */
  deselect(): boolean
}

/** Escape leads out one step at a time: first what is open, then what is selected. */
export function leaveByEscape({ isShown, closeTop, deselect }: EscapeOptions): void {
  document.addEventListener('keydown', (event) => {
    const { key, target, defaultPrevented } = event
    if (key !== 'Escape' || defaultPrevented || !isShown() || document.querySelector('dialog:modal')) return
    const typing = target instanceof Element && target.matches(TYPING)
    if (closeTop() || (!typing && deselect())) event.preventDefault()
  })
}

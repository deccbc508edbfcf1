/*
 * Puts up what a person answers or uses apart from the page's own content: a modal dialog, the
 * file chooser, and a copy to the clipboard. A dialog is built in a shadow root on a host element
 * of its own, shown modally, and taken away again when it closes, which is also when its promise
 * resolves. Choosing a file resolves on picking or cancelling, while copying is finished before
 * the call returns.
 */
import type { Box, BoxAnswer } from './box.ts'

const STYLE = `
  dialog { box-sizing: border-box; width: min(34rem, 90vw); max-height: 90vh; padding: 1.5rem; overflow: auto;
    border: 1px solid #565a6e; border-radius: .75rem; background: #1b1c28; color: #f2f2f7;
    font: 15px/1.5 system-ui, sans-serif; overflow-wrap: anywhere }
  ::backdrop { background: #000a }
  h2 { margin: 0 0 .5rem; font-size: 1.2em }
  p { margin: 0 0 .75rem; white-space: pre-wrap }
  input { box-sizing: border-box; width: 100%; margin-bottom: .75rem }
  input, button { padding: .5rem .9rem; border: 1px solid #7d8299; border-radius: .5rem; background: #101119;
    color: inherit; font: inherit }
  button { cursor: pointer }
  button:hover { background: #2a2c3d }
  :focus-visible { outline: 2px solid #b98aff; outline-offset: 2px }
  div { display: flex; flex-wrap: wrap; gap: .5rem; justify-content: end }
  .list { flex-direction: column }`

/** More buttons than these are read as a list. */
const MOST_IN_A_ROW = 3

function write<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, text: string): HTMLElementTagNameMap[Tag] {
  return Object.assign(document.createElement(tag), { textContent: text })
}

/** Neither the page's styles nor its content policy reach it. */
export function showBox({ title, message, detail, buttons, cancelId, text }: Box): Promise<BoxAnswer> {
  const host = document.createElement('div')
  const shadow = host.attachShadow({ mode: 'open' })
  const style = new CSSStyleSheet()
  style.replaceSync(STYLE)
  shadow.adoptedStyleSheets = [style]

  const dialog = document.createElement('dialog')
  const input = Object.assign(document.createElement('input'), { value: text, ariaLabel: message || title })
  const row = document.createElement('div')
  const close = (button: number) => dialog.close(String(button))
  // Each button closes the dialog with its own index as the return value, so the second of three
  // gives "1".
  row.append(...buttons.map((label, index) => Object.assign(write('button', label), { onclick: () => close(index) })))
  if (buttons.length > MOST_IN_A_ROW) row.className = 'list'
  // Enter at once must do no harm.
  if (text === undefined) row.children[cancelId]?.toggleAttribute('autofocus', true)
  if (title) dialog.append(write('h2', title))
  for (const words of [message, detail]) if (words) dialog.append(write('p', words))
  if (text !== undefined) dialog.append(input)
  dialog.append(row)
  dialog.ariaLabel = title || message
  input.onkeydown = ({ key }) => {
    if (key === 'Enter') close(0)
  }
  // What is typed here is no shortcut of the page's.
  host.onkeydown = (event) => event.stopPropagation()
  shadow.append(dialog)
  document.documentElement.append(host)
  // The dialog must be in the document by now, since showModal throws on one that is not
  // connected.
  dialog.showModal()
  return new Promise((resolve) => {
    dialog.onclose = () => {
      host.remove()
      // Escape closes without a return value, so cancelId stands in. The first button's "0" is a
      // non-empty string and therefore truthy, so it still answers 0.
      resolve({ button: Number(dialog.returnValue || cancelId), text: input.value })
    }
  })
}

/** Opens the system's own file chooser. `accept` lists endings such as ".png". */
export function chooseFile(accept: string): Promise<File | undefined> {
  const input = Object.assign(document.createElement('input'), { type: 'file', accept })
  return new Promise((resolve) => {
    input.onchange = () => resolve(input.files?.[0])
    input.oncancel = () => resolve(undefined)
    input.click()
  })
}

export function copyText(text: string): boolean {
  // The copy event is fired before execCommand returns, and cancelling it makes the browser take
  // this text instead of the selection.
  const give = (event: ClipboardEvent) => {
    event.clipboardData?.setData('text/plain', text)
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  addEventListener('copy', give, { capture: true, once: true })
  const copied = document.execCommand('copy')
  // The once option drops the listener only if a copy event came. Without this line, a command
  // that fired none would leave it waiting to replace the person's next copy.
  removeEventListener('copy', give, { capture: true })
  return copied
}

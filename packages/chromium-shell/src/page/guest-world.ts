import type { Postbox } from './postbox.ts'

/** What lies under the pointer in an embedded page, as far as its picture doesn't show it. */
export interface UnderPointer {
  cursor: string
  /** Whether something here can still scroll that way; if nothing can, the wheel belongs to the embedding page. */
  up: boolean
  down: boolean
}

/** A list opens as part of the page: one that Chromium opens beside it would be in no picture. */
const STYLE = 'select, ::picker(select) { appearance: base-select }'

const WRITES = 'input:not([type=button], [type=checkbox], [type=radio], [type=submit], [type=reset]), textarea'

function cursorOver(element: Element): string {
  const { cursor } = getComputedStyle(element)
  if (cursor !== 'auto') return cursor
  if (element.closest('a[href]')) return 'pointer'
  return element.matches(WRITES) ? 'text' : 'default'
}

function scrolls(element: Element): boolean {
  return element === document.scrollingElement || /auto|scroll/.test(getComputedStyle(element).overflowY)
}

function lookUnder(pointed: Element): UnderPointer {
  const under = { cursor: cursorOver(pointed), up: false, down: false }
  for (let element: Element | null = pointed; element; element = element.parentElement) {
    if (!scrolls(element)) continue
    under.up ||= element.scrollTop > 0
    under.down ||= element.scrollTop + element.clientHeight < element.scrollHeight - 1
  }
  return under
}

function copiedText({ clipboardData, defaultPrevented }: ClipboardEvent): string {
  if (defaultPrevented) return clipboardData?.getData('text/plain') ?? ''
  return String(getSelection())
}

/** What only an embedded page needs: it is seen through pictures and touched through messages. */
export function prepareGuest(shell: Postbox): void {
  let pointed: Element | undefined
  let told = ''
  const tell = () => {
    if (!pointed?.isConnected) return
    const under = lookUnder(pointed)
    if (JSON.stringify(under) === told) return
    told = JSON.stringify(under)
    shell.send('under-pointer', under)
  }
  addEventListener('mousemove', ({ target }) => {
    if (target instanceof Element) pointed = target
    tell()
  })
  addEventListener('scroll', tell, { capture: true, passive: true })
  let tabbed = 0
  addEventListener('keydown', (event) => {
    if (event.key !== 'Tab') return
    // The next press can come before the look at what the last one did, and one answer is enough for both.
    clearTimeout(tabbed)
    // Past its last place, the keyboard is nowhere on the page.
    tabbed = window.setTimeout(() => {
      const nowhere = !document.activeElement || document.activeElement === document.body
      if (nowhere && !event.defaultPrevented) shell.send('tabbed-out', event.shiftKey)
    })
  })
  for (const name of ['copy', 'cut'] as const) {
    // After the page's own listeners, which may have put something else there.
    addEventListener(name, (event) => shell.send('copied', copiedText(event)))
  }
  const style = new CSSStyleSheet()
  style.replaceSync(STYLE)
  document.adoptedStyleSheets.push(style)
}

import type { Postbox } from './postbox.ts'

/** A list opens as part of the page: one that Chromium opens beside it would be in no picture. */
const STYLE = 'select, ::picker(select) { appearance: base-select }'

const WRITES = 'input:not([type=button], [type=checkbox], [type=radio], [type=submit], [type=reset]), textarea'

function cursorOver(element: Element): string {
  const { cursor } = getComputedStyle(element)
  if (cursor !== 'auto') return cursor
  if (element.closest('a[href]')) return 'pointer'
  return element.matches(WRITES) ? 'text' : 'default'
}

/** What only an embedded page needs: it is seen through pictures, so it tells what pictures don't show. */
export function prepareGuest(shell: Postbox): void {
  let told = ''
  addEventListener('mousemove', ({ target }) => {
    if (!(target instanceof Element)) return
    const cursor = cursorOver(target)
    if (cursor !== told) shell.send('cursor', cursor)
    told = cursor
  })
  const style = new CSSStyleSheet()
  style.replaceSync(STYLE)
  document.adoptedStyleSheets.push(style)
}

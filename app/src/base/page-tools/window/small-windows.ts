/**
 * Small windows that show a part of this page. Their elements run this page's code; what they need of the page around
 * them (its looks, a question above everything) follows them there.
 */
const open = new Map<Document, Window>()
const arriving: ((page: Document) => void)[] = []

/** Runs for every page that is open, and for each that opens. */
export function onEveryPage(run: (page: Document) => void): void {
  arriving.push(run)
  run(document)
  for (const page of open.keys()) run(page)
}

/** Where the creator works now: a question is asked there. */
export function pageInFront(): Document {
  return [...open].find(([page, own]) => !own.closed && page.hasFocus())?.[0] ?? document
}

function copyAttributes(from: Element, to: Element): void {
  for (const { name } of [...to.attributes]) if (!from.hasAttribute(name)) to.removeAttribute(name)
  for (const { name, value } of from.attributes) if (to.getAttribute(name) !== value) to.setAttribute(name, value)
}

/** Colours and font are kept on the page's root, where the creator may change them at any time. */
function dress(page: Document): () => void {
  const follow = () => copyAttributes(document.documentElement, page.documentElement)
  for (const sheet of document.querySelectorAll('link[rel=stylesheet], style')) {
    const copy = page.importNode(sheet, true)
    if (sheet instanceof HTMLLinkElement) copy.setAttribute('href', sheet.href)
    page.head.append(copy)
  }
  follow()
  const changes = new MutationObserver(follow)
  changes.observe(document.documentElement, { attributes: true })
  return () => changes.disconnect()
}

/** Opens a blank window that looks like this page; nothing when the system doesn't open it. */
export function openSmallWindow(name: string, title: string): { page: Document; own: Window } | undefined {
  const own = window.open('about:blank', name)
  if (!own) return undefined
  const page = own.document
  page.title = title
  page.documentElement.lang = document.documentElement.lang
  const undress = dress(page)
  open.set(page, own)
  for (const run of arriving) run(page)
  own.addEventListener('pagehide', () => {
    undress()
    open.delete(page)
  })
  return { page, own }
}

import { fontFamilies } from '../apply-stream-design.ts'
import type { StreamDesignSettings } from '../stream-design.ts'

type Typography = Pick<StreamDesignSettings, 'font' | 'textColor'>

/** What a page's frames get once they have loaded. */
const latest = new WeakMap<Document, Typography | undefined>()
const followed = new WeakSet<HTMLIFrameElement>()

function write({ documentElement: root }: Document, { font, textColor }: Typography = {}): void {
  const properties = { '--qiv-project-font': font && fontFamilies[font], '--qiv-project-text': textColor }
  for (const [name, value] of Object.entries(properties)) {
    if (value) root.style.setProperty(name, value)
    else root.style.removeProperty(name)
  }
  root.toggleAttribute('data-qiv-project-font', font !== undefined)
}

/** A page from elsewhere has no document for us. */
function writeInside(frame: HTMLIFrameElement, page: Document): void {
  if (frame.contentDocument) write(frame.contentDocument, latest.get(page))
}

/** Gives the project's typeface and text colour to a page, and to frames of its own such as the ending credits. */
export function applyProjectTypography(design: Typography | undefined, page: Document): void {
  latest.set(page, design)
  write(page, design)
  for (const frame of page.querySelectorAll('iframe')) {
    writeInside(frame, page)
    if (followed.has(frame)) continue
    followed.add(frame)
    frame.addEventListener('load', () => writeInside(frame, page))
  }
}

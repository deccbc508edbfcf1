import { installSpookyCollection, type SpookyOptions } from './spooky-collection.ts'

/** A widget wears its design on the place that it has; the figures sit on the panel there. */
function decorate(element: HTMLElement, options: SpookyOptions): void {
  installSpookyCollection(element.querySelector<HTMLElement>(':scope > :is(.panel, .chatBox)') ?? element, options)
}

// By this name a page offers its decorations to whatever wears a design.
Object.assign(globalThis, { installSpookyCollection: decorate })

import { installSpookyCollection, type SpookyOptions } from './spooky-collection.ts'

/** In most widgets the panel holds the words; where it lies behind them, it lies beside them in a box. */
const PANEL = ':scope > .panel, :scope > :is(.chatBox, #box) > .panel'

/** A widget wears its design on the place that it has; the figures sit on the panel there, never in the air. */
function decorate(element: HTMLElement, options: SpookyOptions): void {
  const panel = element.querySelector<HTMLElement>(PANEL)
  if (panel) installSpookyCollection(panel, options)
}

// By this name a page offers its decorations to whatever wears a design.
Object.assign(globalThis, { installSpookyCollection: decorate })

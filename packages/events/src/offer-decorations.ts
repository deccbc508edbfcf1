import { installSpookyCollection, type SpookyOptions } from './spooky-collection.ts'

/** In most widgets the panel holds the words; where it lies behind them, it lies beside them in a box. */
const PANEL = ':scope > .panel, :scope > :is(.chatBox, #box) > .panel'
/** The canvas of a stream. Elsewhere, each panel stands for itself. */
const STAGE = 'main[data-format]'
/** How high figures can stand on a panel, in pixels of the canvas. */
const HIGHEST = 104

const decorated = new Set<HTMLElement>()
const sizes = new ResizeObserver(chooseLeader)

/** Whether nothing else would be hidden by what stands on the panel. */
function hasRoomAbove(panel: HTMLElement): boolean {
  const { left, right, top, width } = panel.getBoundingClientRect()
  const highest = top - (HIGHEST * width) / panel.offsetWidth
  const isInTheWay = (other: DOMRect) =>
    other.left < right && other.right > left && other.top < top && other.bottom > highest
  return highest > 0 && ![...decorated].some((other) => other !== panel && isInTheWay(other.getBoundingClientRect()))
}

/** A season needs its whole set of figures only once on a stream: on the largest panel that has room for it. */
function chooseLeader(): void {
  const free = [...decorated].filter((panel) => panel.offsetHeight > 0 && hasRoomAbove(panel))
  const area = (panel: HTMLElement) => panel.offsetWidth * panel.offsetHeight
  const [largest] = free.sort((one, other) => area(other) - area(one))
  const leader = free.find((panel) => panel.dataset.figures) ?? largest
  for (const panel of decorated) {
    if (panel === leader) panel.dataset.figures = 'all'
    else delete panel.dataset.figures
  }
}

/** A widget wears its design on the place that it has; the figures sit on the panel there, never in the air. */
function decorate(element: HTMLElement, options: SpookyOptions): void {
  const panel = element.querySelector<HTMLElement>(PANEL)
  if (!panel) return
  installSpookyCollection(panel, options)
  if (!panel.closest(STAGE)) {
    panel.dataset.figures = 'all'
    return
  }
  // Observed anew, it is looked at again: it may have been moved.
  sizes.unobserve(panel)
  if (options.enabled) {
    decorated.add(panel)
    sizes.observe(panel)
  } else {
    decorated.delete(panel)
    delete panel.dataset.figures
  }
}

// By this name a page offers its decorations to whatever wears a design.
Object.assign(globalThis, { installSpookyCollection: decorate })

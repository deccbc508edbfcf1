/*
 * Reports the canvas's widget boxes to the parent window. The returned function has to be called
 * again once boxes were added: it starts to observe the new ones and reports at once, while the
 * observer reports later changes of size.
 */
import type { OverlayStudioWidgetId } from '../../overlay-projects/widget-placement.ts'
import { normalizeKeptEdges } from '../kept-inside.ts'
import { toldSize } from '../told-size.ts'

/** Tells the preview that embeds this page which widgets it shows, how large they came out and what keeps them inside. */
export function createDrawnWidgets(canvas: HTMLElement): () => void {
  const observer = new ResizeObserver(tell)
  const watched = new Set<HTMLElement>()
  let told = ''

  function say(message: Record<string, unknown>): void {
    // The preview has no origin that could be named.
    window.parent.postMessage({ ...message, href: location.href }, '*')
  }

  function tell(): void {
    const boxes = [...watched].map((box) => ({
      id: box.dataset.widget as OverlayStudioWidgetId,
      width: box.offsetWidth,
      height: box.offsetHeight,
      shown: box.offsetWidth > 0 && box.style.opacity !== '0',
      edges: normalizeKeptEdges(JSON.parse(box.dataset.keptEdges ?? '{}')),
    }))
    const next = JSON.stringify(boxes)
    // A report equal to the last one is dropped, so repeated calls and resizes without effect send
    // nothing.
    if (next === told) return
    told = next
    // Boxes that aren't shown send no size, but the message after these still lists them, with
    // `false` as their visibility.
    for (const { id, width, height, shown } of boxes)
      if (shown) say({ type: 'qiv-project-widget-size', id, ...toldSize(id, width, height) })
    say({
      type: 'qiv-project-preview-ready',
      visibility: Object.fromEntries(boxes.map(({ id, shown }) => [id, shown])),
      edges: Object.fromEntries(boxes.map(({ id, edges }) => [id, edges])),
    })
  }

  return () => {
    for (const box of canvas.querySelectorAll<HTMLElement>('[data-widget]')) {
      if (watched.has(box)) continue
      watched.add(box)
      observer.observe(box)
    }
    tell()
  }
}

import type { ControlWebview } from './web-view.ts'

/** The least height of a page that says nothing about its own. */
const LEAST_PAGE_HEIGHT = 480

/**
 * Answers `syncControlWebviewSize`: fits the view into its panel, once a frame however often it is called.
 * `pageHeight` is the height that the hosted page reported, if it did.
 */
export function createWebviewSizing(
  view: ControlWebview,
  panel: HTMLElement,
  pageHeight: () => number | undefined,
): () => void {
  let frame = 0

  function contextHeight(): number {
    const others = [...panel.children].filter((child) => child !== view)
    return others.reduce((sum, child) => sum + child.getBoundingClientRect().height, 0)
  }

  function wantedHeight(panelHeight: number): number {
    const panelScrolls = panel.matches('.connectionPage, .projectWidgetPage')
    if (panelScrolls) return pageHeight() ?? Math.max(LEAST_PAGE_HEIGHT, panelHeight)
    return panelHeight - contextHeight()
  }

  function fit(): void {
    const { width, height } = panel.getBoundingClientRect()
    if (width < 1 || height < 1) return
    view.style.setProperty('width', `${panel.clientWidth}px`, 'important')
    view.style.setProperty('height', `${Math.max(1, Math.floor(wantedHeight(height)))}px`, 'important')
  }

  return () => {
    if (panel.hidden) return
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(fit)
  }
}

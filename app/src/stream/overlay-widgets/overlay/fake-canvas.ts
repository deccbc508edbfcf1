/** For tests: a page's canvas with these widgets on it, each 400 × 200 pixels large. */
export function canvasWith(...widgets: readonly [widget: string, left: number, top: number][]): HTMLElement {
  const canvas = document.createElement('main')
  canvas.getBoundingClientRect = () => new DOMRect(0, 0, 1920, 1080)
  for (const [widget, left, top] of widgets) {
    const box = document.createElement('div')
    box.dataset.widget = widget
    box.getBoundingClientRect = () => new DOMRect(left, top, 400, 200)
    canvas.append(box)
  }
  document.body.append(canvas)
  return canvas
}

/** The widgets on all pages that give way under this name. */
export function givingWay(className: string): (string | undefined)[] {
  return [...document.querySelectorAll<HTMLElement>(`.${className}`)].map(({ dataset }) => dataset.widget)
}

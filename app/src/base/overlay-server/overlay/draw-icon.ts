const SVG = 'http://www.w3.org/2000/svg'

/** A filled shape on a square of 24. */
export function drawIcon(icon: string): SVGSVGElement {
  const drawing = document.createElementNS(SVG, 'svg')
  drawing.setAttribute('viewBox', '0 0 24 24')
  const shape = document.createElementNS(SVG, 'path')
  shape.setAttribute('d', icon)
  drawing.append(shape)
  return drawing
}

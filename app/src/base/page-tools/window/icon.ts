import { type IconName, iconPaths } from '../icons.ts'

const SVG = 'http://www.w3.org/2000/svg'

/** An icon in the colour of the text around it. It says nothing by itself, so screen readers pass it by. */
export function createIcon(name: IconName): SVGSVGElement {
  const icon = document.createElementNS(SVG, 'svg')
  icon.setAttribute('class', 'icon')
  icon.setAttribute('viewBox', '0 0 20 20')
  icon.setAttribute('aria-hidden', 'true')
  const path = document.createElementNS(SVG, 'path')
  path.setAttribute('d', iconPaths[name])
  icon.append(path)
  return icon
}

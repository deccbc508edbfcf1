import type { CreatorPlatform } from '../../chat-readers/chat-platforms.ts'

const SVG = 'http://www.w3.org/2000/svg'

/** Simple shapes by which a platform is recognised behind its number, on a grid of 24. The second one is cut out. */
const viewerPlatformMarks: Readonly<Record<CreatorPlatform, readonly [shape: string, cutout?: string]>> = {
  twitch: ['M4 2h17v12l-5 5h-4l-3 3H7v-3H3V5Z', 'M11 7h2v5h-2Zm5 0h2v5h-2Z'],
  kick: ['M4 3h6v4h2V5h2V3h6v6h-2v2h-2v2h2v2h2v6h-6v-2h-2v-2h-2v4H4Z'],
  youtube: ['M4 5h16a3 3 0 0 1 3 3v8a3 3 0 0 1-3 3H4a3 3 0 0 1-3-3V8a3 3 0 0 1 3-3Z', 'M10 8.5v7l6-3.5Z'],
  tiktok: ['M12 2h4c.3 2.6 2 4.4 5 4.6v4c-2 0-3.6-.6-5-1.6V16a6 6 0 1 1-7-5.9v4.2A2 2 0 1 0 12 16Z'],
  rumble: [
    'M5 4c3-2 13 3 15 6 1 1.5 1 2.5 0 4-2 3-12 8-15 6C3 18 3 6 5 4Z',
    'M9 9.5c1.5 0 4 1.5 4.5 2.5-.5 1-3 2.5-4.5 2.5Z',
  ],
}

/** Screen readers hear the platform's name instead. */
export function createPlatformMark(platform: CreatorPlatform): SVGSVGElement {
  const mark = document.createElementNS(SVG, 'svg')
  mark.setAttribute('class', 'platformMark')
  mark.setAttribute('viewBox', '0 0 24 24')
  mark.setAttribute('aria-hidden', 'true')
  mark.setAttribute('focusable', 'false')
  for (const [place, shape] of viewerPlatformMarks[platform].entries()) {
    const path = document.createElementNS(SVG, 'path')
    path.setAttribute('d', shape ?? '')
    if (place > 0) path.setAttribute('class', 'platform-cutout')
    mark.append(path)
  }
  return mark
}

import { inkOn, point, shortened, svgElement } from './wheel-face.ts'

/** From so many slices on, names on the wheel are too small to be read. */
const NEEDED_FROM = 40
/** How wide a slice is under the lens, in degrees, and how many can be seen at once. */
const WIDTH = 8.4
const SLICES = 9
const HALF = (WIDTH * (SLICES - 1.4)) / 2
const INNER = 34
const OUTER = 97
const LETTERS = 6.4
/** The pointer covers the rim. */
const NAMES_FROM = OUTER - 11
const ROOM = NAMES_FROM - INNER - 7

export interface LensSlice {
  name: string
  colour: string
}

/** Magnifies the slices around the pointer of a wheel that has many. */
export interface WheelLens {
  readonly root: SVGSVGElement
  readonly needed: boolean
  /** The wheel's slices from now on. Few of them need no lens. */
  take(slices: readonly LensSlice[]): void
  /** Shows what is under the pointer while the wheel is turned so far. */
  at(rotation: number): void
}

function sector(half: number): string {
  const [outer, inner] = [`A ${OUTER} ${OUTER} 0 0 1`, `A ${INNER} ${INNER} 0 0 0`]
  return `M ${point(-half, OUTER)} ${outer} ${point(half, OUTER)} L ${point(half, INNER)} ${inner} ${point(-half, INNER)} Z`
}

export function createWheelLens(): WheelLens {
  const wedges = Array.from({ length: SLICES + 1 }, () => {
    const shape = svgElement('path', { class: 'slice', d: sector(WIDTH / 2) })
    const name = svgElement('text', {
      class: 'sliceName',
      transform: 'rotate(-90)',
      x: NAMES_FROM,
      'font-size': LETTERS,
      'text-anchor': 'end',
    })
    return { root: svgElement('g', {}, shape, name), shape, name, shown: -1 }
  })
  const id = `lens${Math.round(Math.random() * 1e9)}`
  const clip = svgElement('clipPath', { id }, svgElement('path', { d: sector(HALF) }))
  const view = svgElement('g', { 'clip-path': `url(#${id})` }, ...wedges.map(({ root }) => root))
  const frame = svgElement('path', { class: 'lensFrame', d: sector(HALF) })
  const root = svgElement('svg', { class: 'wheelLens', viewBox: '-100 -100 200 200' }, clip, view, frame)
  root.style.display = 'none'
  const measure = document.createElement('canvas').getContext('2d')
  const written = new Map<string, string>()
  let slices: readonly LensSlice[] = []

  function fitted(name: string): string {
    const known = written.get(name)
    if (known !== undefined) return known
    const share = (ROOM / LETTERS) * (100 / Math.max(1, measure?.measureText(name).width ?? 0))
    const fitting = share < 1 ? shortened(name, share) : name
    written.set(name, fitting)
    return fitting
  }

  return {
    root,
    get needed() {
      return slices.length >= NEEDED_FROM
    },
    take(next) {
      slices = next
      written.clear()
      for (const wedge of wedges) wedge.shown = -1
      root.style.display = slices.length < NEEDED_FROM ? 'none' : ''
      if (measure) measure.font = `600 100px ${getComputedStyle(wedges[0]!.name).fontFamily}`
    },
    at(rotation) {
      const count = slices.length
      if (count < NEEDED_FROM) return
      const under = (-rotation / 360) * count
      const first = Math.round(under) - Math.floor(wedges.length / 2)
      for (let place = first; place < first + wedges.length; place += 1) {
        const wedge = wedges[((place % wedges.length) + wedges.length) % wedges.length]!
        const index = ((place % count) + count) % count
        if (wedge.shown !== index) {
          const { name, colour } = slices[index]!
          wedge.shown = index
          wedge.shape.setAttribute('fill', colour)
          wedge.name.setAttribute('fill', inkOn(colour))
          wedge.name.textContent = fitted(name)
        }
        wedge.root.setAttribute('transform', `rotate(${((place - under) * WIDTH).toFixed(2)})`)
      }
    },
  }
}

import './wheel-dial.css'
import { element } from '@qiv/events/element'
import { drawSlices, svgElement, type WheelSlice } from './wheel-face.ts'
import { createWheelLens, type WheelLens } from './wheel-lens.ts'

/** A wheel with its pointer. What turns is one layer of its own, which the browser turns without drawing it again. */
export interface WheelDial {
  readonly root: HTMLElement
  readonly rotor: SVGSVGElement
  readonly lens: WheelLens
  draw(slices: readonly WheelSlice[]): void
  /** The picture in the middle, by its address; none without one. */
  showCentre(address: string): void
  /** Bends the pointer, as a peg does that passes under it. */
  bendPointer(degrees: number): void
}

const POINTER = 'M12 39 C7 27 1.5 19 1.5 11.5 A10.5 10.5 0 0 1 22.5 11.5 C22.5 19 17 27 12 39 Z'

export function createWheelDial(): WheelDial {
  const lens = createWheelLens()
  const rotor = svgElement('svg', { class: 'wheel', viewBox: '-100 -100 200 200', 'aria-hidden': 'true' })
  const picture = element('img', { class: 'wheelCenterImage', alt: '', hidden: true })
  const pointer = svgElement(
    'svg',
    { class: 'wheelPointer', viewBox: '0 0 24 40' },
    svgElement('path', { d: POINTER }),
    svgElement('circle', { cx: 12, cy: 11.5, r: 4.2 }),
  )
  const root = element('div', { class: 'wheelDial' })
  root.append(
    rotor,
    element('div', { class: 'wheelShine' }),
    lens.root,
    element('div', { class: 'wheelHub' }, picture),
    pointer,
  )
  let shown = ''

  return {
    root,
    rotor,
    lens,
    draw(slices) {
      root.classList.toggle('onlyName', slices.length === 1)
      drawSlices(rotor, slices)
    },
    showCentre(address) {
      if (address === shown) return
      shown = address
      picture.hidden = address === ''
      root.classList.toggle('pictured', address !== '')
      if (address) picture.src = address
      else picture.removeAttribute('src')
    },
    bendPointer(degrees) {
      pointer.style.transform = degrees ? `rotate(${degrees.toFixed(1)}deg)` : ''
    },
  }
}

import type { CanvasSize } from '../../shared/canvas.ts'

/** Alpha, red, green and blue, as one number that lies in memory the other way round. */
const LIGHT = 0xffffffff
const DARK = 0xff000000
const FLASH = 0xffffd060
const BACKGROUNDS = [0xff101830, 0xff30101c, 0xff10301c, 0xff2c2410] as const

/** The counter stands at the top as light and dark squares, from its lowest bit on. Any encoder leaves them readable. */
const BITS = 20
/** Every figure in five rows of three points. */
const FIGURES = ['75557', '26227', '71747', '71717', '55711', '74717', '74757', '71111', '75757', '75717'] as const

interface TestPicture {
  counter: number
  lit: boolean
  /** Each has a colour of its own, so that a change of scene is seen. */
  scene: string
}

interface Box {
  x: number
  y: number
  width: number
  height: number
}

function paintBox(pixels: Uint32Array, canvas: CanvasSize, { x, y, width, height }: Box, colour: number): void {
  for (let row = y; row < y + height; row += 1) {
    const from = row * canvas.width + x
    pixels.fill(colour, from, from + width)
  }
}

function bitBox({ width }: CanvasSize, bit: number): Box {
  const side = Math.floor(width / BITS)
  return { x: bit * side, y: 0, width: side, height: side }
}

function paintFigures(pixels: Uint32Array, canvas: CanvasSize, figures: string, colour: number): void {
  const point = Math.max(1, Math.floor(canvas.width / (figures.length * 5)))
  const top = Math.floor(canvas.height / 2)
  for (const [place, figure] of [...figures].entries()) {
    for (const [row, points] of [...FIGURES[Number(figure)]!].entries()) {
      for (const column of [0, 1, 2]) {
        if (!(Number(points) & (4 >> column))) continue
        const x = (place * 4 + column + 1) * point
        paintBox(pixels, canvas, { x, y: top + row * point, width: point, height: point }, colour)
      }
    }
  }
}

export function paintTestPicture(canvas: CanvasSize, { counter, lit, scene }: TestPicture): Uint8Array {
  const pixels = new Uint32Array(canvas.width * canvas.height)
  const colour = [...scene].reduce((sum, letter) => sum + letter.charCodeAt(0), 0)
  pixels.fill(lit ? FLASH : BACKGROUNDS[colour % BACKGROUNDS.length]!)
  for (let bit = 0; bit < BITS; bit += 1) {
    paintBox(pixels, canvas, bitBox(canvas, bit), (counter >> bit) & 1 ? LIGHT : DARK)
  }
  paintFigures(pixels, canvas, String(counter).padStart(6, '0'), lit ? DARK : LIGHT)
  return new Uint8Array(pixels.buffer)
}

/** Finds the counter again in a decoded picture, given how bright each of its pixels is, from 0 to 255. */
export function testPictureCounter(canvas: CanvasSize, brightness: Uint8Array): number {
  let counter = 0
  for (let bit = 0; bit < BITS; bit += 1) {
    const { x, y, width, height } = bitBox(canvas, bit)
    const middle = (y + (height >> 1)) * canvas.width + x + (width >> 1)
    if (brightness[middle]! > 127) counter |= 1 << bit
  }
  return counter
}

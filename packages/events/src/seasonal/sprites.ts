/*
 * Paints the small pictures of the scenes with canvas calls. The `draw` functions that take a
 * colour or a radius paint nothing yet: they return a painter that works in units, which
 * `drawCanvas` or `createSprite` runs on a new canvas scaled to the wanted pixels. As the context
 * is new each time, a painter may leave its styles or transform changed. Painters count on a
 * canvas of a certain size, such as twice the radius for a glow, so size and painter must be
 * chosen together.
 */
import { mixColours, shade, withAlpha } from '../colour-mix.ts'

/** The small pictures that scenes are made of. Each is drawn once, at the size in which it is shown. */

export type Sprite = ImageBitmap | HTMLCanvasElement
type Context = CanvasRenderingContext2D
type Stops = readonly (readonly [offset: number, colour: string])[]

/** Draws in units, on a canvas of so many pixels for each. */
export function drawCanvas(width: number, height: number, pixels: number, draw: (context: Context) => void) {
  const canvas = document.createElement('canvas')
  // No side goes below one pixel, because `drawImage` throws for a canvas without any.
  canvas.width = Math.max(1, Math.round(width * pixels))
  canvas.height = Math.max(1, Math.round(height * pixels))
  const context = canvas.getContext('2d')!
  // Scaled by the rounded size and not by `pixels`, so that the units fill the canvas exactly: 20
  // units at 0.52 make 10 pixels and a scale of 0.5.
  context.scale(canvas.width / width, canvas.height / height)
  draw(context)
  return canvas
}

export function createSprite(width: number, height: number, pixels: number, draw: (context: Context) => void): Sprite {
  const canvas = drawCanvas(width, height, pixels, draw)
  try {
    // A picture is copied faster than a canvas.
    const baked = new OffscreenCanvas(canvas.width, canvas.height)
    baked.getContext('2d')!.drawImage(canvas, 0, 0)
    return baked.transferToImageBitmap()
  } catch {
    // Where `OffscreenCanvas` or its context is missing, the block above throws and the plain
    // canvas serves instead; `drawImage` takes both.
    return canvas
  }
}

function withStops(gradient: CanvasGradient, stops: Stops): CanvasGradient {
  for (const [offset, colour] of stops) gradient.addColorStop(offset, colour)
  return gradient
}

/** A light that fades towards `radius`. */
export function fillRound(context: Context, x: number, y: number, radius: number, stops: Stops): void {
  context.fillStyle = withStops(context.createRadialGradient(x, y, 0, x, y, radius), stops)
  // The square reaches past the circle, and out there the last stop's colour goes on. That stop
  // must be fully transparent, or the corners would show.
  context.fillRect(x - radius, y - radius, radius * 2, radius * 2)
}

/** `edge` says how far from the middle a flake begins to fade; its blue rim keeps it visible over a bright game. */
export function drawFlake(size: number, edge: number): (context: Context) => void {
  // `size` is the full width. An edge of 0.5 puts the stops at 0.5, 0.75 and 1, while 0.1 puts
  // them at 0.1, 0.55 and 1, which is much softer.
  return (context) =>
    fillRound(context, size / 2, size / 2, size / 2, [
      [0, '#ffffff'],
      [edge, 'rgb(255 255 255 / 0.95)'],
      [edge + (1 - edge) * 0.5, 'rgb(214 230 248 / 0.5)'],
      [1, 'rgb(150 180 215 / 0)'],
    ])
}

/** The soft light around a bulb. */
export function drawGlow(colour: string, radius: number): (context: Context) => void {
  return (context) =>
    fillRound(context, radius, radius, radius, [
      [0, withAlpha(shade(colour, 0.45), 0.9)],
      [0.12, withAlpha(colour, 0.62)],
      [0.34, withAlpha(colour, 0.24)],
      [0.66, withAlpha(colour, 0.07)],
      [1, withAlpha(colour, 0)],
    ])
}

/** What flies from fireworks: bright enough in its middle to be seen over a game. */
export function drawSpark(colour: string, radius: number): (context: Context) => void {
  return (context) =>
    fillRound(context, radius, radius, radius, [
      [0, '#ffffff'],
      [0.16, shade(colour, 0.6)],
      [0.34, withAlpha(colour, 0.8)],
      [0.6, withAlpha(colour, 0.22)],
      [1, withAlpha(colour, 0)],
    ])
}

/**
 * `drawBulb` uses fixed places inside this box, so other numbers here would crop or pad the bulb
 * and not resize it.
 */
export const BULB = { width: 20, height: 34 }

/** A glass bulb that hangs from its socket. */
export function drawBulb(colour: string): (context: Context) => void {
  return (context) => {
    context.fillStyle = withStops(context.createRadialGradient(10, 21, 0.5, 10, 21, 12), [
      [0, shade(colour, 0.55)],
      [0.16, shade(colour, 0.3)],
      [0.5, colour],
      [1, shade(colour, -0.4)],
    ])
    // The outline runs from the left of the neck down to the tip at (10, 32) and up again,
    // mirrored about x = 10.
    context.beginPath()
    context.moveTo(7.2, 10)
    context.bezierCurveTo(3.2, 14, 2.6, 22, 5.2, 26.5)
    context.bezierCurveTo(7, 30, 8.6, 31.2, 10, 32)
    context.bezierCurveTo(11.4, 31.2, 13, 30, 14.8, 26.5)
    context.bezierCurveTo(17.4, 22, 16.8, 14, 12.8, 10)
    context.fill()
    context.fillStyle = withStops(context.createLinearGradient(6.5, 0, 13.5, 0), [
      [0, '#0c110d'],
      [0.45, '#3d473e'],
      [1, '#0e130f'],
    ])
    // Painted after the glass and down to 10.5, so it overlaps the neck, which starts at 10, and
    // leaves no gap.
    context.fillRect(6.5, 1, 7, 9.5)
    context.strokeStyle = 'rgb(255 255 255 / 0.6)'
    context.lineWidth = 1.4
    context.lineCap = 'round'
    context.beginPath()
    context.moveTo(6.6, 14.5)
    context.quadraticCurveTo(5, 19, 6.4, 23.5)
    context.stroke()
  }
}

export const GLINT = 48

/** A star with four rays. */
export function drawGlint(colour: string): (context: Context) => void {
  return (context) => {
    const half = GLINT / 2
    fillRound(context, half, half, half, [
      [0, withAlpha(colour, 0.93)],
      [0.25, withAlpha(colour, 0.33)],
      [1, withAlpha(colour, 0)],
    ])
    // One pass paints the level ray and the other the upright one, each with a gradient along its
    // own length that fades at both ends.
    for (const across of [true, false]) {
      context.fillStyle = withStops(context.createLinearGradient(0, 0, across ? GLINT : 0, across ? 0 : GLINT), [
        [0, 'rgb(255 255 255 / 0)'],
        [0.5, 'rgb(255 255 255 / 0.95)'],
        [1, 'rgb(255 255 255 / 0)'],
      ])
      if (across) context.fillRect(0, half - 1.1, GLINT, 2.2)
      else context.fillRect(half - 1.1, 0, 2.2, GLINT)
    }
  }
}

/** From the highlight to the rim. */
export type Glass = readonly [string, string, string, string]

/** The glass of a design's colour. */
export function glassOf(colour: string): Glass {
  const calm = mixColours(colour, '#5b6672', 0.25)
  // The order counts: `drawOrnament` spreads these four from the highlight outwards.
  return [shade(calm, 0.72), shade(calm, -0.05), shade(calm, -0.5), shade(calm, -0.82)]
}

export function ornamentSize(radius: number, thread: number): { width: number; height: number } {
  // `drawOrnament` relies on these margins: 4 units at each side, 10 above the ball and 6 below. A
  // radius of 46 on a thread of 150 gives 100 by 258, with the ball's middle at (50, 206).
  return { width: radius * 2 + 8, height: thread + radius * 2 + 16 }
}

/** A glass ball on a thread that comes from above. */
export function drawOrnament(radius: number, thread: number, glass: Glass): (context: Context) => void {
  return (context) => {
    const x = radius + 4
    const y = thread + 10 + radius
    const cap = { width: radius * 0.4, height: radius * 0.27 }
    // The cap straddles the ball's upper edge: its lower side ends about 0.85 of the radius above
    // the middle, inside the ball.
    const top = y - radius * 0.97 - cap.height * 0.55

    context.strokeStyle = 'rgb(214 200 160 / 0.6)'
    context.lineWidth = 1.2
    context.beginPath()
    context.moveTo(x, 0)
    // Stops short of the cap; the small ring painted next spans the gap and touches both.
    context.lineTo(x, top - radius * 0.2)
    context.stroke()
    context.strokeStyle = 'rgb(201 189 153 / 0.9)'
    context.beginPath()
    context.ellipse(x, top - radius * 0.1, radius * 0.07, radius * 0.11, 0, 0, Math.PI * 2)
    context.stroke()

    const ball = (fill: CanvasGradient) => {
      context.fillStyle = fill
      context.beginPath()
      context.arc(x, y, radius, 0, Math.PI * 2)
      context.fill()
    }
    // The small inner circle lies up and to the left but wholly inside the outer one. If it stuck
    // out, the gradient would leave part of the ball unpainted.
    const light = context.createRadialGradient(x - radius * 0.3, y - radius * 0.36, radius * 0.04, x, y, radius)
    ball(
      withStops(
        light,
        [0, 0.26, 0.7, 1].map((offset, place) => [offset, glass[place]!] as const),
      ),
    )
    // A second coat that lightens only the rim: it is clear up to 0.68 of the radius.
    ball(
      withStops(context.createRadialGradient(x, y, radius * 0.68, x, y, radius), [
        [0, 'rgb(255 255 255 / 0)'],
        [0.7, 'rgb(255 255 255 / 0.06)'],
        [1, 'rgb(255 255 255 / 0.28)'],
      ]),
    )

    context.save()
    context.translate(x - radius * 0.36, y - radius * 0.4)
    context.rotate(-0.6)
    // Squashes the round light into an oval, 0.3 by 0.18 of the radius.
    context.scale(1, 0.6)
    fillRound(context, 0, 0, radius * 0.3, [
      [0, 'rgb(255 255 255 / 0.75)'],
      [0.4, 'rgb(255 255 255 / 0.25)'],
      [1, 'rgb(255 255 255 / 0)'],
    ])
    // What follows counts from the canvas corner again, so the shift, tilt and squash have to be
    // undone.
    context.restore()
    context.fillStyle = 'rgb(255 255 255 / 0.9)'
    context.beginPath()
    context.ellipse(x - radius * 0.43, y - radius * 0.45, radius * 0.09, radius * 0.05, -0.6, 0, Math.PI * 2)
    context.fill()
    context.strokeStyle = 'rgb(255 255 255 / 0.16)'
    context.lineWidth = radius * 0.07
    context.lineCap = 'round'
    context.beginPath()
    // Angles grow clockwise because y points down, so this faint reflection lies at the lower
    // right, across from the highlight.
    context.arc(x, y, radius * 0.84, 0.1, 1.05)
    context.stroke()

    context.fillStyle = 'rgb(0 0 0 / 0.3)'
    context.beginPath()
    // Painted before the cap, which hides its upper half; as it is wider than the cap, the rest
    // stays visible as a shadow on the ball.
    context.ellipse(x, top + cap.height, cap.width * 0.6, radius * 0.07, 0, 0, Math.PI * 2)
    context.fill()
    const left = x - cap.width / 2
    context.fillStyle = withStops(context.createLinearGradient(left, 0, left + cap.width, 0), [
      [0, '#5b5446'],
      [0.28, '#eee3c4'],
      [0.52, '#9c916f'],
      [0.76, '#f3ebd3'],
      [1, '#4a4437'],
    ])
    context.fillRect(left, top, cap.width, cap.height)
    context.fillStyle = 'rgb(0 0 0 / 0.2)'
    for (const groove of [-0.25, 0, 0.25]) context.fillRect(x + groove * cap.width - 0.4, top, 0.8, cap.height)
  }
}

/** A toothed wheel of polished brass around the middle of its picture. */
export function drawGear(radius: number, teeth: number, size: number): (context: Context) => void {
  return (context) => {
    // The teeth reach 1.13 times the radius and their outline adds one unit, so `size` must be at
    // least twice that sum.
    context.translate(size / 2, size / 2)
    context.beginPath()
    for (let step = 0; step < teeth * 2; step += 1) {
      const angle = (step * Math.PI) / teeth
      // Even steps are teeth and odd ones the gaps. Each has two corners 0.12 radians apart; 12
      // teeth make 24 steps of 0.26 radians, which leaves room for the slopes between them.
      const far = step % 2 ? radius : radius * 1.13
      context.lineTo(Math.cos(angle - 0.06) * far, Math.sin(angle - 0.06) * far)
      context.lineTo(Math.cos(angle + 0.06) * far, Math.sin(angle + 0.06) * far)
    }
    context.closePath()
    context.moveTo(radius * 0.55, 0)
    // Runs against the direction of the teeth, so the fill rule leaves a hole here. The `moveTo`
    // before it keeps a line from joining the hole to the outline.
    context.arc(0, 0, radius * 0.55, 0, Math.PI * 2, true)
    context.fillStyle = withStops(context.createLinearGradient(-radius, -radius, radius, radius), [
      [0, 'rgb(255 240 196 / 0.55)'],
      [0.5, 'rgb(201 145 58 / 0.45)'],
      [1, 'rgb(110 75 30 / 0.5)'],
    ])
    context.fill()
    context.strokeStyle = 'rgb(255 230 170 / 0.6)'
    context.lineWidth = 2
    context.stroke()
    context.strokeStyle = 'rgb(233 196 106 / 0.55)'
    context.lineWidth = 3
    for (let spoke = 0; spoke < 5; spoke += 1) {
      const angle = (spoke / 5) * Math.PI * 2
      context.beginPath()
      context.moveTo(Math.cos(angle) * radius * 0.15, Math.sin(angle) * radius * 0.15)
      context.lineTo(Math.cos(angle) * radius * 0.55, Math.sin(angle) * radius * 0.55)
      context.stroke()
    }
    // The hub comes last, to cover the inner ends of the spokes.
    context.fillStyle = 'rgb(233 196 106 / 0.8)'
    context.beginPath()
    context.arc(0, 0, radius * 0.15, 0, Math.PI * 2)
    context.fill()
  }
}

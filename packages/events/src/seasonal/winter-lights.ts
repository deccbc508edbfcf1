/*
 * Composes the winter scene from snow, glitter and, where the controls ask for them, lights,
 * ornaments, frost and a snow bank. Snow and glitter move with every frame, while lights and
 * ornaments are redrawn less often when nothing plays. What happens on the stream enters through
 * react, which fills one shared moment; frame then works out its age and hands that on.
 */
import type { MomentProfile } from '../stream-moment.ts'
import { createGlitter } from './glitter.ts'
import { createOrnaments } from './ornaments.ts'
import { ACROSS, type Scene, type SceneStage } from './scene.ts'
import { createFlakes, createSnowfall } from './snowfall.ts'
import { fillRound } from './sprites.ts'
import { createStringLights, type PlayedMoment } from './string-lights.ts'

/** In seconds. */
const SPANS: Readonly<Record<MomentProfile, number>> = { follow: 2.6, sub: 3, gift: 3.4, goal: 3.6, raid: 4.2 }
/** Lights come to rest for as long after a moment. */
const REST = 1.2

const { sin, PI } = Math

function drawFrost(context: CanvasRenderingContext2D, height: number): void {
  for (const x of [0, ACROSS]) {
    for (const y of [0, height]) {
      fillRound(context, x, y, 520, [
        [0, 'rgb(210 240 255 / 0.2)'],
        [0.55, 'rgb(170 215 255 / 0.06)'],
        [1, 'rgb(170 215 255 / 0)'],
      ])
    }
  }
}

function drawDrift(context: CanvasRenderingContext2D, height: number): void {
  // The three waves add up to 18 at most, so the crest stays between 34 pixels above the lower
  // edge and 2 below it. The gradient starts at 40, just above the highest crest.
  const top = (x: number) => height - 16 - 9 * sin(0.0093 * x + 0.4) - 6 * sin(0.027 * x + 1) - 3 * sin(0.061 * x + 2)
  context.beginPath()
  context.moveTo(0, height)
  context.lineTo(0, top(0))
  for (let x = 16; x <= ACROSS + 16; x += 16) {
    // Each sample of the crest is a control point and each curve ends midway to the next one, so
    // the pieces join without a kink. A curve ends 8 short of x, which is why the loop runs a step
    // past ACROSS.
    context.quadraticCurveTo(x - 16, top(x - 16), x - 8, (top(x - 16) + top(x)) / 2)
  }
  context.lineTo(ACROSS, height)
  const bank = context.createLinearGradient(0, height - 40, 0, height)
  bank.addColorStop(0, 'rgb(252 254 255 / 0.96)')
  bank.addColorStop(0.45, 'rgb(234 242 250 / 0.95)')
  bank.addColorStop(1, 'rgb(190 208 228 / 0.95)')
  context.fillStyle = bank
  context.fill()
}

/** Snow that falls behind lights and glass balls, and answers what happens on the stream. */
export function createWinterLights(stage: SceneStage): Scene {
  const { controls } = stage.options
  // Lights and ornaments are handed this object once, so react has to write into it instead of
  // replacing it. The start at minus infinity makes the age infinite, and nothing plays before the
  // first moment.
  const moment: PlayedMoment = { profile: 'follow', start: Number.NEGATIVE_INFINITY, size: 1, span: 0 }
  // From the back to the front.
  const snow = createSnowfall(stage)
  const lights = controls.lights === true ? createStringLights(stage, moment) : undefined
  const glitter = createGlitter(stage)
  const ornaments = controls.ornaments === true ? createOrnaments(stage, moment) : undefined
  let drawnAt = Number.NEGATIVE_INFINITY

  return {
    layout() {
      const flakes = createFlakes(stage.pixels)
      // Makes the next frame draw the lights, however short a time ago they were last drawn.
      drawnAt = Number.NEGATIVE_INFINITY
      snow.layout(flakes)
      glitter.layout(flakes)
      lights?.layout()
      ornaments?.layout()
    },
    drawStill(context) {
      if (controls.frost === true) drawFrost(context, stage.height)
      lights?.drawWires(context)
      if (controls.drift === true) drawDrift(context, stage.height)
    },
    react(time, profile, size) {
      Object.assign(moment, { profile, start: time, size, span: SPANS[profile] })
      glitter.burst(profile, size)
    },
    frame(time, step) {
      const age = time - moment.start
      // Only a raid brings wind: it swells from 0 to 1 and dies down again within the span, so
      // with 4.2 seconds it is strongest after 2.1.
      const gust = moment.profile === 'raid' && age < moment.span ? sin((age / moment.span) * PI) : 0
      snow.draw(step, gust)
      glitter.draw(step)
      const playing = age < moment.span + REST
      // Snow and glitter are already drawn by now; only lights and ornaments wait for their
      // interval. They get every frame while a moment plays and comes to rest, for a follow 2.6 +
      // 1.2 = 3.8 seconds, and a step of 0 draws them at once.
      if (step > 0 && !playing && time - drawnAt < stage.level.lights) return
      drawnAt = time
      lights?.draw(time, age)
      ornaments?.swing(time, age)
    },
  }
}

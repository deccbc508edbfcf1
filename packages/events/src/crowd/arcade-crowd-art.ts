/*
 * Turns a member's look into SVG text. `frames` takes the stances of the walk or of a pose and has
 * `frame` draw each one; `strip` sets the results side by side as one picture. A design supplies
 * the parts that differ between characters, and `frame` adds what they share: limbs, growth,
 * accessory, lean and outline. Nothing is kept between calls, so the same look gives the same text
 * and callers can cache by look.
 */
import { shade } from '../colour-mix.ts'
import { accessoryOn, isHat } from './accessories.ts'
import { animals } from './animals.ts'
import { type Design, type Drawing, finished } from './design.ts'
import { jobs } from './jobs.ts'
import { blob, figure, flat, lit, mirrored, moved, oval, type Piece } from './pieces.ts'
import { type Pose, poses, type Stance, walk } from './rig.ts'
import { robots } from './robots.ts'
import type { TavrinColor, TavrinLook } from './tavrin-looks.ts'

export interface CrowdArtLook extends Omit<TavrinLook, 'roaming'> {
  /**
   * A whole number from 0 to 4, since it picks an entry of `grounds`. The scene cuts and limits it
   * before it gets here.
   */
  growthStage: number
  pose: Pose | 'walk'
  /** Further back, and a little darker. */
  behind?: boolean
}

const colours: Readonly<Record<TavrinColor, string>> = {
  red: '#e5484d',
  orange: '#f2872f',
  yellow: '#f7cb3f',
  lime: '#9ad44c',
  green: '#3fae62',
  teal: '#2db8b0',
  blue: '#3f7fe8',
  purple: '#8b5ce0',
  pink: '#f284bb',
  brown: '#9c6b47',
  white: '#eef0f6',
  black: '#474c61',
}
const GOLD = '#ffd257'
/**
 * If two lists had the same name, the later one would win: jobs over animals over robots.
 */
const designs: Readonly<Record<string, Design>> = { ...robots, ...animals, ...jobs }

/** How far down a figure stands that has grown only so far, so that its lowest part is on the ground. */
const grounds = [41, 12, 12, 0, 0]
/**
 * The first stage with legs. Stage 0 is a head, 1 adds the body, 2 the arms, and above 3 come the
 * star and the gold.
 */
const FULL = 3
/** A figure is 100 units wide; what it holds out needs room beside it. */
const [WIDTH, HEIGHT, FRAMES] = [140, 128, 4]
/**
 * From -20 to 120, so the figure's 100 units have 20 to spare on either side.
 */
const VIEW = `-20 -8 ${WIDTH} ${HEIGHT}`
const STAR = 'M50 74L53 80L59.5 80.8L54.8 85.2L56 92L50 88.6L44 92L45.2 85.2L40.5 80.8L47 80Z'

/** The right one. An arm that is raised reaches out, or the head would hide it; what it holds stays upright. */
function arm(colour: string, hand: string, raised: number, tool: readonly Piece[] = []): Piece[] {
  // The whole arm turns about the shoulder at (67, 79), and the tool is turned back by nine tenths
  // first: raised by 100, it ends up only 10 degrees off upright. The 8 extra units lengthen the
  // arm and shift hand and tool alike.
  const reach = raised > 60 ? 8 : 0
  return moved(`rotate(${-raised} 67 79)`, [
    ...moved(`translate(0 ${reach}) rotate(${raised * 0.9} 69 95)`, tool),
    { d: blob(69, 88 + reach / 2, 12, 24 + reach, 6), fill: colour },
    flat(oval(69, 95 + reach, 9, 8), hand),
  ])
}

function legs({ steps, lifts, sits }: Stance, colour: string): Piece[] {
  return [0, 1].flatMap((side): Piece[] => {
    const x = side === 0 ? 41 : 59
    const out = side === 0 ? -1 : 1
    if (sits)
      return [...lit(x + out * 3, 106, 18, 14, 7, colour), flat(oval(x + out * 3, 106, 8, 6), shade(colour, 0.35))]
    // The top of the leg stays at the hip and only its lower end moves. For the left leg, a step
    // of 5 and a lift of 3 put that end between 40 and 52, at height 105.
    const [step, lift] = [steps[side]!, lifts[side]!]
    return [
      { d: `M${x - 6} 94H${x + 6}L${x + step + 6} ${108 - lift}H${x + step - 6}Z`, fill: colour },
      { d: blob(x + step + 1.5, 109 - lift, 17, 9, 4.5), fill: colour },
    ]
  })
}

function frame(look: CrowdArtLook, stance: Stance): string {
  const design = designs[look.character] ?? robots.orbit!
  const { growthStage, accessory, finish } = look
  const colour = shade(look.color ? colours[look.color] : design.colour, look.behind ? -0.09 : 0)
  const drawing: Drawing = { ...stance, colour, face: 50 + stance.ahead, bareheaded: isHat(accessory), finish }
  const { body, head, tilt, lean, arms, sits } = stance
  const limb = design.limbs ?? shade(colour, -0.14)
  const hand = design.hands ?? shade(limb, 0.3)
  const hasBody = growthStage >= 1
  const hasArms = growthStage >= 2 && !design.coiled
  const isFull = growthStage >= FULL
  // Only a full-grown figure bobs with `body` or sinks by 7 to sit. A younger one has no legs to
  // take up the movement and rests on the ground.
  const down = (sits && isFull ? 7 : grounds[growthStage]!) + (isFull ? body : 0)
  const feet = isFull ? (design.coiled?.(drawing) ?? legs(stance, limb)) : []

  const upper = [
    ...(hasBody ? [...finished(drawing, 50, 86, 38, 28, 13), ...(design.front?.(drawing) ?? [])] : []),
    ...(growthStage > FULL ? [{ d: STAR, fill: GOLD }] : []),
    ...moved(`translate(0 ${head}) rotate(${tilt} 50 70)`, [
      ...design.head(drawing),
      ...accessoryOn(accessory, drawing.face, design.robot === true),
    ]),
    ...(hasArms ? [...mirrored(arm(limb, hand, arms[0])), ...arm(limb, hand, arms[1], design.tool?.(drawing))] : []),
  ]
  const lowered = (part: readonly Piece[]) => moved(`translate(0 ${down})`, part)
  // Order is depth: the back part first, then legs behind the body, or in front of it when
  // sitting. The feet are left out of `lowered`, so they stay on the ground while the body bobs
  // above them.
  const pieces = [
    ...(hasBody ? lowered(design.back?.(drawing) ?? []) : []),
    ...(sits ? [] : feet),
    ...lowered(upper),
    ...(sits ? feet : []),
  ]
  // Leans about a point at the soles, so the feet do not slide.
  const leaning = lean === 0 ? pieces : moved(`rotate(${lean} 50 113)`, pieces)
  const drawn = figure(leaning, shade(colour, -0.72), growthStage > FULL ? GOLD : '')
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${VIEW}" stroke-linejoin="round" stroke-linecap="round">${drawn}</svg>`
}

/** Draws the crowd's characters. Only names from the lists of `tavrin-looks.ts` decide what it writes. */
export function createArcadeCrowdArt() {
  /** One picture for each frame of the walk or the pose. */
  function frames(look: CrowdArtLook): string[] {
    const stances = look.pose === 'walk' ? walk : poses[look.pose]
    return stances.map((stance) => frame(look, stance))
  }
  return {
    frames,
    /** All of them side by side. */
    strip(look: CrowdArtLook): string {
      // `replace` with a string changes only the first match, the outer tag. The third picture
      // starts at 280, and the strip is 560 wide, room for exactly four.
      const drawn = frames(look).map((svg, index) => svg.replace('<svg', `<svg x="${index * WIDTH}" width="${WIDTH}"`))
      return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH * FRAMES} ${HEIGHT}">${drawn.join('')}</svg>`
    },
  }
}
export type ArcadeCrowdArt = ReturnType<typeof createArcadeCrowdArt>

/*
 * Four drawings for a break, each a function from a time in seconds to a whole SVG picture. They
 * keep no state, so the same time gives the same text, and pictures can be reused. The loop closes
 * because each movement goes through a whole number of rounds within BREAK_REPEATS; a new movement
 * has to do the same, or the film jumps at that point.
 */
import { at, beat, coral, type Draw, deep, gold, heart, heartLine, mist, night, svg, teal } from './drawing.ts'

/** A break's picture repeats itself after this time, without a seam. */
export const BREAK_REPEATS = 6

const wide = (content: string) => svg(1920, 1080, content)
/**
 * Runs from 0 to 1 over one loop. Times 2 it means two rounds, each three seconds long; a factor
 * such as 1.5 would break the seam.
 */
const turnOf = (seconds: number) => seconds / BREAK_REPEATS

/**
 * The page that takes the picture must have this font loaded in weight 700, as openStudio does.
 */
function words(text: string, y: number, colour: string): string {
  return `<text x="960" y="${y}" text-anchor="middle" font-family="Atkinson Hyperlegible" font-weight="700" font-size="150" fill="${colour}">${text}</text>`
}

/** A clean ward by day, and a heart line that runs through it. */
const ward: Draw = (seconds) => {
  const line = heartLine(-100, 2020, 800, [330, 960, 1590], 150)
  const start = (turnOf(seconds) * 2) % 1
  const run = `pathLength="1" fill="none" stroke-linecap="round" stroke-linejoin="round"`
  const pulse = 1 + 0.07 * beat(seconds, 1.5)
  // The path counts as 1 long and the dash as .22. At start 0 the offset is 0.22 and the dash lies
  // just before the line; near 1 it is -1 and the dash has just passed the end. So the jump back
  // isn't seen, and the gap of 2 keeps a second dash out of sight.
  const light = (offset: number) =>
    `<path d="${line}" ${run} stroke="${coral}" stroke-width="15" stroke-dasharray=".22 2" stroke-dashoffset="${(offset - start * 1.22 + 0.22).toFixed(4)}"/>`
  return wide(`<rect width="1920" height="1080" fill="#fff"/><rect y="800" width="1920" height="280" fill="${mist}"/>
    <path d="${line}" ${run} stroke="#a9d7e2" stroke-width="12"/>${light(0)}
    ${at(960, 260, `<path d="${heart}" fill="${coral}"/>`, 2.1 * pulse)}
    ${words('Back in a moment', 520, deep)}`)
}

function balloon(colour: string): string {
  return `<path d="M0 62q-14 90 6 190" fill="none" stroke="${deep}" stroke-opacity=".45" stroke-width="5"/><path d="${heart}" transform="scale(1.6)" fill="${colour}"/><path d="M-44-42q8-22 30-20" fill="none" stroke="#fff" stroke-opacity=".8" stroke-width="10" stroke-linecap="round"/>`
}

/** Balloons rise through a morning sky. Each one that leaves at the top comes in again below. */
const balloons: Draw = (seconds) => {
  const colours = [coral, teal, gold, '#7cc4d6']
  const rising = Array.from({ length: 14 }, (_, index) => {
    // 5 and 14 share no divisor, so the 14 balloons get 14 different starting points, evenly
    // spread but not in the order of their index.
    const share = (turnOf(seconds) + ((index * 5) % 14) / 14) % 1
    const x = 70 + ((index * 397) % 1800)
    const sway = Math.sin((turnOf(seconds) * 2 + index / 5) * Math.PI * 2)
    // The height goes from 1240, below the picture, to -420 above it. The string hangs down 252,
    // or about 353 at the largest scale of 1.4, so even that balloon is out of sight before it
    // starts again below.
    return at(x + 22 * sway, 1240 - 1660 * share, balloon(colours[index % 4]!), 0.8 + (index % 3) * 0.3, 5 * sway)
  })
  return wide(
    `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="#bfe6f0"/><stop offset="1" stop-color="#fdf6e6"/></linearGradient><rect width="1920" height="1080" fill="url(#sky)"/>${rising.join('')}<rect x="270" y="420" width="1380" height="240" rx="120" fill="#fff" opacity=".9"/>${words('Stretch your legs', 590, deep)}`,
  )
}

/** A stadium's score board: a light runs around it, and a heart beats in its lamps. */
const board: Draw = (seconds) => {
  const rows = ['..##...##..', '.####.####.', '###########', '.#########.', '..#######..', '....###....', '.....#.....']
  const pulse = beat(seconds, 1.5)
  const lamps = rows.flatMap((row, y) =>
    [...row].map((lamp, x) => {
      const lit = lamp === '#'
      const colour = lit ? coral : '#1c4655'
      return `<circle cx="${710 + x * 50}" cy="${170 + y * 50}" r="${lit ? (17 + 4 * pulse).toFixed(2) : 15}" fill="${colour}"/>`
    }),
  )
  const edge = Array.from({ length: 80 }, (_, index) => {
    const side = index < 27 ? 0 : index < 40 ? 1 : index < 67 ? 2 : 3
    // The sides have 27, 13, 27 and 13 lamps. Each begins in its own corner and stops one step
    // before the next, so no corner gets two lamps. These counts, the starts and the steps belong
    // together.
    const place = index - [0, 27, 40, 67][side]!
    const [x, y] = [
      [60 + place * 66.7, 60],
      [1860, 60 + place * 73.8],
      [1860 - place * 66.7, 1020],
      [60, 1020 - place * 73.8],
    ][side]!
    // How far the light has moved past this lamp: 0 is full brightness, 0.5 gives an opacity of
    // 0.344. Dividing 80 lamps by 40 makes two lights at opposite places, each going around once
    // per loop. Adding 1 brings negative remainders back into the range.
    const behind = (((turnOf(seconds) * 2 - index / 40) % 1) + 1) % 1
    return `<circle cx="${x}" cy="${y}" r="13" fill="${gold}" opacity="${(0.25 + 0.75 * (1 - behind) ** 3).toFixed(3)}"/>`
  })
  return wide(
    `<rect width="1920" height="1080" fill="${night}"/><rect x="100" y="100" width="1720" height="880" rx="20" fill="#0a2029"/>${lamps.join('')}${edge.join('')}${words('Next round soon', 760, '#fff')}${at(960, 870, `<rect x="-260" y="-8" width="520" height="16" rx="8" fill="${teal}"/>`)}`,
  )
}

/** A glass that fills, in the quiet of the night. */
const water: Draw = (seconds) => {
  const stars = Array.from({ length: 60 }, (_, index) => {
    // Stars with an even index twinkle once per loop, the others twice. The opacity stays between
    // 0.05 and 0.65.
    const light = 0.35 + 0.3 * Math.sin((turnOf(seconds) * (1 + (index % 2)) + index / 7) * Math.PI * 2)
    return `<circle cx="${(index * 331) % 1920}" cy="${(index * 197) % 1080}" r="${2 + (index % 3)}" fill="#fff" opacity="${light.toFixed(3)}"/>`
  })
  // Heights count downwards, so 270 at the start is the highest level and 330, after three
  // seconds, the lowest.
  const level = 300 - 30 * Math.cos(turnOf(seconds) * Math.PI * 2)
  const wave = (shift: number) =>
    Array.from({ length: 14 }, (_, index) => {
      // 14 points go from -140 to 140.8, a little wider than the glass, so the clip hides where
      // the wave ends.
      const x = -140 + index * 21.6
      return `L${x.toFixed(1)} ${(level + 9 * Math.sin(index / 2.1 + (turnOf(seconds) * 4 + shift) * Math.PI * 2)).toFixed(1)}`
    }).join('')
  const glass = `<clipPath id="glass"><path d="M-130 60H130L104 470Q102 490 80 490H-80Q-102 490 -104 470Z"/></clipPath>
    <g clip-path="url(#glass)"><rect x="-140" width="280" height="500" fill="#ffffff" opacity=".12"/><path d="M-140 500${wave(0.4)}L140 500Z" fill="#7cc4d6"/><path d="M-140 500${wave(0)}L140 500Z" fill="${teal}"/>
    ${[0, 1, 2, 3, 4].map((index) => `<circle cx="${-70 + index * 34}" cy="${(480 - 170 * ((turnOf(seconds) * 2 + index / 5) % 1)).toFixed(1)}" r="${7 + (index % 3) * 3}" fill="#fff" opacity=".55"/>`).join('')}</g>
    <path d="M-130 60L-104 470Q-102 490 -80 490H80Q102 490 104 470L130 60" fill="none" stroke="#fff" stroke-width="14" stroke-linecap="round" stroke-linejoin="round"/>`
  return wide(
    `<linearGradient id="dark" x2="0" y2="1"><stop stop-color="#08202b"/><stop offset="1" stop-color="${deep}"/></linearGradient><rect width="1920" height="1080" fill="url(#dark)"/>${stars.join('')}${at(960, 130, glass)}${words('Drink some water', 830, '#fff')}`,
  )
}

/**
 * The place decides the file: drawBreak takes number 1 from index 0, so a new order gives the
 * existing file names other pictures.
 */
export const breaks: readonly Draw[] = [ward, balloons, board, water]

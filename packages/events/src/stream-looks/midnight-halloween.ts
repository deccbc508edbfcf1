/*
 * Composes a night scene from flat silhouettes in one paper colour, in front of a moon, stars and
 * hills tinted from the creator's colours. The fixed paths at the top are shared: the same edge
 * makes the plain border and the lower part of the crown, and the bat flies on both the wall and
 * the emblem. The crown adds 84 parts of sky above the border, and its numbers only fit as long as
 * they follow those of the plain ring.
 */
import { emblem, fade, isLight, mix, picture, ring, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

const PAPER = '#120a1c'

/**
 * The second outline, from 26 to 454 and 26 to 134, is a hole under the even-odd rule, through
 * which the panel is seen. At 120 and 310 the upper edge has the same height, so the crown can
 * repeat the piece between them without a step.
 */
const EDGE =
  'M10 8Q60 13 120 8Q215 4 310 8Q390 12 470 6L467 27 471 75 467 120 471 152Q390 156 310 152Q215 148 120 152Q60 156 10 151L13 120 9 75 13 27ZM26 26V134H454V26Z'
const LINE =
  'M20 20Q70 24 120 20Q215 15 310 20Q390 24 460 19L459 27Q462 75 459 126L460 140Q390 144 310 140Q215 135 120 140Q70 144 20 139L21 126Q18 75 21 27Z'
/** A spider's, in the upper right corner. */
const WEB =
  'M459 20L397 23M459 20L410 44M459 20L434 62M459 20L456 82M443 21Q440 29 447 34 451 38 457 37M424 22Q422 36 437 46 446 52 457 53M406 23Q406 43 426 56 440 66 456 68'

/** What stands on the upper edge, at 15 below its top. */
const FENCE = [0, 1, 2, 3, 4, 5]
  .map((index) => {
    // Posts are 10 wide and 22 apart. The remainder makes their heights uneven without chance:
    // `top` runs 16, 23, 21, 19, 17, 24, and each tip lies 2 above it, so a smaller number is a
    // taller post.
    const x = 170 + index * 22
    const top = 16 + ((index * 7) % 9)
    return `M${x} 50l1-${44 - top} 4-8 5 8v${44 - top}z`
  })
  .join('')
const RAILS = 'M160 34q70 6 132-1v4q-62 7-132 1z'
const TREE = 'M20 50C28 20 24 2 8 -16l14 8-4-22 12 24 14-22-4 24 26-14-22 24 34-2-36 12C36 26 38 40 42 50Z'
const CAT = 'M366 46c-3-16 2-26 9-31l-3-13 10 7h9l10-7-2 15c8 7 10 18 9 29 10 0 14-8 11-20 7 10 5 26-9 25z'
const BAT =
  'M0 0Q6 -8 14 -6Q14 -1 19 1L21 -3 23 1 25 -3 27 1Q32 -1 32 -6Q40 -8 46 0Q39 -2 36 4Q31 2 27 7L23 12 19 7Q15 2 10 4Q7 -2 0 0Z'

/** Paper cut-outs in the night. One panel has the moon behind it, and what lives in its light. */
export const midnightHalloween: DrawLook = ({ one, two, ground, glow, scale }) => {
  const night = ground ?? mix(two, '#0d0716', 0.8)
  const moon = mix(one, '#fff0c4', 0.62)
  const hills = `<path d="M0 160V118Q60 92 130 112T270 96 400 120V160Z" fill="${mix(night, two, 0.22)}"/><path d="M0 160V140Q90 118 190 136T400 132V160Z" fill="${mix(night, '#000000', 0.4)}"/>`
  // Heights come from the index alone: 14, 51, 28, 65, 42, 19 and 56, all within the picture's 90.
  const stars = [20, 66, 118, 170, 238, 300, 352].map(
    (x, index) => `<circle cx="${x}" cy="${14 + ((index * 37) % 60)}" r="${1 + (index % 3) * 0.5}"/>`,
  )
  const edge = `<path fill-rule="evenodd" d="${EDGE}" fill="${PAPER}"/><path d="${WEB}" fill="none" stroke="${mix(night, '#ffffff', 0.4)}" stroke-width="1.3"/><path d="${LINE}" fill="none" stroke="${one}" stroke-width="2.5"/>`
  // The box begins at -49, so the sky uses the same coordinates as the fence, tree and cat, which
  // the crown moves down by 49.
  const sky = `<svg width="480" height="98" viewBox="0 -49 480 98"><circle cx="396" cy="38" r="84" fill="${fade(moon, 0.25)}"/><circle cx="396" cy="38" r="74" fill="${moon}"/><g fill="${mix(moon, one, 0.4)}" opacity=".55"><circle cx="372" cy="8" r="13"/><circle cx="424" cy="24" r="9"/><circle cx="398" cy="-16" r="6"/><circle cx="346" cy="32" r="7"/></g></svg>`
  const fullMoon = `<circle cx="60" cy="60" r="59" fill="${fade(moon, 0.25)}"/><circle cx="60" cy="60" r="53" fill="${moon}"/><g fill="${mix(moon, one, 0.4)}" opacity=".55"><circle cx="32" cy="36" r="9"/><circle cx="88" cy="30" r="7"/><circle cx="92" cy="76" r="11"/><circle cx="30" cy="84" r="6"/></g>`
  // Each piece closes the bracket of `translate(` and leaves its last one open, for the template
  // below to close.
  const bats = ['20 40) scale(.5', '70 24) rotate(-12) scale(.34', '84 52) rotate(10) scale(.24']
  const flight = bats.map((place) => `<path d="${BAT}" transform="translate(${place})" fill="${PAPER}"/>`).join('')
  const low = `${picture(400, 160, hills, true)} 0 0 / 100% 100%`
  // Only 0.15 of the scale counts here: 1 stays 1, and 2 gives 1.15. Ring, crown and shadow must
  // share this size to stay aligned.
  const size = 0.85 + scale * 0.15
  // The crown's top slice is 86 + 84 = 170 and its top reach 20 + 84 = 104, so the border lies
  // where the plain ring has it. The moon starts at 312, inside the right slice from 310, and
  // keeps its shape, while the fence between 120 and 310 is repeated a whole number of times.
  return {
    letters: "'Libre Caslon Text'",
    titles: "'Griffy'",
    ground: night,
    name: mix(one, '#ffffff', 0.25),
    text: isLight(night) ? '#1d1030' : '#f6ecff',
    wall: `${low}, ${picture(120, 120, fullMoon + flight)} 50% 45% / min(80%, 13em) no-repeat, ${night}`,
    panel: `${low}, ${picture(400, 90, `<g fill="#fff" opacity=".22">${stars.join('')}</g>`)} repeat-x, radial-gradient(60% 120% at 100% 0, ${fade(one, 0.18 + glow * 0.4)}, transparent), ${night}`,
    ...ring({
      width: 480,
      height: 160,
      slice: [86, 90, 40, 60],
      outside: 20,
      scale: size,
      drawing: edge,
    }),
    crown: ring({
      width: 480,
      height: 244,
      slice: [170, 170, 40, 120],
      outside: [104, 20, 20, 20],
      repeat: 'round stretch',
      scale: size,
      drawing: `${sky}<path d="${FENCE}${RAILS}${TREE}${CAT}" transform="translate(0 49)" fill="${PAPER}"/><g transform="translate(0 84)">${edge}</g>`,
    }).ring,
    // `fullMoon` fills the square of 120 by itself, so the icon and the bat are laid over it as
    // silhouettes.
    emblem: (icon) =>
      emblem(
        fullMoon,
        2.8,
        `<path d="${icon}" fill="${PAPER}" stroke="${PAPER}" stroke-width=".6" stroke-linejoin="round"/>`,
        `<path d="${BAT}" transform="translate(72 20) rotate(14) scale(.62)" fill="${PAPER}"/>`,
      ),
    radius: '0',
    shadow: `${underRing(PAPER, 8, size)}, 0 0.6em 1.2em 0.2em rgba(0,0,0,.5)`,
    filled: `linear-gradient(${mix(one, '#ffffff', 0.35)}, ${one})`,
    barRadius: '0.15em',
    light: `radial-gradient(70% 140% at 100% 0, ${fade(moon, 0.4)}, transparent)`,
  }
}

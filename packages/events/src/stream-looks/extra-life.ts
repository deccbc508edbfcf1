/*
 * Builds two related looks as CSS and SVG strings: a white one with a heart line and a dark score
 * board with lamps. They share the body font and the way the parts are put together, but no state.
 * In the first, a soft and a strong shade of the main color run through everything; in the second,
 * the other color lights lamps and dots.
 */
import { emblem, fade, mix, picture, readable, ring, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/**
 * Drawn around 0, 0, so it can be scaled and then moved without drifting.
 */
const HEART = 'M0 11C-22 -4 -14 -20 0 -9C14 -20 22 -4 0 11Z'

/** A clean ward by day: white, with a heart line along its foot. */
export const extraLife: DrawLook = ({ one, two, ground = '#ffffff', scale }) => {
  const soft = mix(one, '#ffffff', 0.72)
  // Measured against white and not against ground, because on the ring and the icon it has a white
  // edge.
  const line = readable(one, '#ffffff', 3.4)
  // The ring draws the heart line twice, white at 13 and coloured at 6, which leaves a white rim
  // of 3.5. All its beats end at x 225, inside the left slice of 250, so only the level part is
  // stretched. The wall's line starts and ends at y 30, so its tiles join.
  return {
    letters: "'Atkinson Hyperlegible'",
    titles: "'Atkinson Hyperlegible'",
    ground,
    text: readable('#12303a', ground, 7),
    name: readable(one, ground, 5),
    panel: `linear-gradient(${fade(soft, 0)} 55%, ${fade(soft, 0.55)}), ${ground}`,
    wall: `${picture(420, 60, `<path d="M0 30H150L160 19 170 30H182L190 39 203 7 218 55 229 30H242L252 21 261 30H420" fill="none" stroke="${line}" stroke-width="3" stroke-linejoin="round"/>`)} 50% 96% / 16em repeat-x, ${ground}`,
    ...ring({
      width: 420,
      height: 220,
      slice: [60, 60, 74, 250],
      outside: [15, 15, 37, 15],
      scale,
      drawing: `<path fill-rule="evenodd" d="M62 4H358Q416 4 416 62V136Q416 194 358 194H62Q4 194 4 136V62Q4 4 62 4ZM62 18Q18 18 18 62V136Q18 180 62 180H358Q402 180 402 136V62Q402 18 358 18Z" fill="${soft}"/><path d="M62 18Q18 18 18 62V136Q18 180 62 180H358Q402 180 402 136V62Q402 18 358 18Z" fill="none" stroke="#fff" stroke-width="4"/><path d="M64 187H114L124 176 134 187H146L154 196 167 173 182 212 193 187H206L216 178 225 187H358" fill="none" stroke="#fff" stroke-width="13" stroke-linejoin="round" stroke-linecap="round"/><path d="M64 187H114L124 176 134 187H146L154 196 167 173 182 212 193 187H206L216 178 225 187H358" fill="none" stroke="${line}" stroke-width="6" stroke-linejoin="round" stroke-linecap="round"/><path d="${HEART}" transform="translate(62 189) scale(1.35)" fill="${two}" stroke="#fff" stroke-width="3"/>`,
    }),
    // The circle is open at the foot between x 42 and 78, and the beat of the heart line closes
    // it.
    emblem: (icon) =>
      emblem(
        `<path d="M42 108A51 51 0 1 1 78 108H72L68 100 61 118 54 97 49 108Z" fill="${soft}" stroke="${line}" stroke-width="5" stroke-linejoin="round"/>`,
        2.8,
        `<path d="${icon}" fill="${line}" stroke="#fff" stroke-width="2" stroke-linejoin="round" paint-order="stroke"/>`,
      ),
    radius: '0.8em',
    shadow: '0 0.4em 1.2em rgba(10,50,60,.35)',
    filled: `linear-gradient(90deg, ${line}, ${mix(line, '#ffffff', 0.25)})`,
    light: `linear-gradient(transparent 40%, ${fade(one, 0.3)})`,
  }
}

/** The score board of a stadium, for a day of games. */
export const extraLifeGameDay: DrawLook = ({ one, two, ground, glow, scale }) => {
  const board = ground ?? '#0d1a1c'
  // The halo grows from 8 to 16 as glow goes from 0 to 1, so it shows around the bulb of 5.5 even
  // without glow.
  const lamp = (x: number, y: number) =>
    `<circle cx="${x}" cy="${y}" r="${8 + glow * 8}" fill="${fade(two, 0.35)}"/><circle cx="${x}" cy="${y}" r="5.5" fill="${mix(two, '#ffffff', 0.55)}"/>`
  // Lamps stand at x 40 to 360, every 40. The first and last lie right on the cuts of the slice of
  // 40, so when the edge repeats, two halves meet as one lamp. Another spacing or slice would
  // break this.
  const lamps = Array.from({ length: 9 }, (_, index) => lamp(40 + index * 40, 15) + lamp(40 + index * 40, 205))
  // The underRing in the shadow uses the same mix as the ring's fill; keep the two alike.
  return {
    letters: "'Atkinson Hyperlegible'",
    titles: "'Share Tech'",
    ground: board,
    text: '#ffffff',
    name: mix(two, '#ffffff', 0.35),
    panel: `${picture(10, 10, `<circle cx="5" cy="5" r="2.6" fill="#fff" opacity=".09"/>`)}, linear-gradient(${fade(one, 0.3)}, transparent 60%), ${board}`,
    ...ring({
      width: 400,
      height: 220,
      slice: 40,
      outside: 28,
      repeat: 'round',
      scale,
      drawing: `<path fill-rule="evenodd" d="M14 2H386Q398 2 398 14V206Q398 218 386 218H14Q2 218 2 206V14Q2 2 14 2ZM30 30V190H370V30Z" fill="${mix(one, '#0a2028', 0.35)}" stroke="#fff" stroke-width="3"/><path d="M30 30V190H370V30Z" fill="none" stroke="#fff" stroke-width="3"/>${lamps.join('')}`,
    }),
    // Both patterns repeat every 1.25, so the lit dots of the icon fall exactly on the unlit ones
    // of the board. The unlit field starts at -1.25, a whole step, and runs past the icon's edge.
    emblem: (icon) =>
      emblem(
        `<rect x="5" y="5" width="110" height="110" fill="${mix(board, '#000000', 0.5)}" stroke="#fff" stroke-width="3"/>`,
        4,
        `<defs><pattern id="d" width="1.25" height="1.25" patternUnits="userSpaceOnUse"><circle cx=".625" cy=".625" r=".5" fill="${mix(two, '#ffffff', 0.45)}"/></pattern><pattern id="o" width="1.25" height="1.25" patternUnits="userSpaceOnUse"><circle cx=".625" cy=".625" r=".42" fill="#fff" opacity=".13"/></pattern></defs><path d="M-1.25 -1.250H25V25H-1.250Z" fill="url(#o)"/><path d="${icon}" fill="${fade(two, 0.3)}"/><path d="${icon}" fill="url(#d)"/>`,
      ),
    radius: '0',
    shadow: `${underRing(mix(one, '#0a2028', 0.35), 24, scale)}, 0 0.6em 1.2em 0.3em rgba(0,0,0,.45)`,
    filled: `repeating-linear-gradient(90deg, ${two} 0 0.34em, transparent 0.34em 0.44em)`,
    barRadius: '0',
    light: `linear-gradient(${fade(one, 0.5)}, transparent)`,
  }
}

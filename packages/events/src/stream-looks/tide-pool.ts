import { fade, mix, picture, ring, seeded } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Shallow water over wet pebbles: no straight line anywhere. */
export const tidePool: DrawLook = ({ one, two, ground, scale }) => {
  const water = ground ?? mix(one, '#06343e', 0.82)
  const random = seeded(19)
  const ripples = Array.from({ length: 22 }, () => {
    const [x, y, size] = [random() * 320, random() * 180, 18 + random() * 26]
    return `M${x.toFixed()} ${y.toFixed()}q${(size * 0.6).toFixed()} ${(-size * 0.5).toFixed()} ${size.toFixed()} 0t${(size * 0.7).toFixed()} ${(size * 0.5).toFixed()}q${(-size * 0.7).toFixed()} ${(size * 0.2).toFixed()} ${(-size).toFixed()} ${(-size * 0.1).toFixed()}z`
  }).join('')
  const tones = [
    mix(water, '#9fb4b0', 0.5),
    mix(water, '#e8ddcc', 0.62),
    mix(two, '#7a6a60', 0.4),
    mix(water, '#000000', 0.35),
  ]
  const pebbles = Array.from({ length: 21 }, (_, index) => {
    const [x, y] = [18 + index * 18.4, 168 + random() * 18]
    const [wide, high] = [13 + random() * 10, 9 + random() * 7]
    return `<ellipse cx="${x}" cy="${y}" rx="${wide}" ry="${high}" fill="${tones[index % 4]}" stroke="${mix(water, '#000000', 0.55)}" stroke-width="2"/><path d="M${x - wide * 0.5} ${y - high * 0.45}q${wide * 0.4} ${-high * 0.3} ${wide * 0.8} 0" stroke="#fff" stroke-width="2.4" stroke-linecap="round" fill="none" opacity=".75"/>`
  }).join('')
  return {
    letters: "'Nunito Variable'",
    titles: "'Nunito Variable'",
    ground: water,
    text: '#f3fffc',
    name: mix(one, '#ffffff', 0.45),
    panel: `${picture(340, 200, `<path d="${ripples}" fill="none" stroke="${mix(one, '#ffffff', 0.5)}" stroke-width="2.2" opacity=".24"/>`)}, radial-gradient(80% 100% at 25% 0, ${fade(one, 0.4)}, transparent), ${water}`,
    ring: ring({
      width: 420,
      height: 210,
      slice: [0, 100, 70, 100],
      outside: [0, 10, 38, 10],
      scale,
      drawing: pebbles,
    }),
    radius: '1.9em 1.2em 1.5em 1em / 1.1em 1.7em 1em 1.4em',
    shadow: `inset 0 0.12em 0 ${fade('#ffffff', 0.65)}, inset 0 0 0 0.07em ${fade(one, 0.6)}, inset 0 -0.5em 1em rgba(0,20,30,.4), 0 0.6em 1.2em rgba(0,25,35,.5)`,
    filled: `linear-gradient(${mix(one, '#ffffff', 0.55)}, ${one})`,
    light: `${picture(340, 200, `<path d="${ripples}" fill="none" stroke="#fff" stroke-width="3" opacity=".4"/>`)}`,
  }
}

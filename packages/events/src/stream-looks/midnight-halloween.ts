import { fade, isLight, mix, picture, ring, underRing } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** Paper cut-outs before a huge moon that rises behind the card. */
export const midnightHalloween: DrawLook = ({ one, two, ground, glow, scale }) => {
  const night = ground ?? mix(two, '#0d0716', 0.8)
  const paper = '#120a1c'
  const moon = mix(one, '#fff0c4', 0.62)
  const hills = `<path d="M0 160V118Q60 92 130 112T270 96 400 120V160Z" fill="${mix(night, two, 0.22)}"/><path d="M0 160V140Q90 118 190 136T400 132V160Z" fill="${mix(night, '#000000', 0.4)}"/>`
  const stars = [20, 66, 118, 170, 238, 300, 352].map(
    (x, index) => `<circle cx="${x}" cy="${14 + ((index * 37) % 60)}" r="${1 + (index % 3) * 0.5}"/>`,
  )
  const fence = [0, 1, 2, 3, 4, 5]
    .map((index) => {
      const x = 170 + index * 22
      const top = 66 + ((index * 7) % 9)
      return `<path d="M${x} 100l1-${100 - top - 6} 4-8 5 8v${100 - top - 6}z"/>`
    })
    .join('')
  return {
    letters: "'Libre Caslon Text'",
    titles: "'Griffy'",
    ground: night,
    name: mix(one, '#ffffff', 0.25),
    text: isLight(night) ? '#1d1030' : '#f6ecff',
    panel: `${picture(400, 160, hills, true)} 0 0 / 100% 100%, ${picture(400, 90, `<g fill="#fff" opacity=".5">${stars.join('')}</g>`)} repeat-x, radial-gradient(60% 120% at 100% 0, ${fade(one, 0.18 + glow * 0.4)}, transparent), ${night}`,
    ...ring({
      width: 480,
      height: 240,
      slice: [112, 170, 42, 120],
      outside: [92, 20, 22, 20],
      repeat: 'round',
      scale: 0.85 + scale * 0.15,
      drawing: `<defs><clipPath id="sky"><path d="M0 0H480V94H0Z"/></clipPath></defs><g clip-path="url(#sky)"><circle cx="396" cy="88" r="84" fill="${fade(moon, 0.25)}"/><circle cx="396" cy="88" r="74" fill="${moon}"/><g fill="${mix(moon, one, 0.4)}" opacity=".55"><circle cx="372" cy="58" r="13"/><circle cx="424" cy="74" r="9"/><circle cx="398" cy="34" r="6"/><circle cx="346" cy="82" r="7"/></g></g><g fill="${paper}"><path d="M366 96c-3-16 2-26 9-31l-3-13 10 7h9l10-7-2 15c8 7 10 18 9 29 10 0 14-8 11-20 7 10 5 26-9 25z"/>${fence}<path d="M160 84q70 6 132-1v4q-62 7-132 1z"/><path d="M20 100C28 70 24 52 8 34l14 8-4-22 12 24 14-22-4 24 26-14-22 24 34-2-36 12C36 76 38 90 42 100Z"/><path d="M440 44c6-8 12-6 14 0 3-4 5-4 8 0 2-6 9-8 14 0-6-2-8 2-9 7-4-3-6 0-9 4-3-4-5-7-9-4-1-5-3-9-9-7z"/><path fill-rule="evenodd" d="M10 93Q60 98 120 93Q215 89 310 93Q390 97 470 91L467 112 471 155 467 198 471 229Q390 233 310 229Q215 225 120 229Q60 233 10 228L13 198 9 155 13 112ZM30 110V208H450V110Z"/></g><path d="M25 105Q70 109 120 105Q215 100 310 105Q390 109 455 104L454 112Q457 155 454 198L455 213Q390 217 310 213Q215 208 120 213Q70 217 25 212L26 198Q23 155 26 112Z" fill="none" stroke="${one}" stroke-width="2.5"/>`,
    }),
    radius: '0',
    shadow: `${underRing(paper, 8, 0.85 + scale * 0.15)}, 0 0.6em 1.2em 0.2em rgba(0,0,0,.5)`,
    filled: `linear-gradient(${mix(one, '#ffffff', 0.35)}, ${one})`,
    barRadius: '0.15em',
    light: `radial-gradient(70% 140% at 100% 0, ${fade(moon, 0.4)}, transparent)`,
  }
}

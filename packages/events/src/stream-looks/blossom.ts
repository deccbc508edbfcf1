import { isLight, mix, picture, readable, ring } from './paint.ts'
import type { DrawLook } from './stream-look.ts'

/** One branch, drawn in ink, grows out of a corner: by day, or by night where the ink is light. */
export const blossom: DrawLook = ({ one, two, ground, scale }) => {
  const paper = ground ?? (isLight(two) ? '#2b1530' : '#fbf3ea')
  const day = isLight(paper)
  const ink = day ? mix(two, '#1a1014', 0.5) : mix(two, '#ffffff', 0.35)
  const flower = (x: number, y: number, size: number, turn: number) => {
    const petals = [0, 72, 144, 216, 288].map(
      (angle) => `<path d="M0 0C-9 -6 -8 -17 -2 -17L0 -14 2 -17C8 -17 9 -6 0 0Z" transform="rotate(${angle + turn})"/>`,
    )
    return `<g transform="translate(${x} ${y}) scale(${size})"><g fill="${mix(one, '#ffffff', 0.35)}" stroke="${readable(one, paper, 2.2)}" stroke-width="1.4">${petals.join('')}</g><circle r="3" fill="${mix(one, '#8a1030', 0.55)}"/></g>`
  }
  const petals = [
    [40, 30, 20],
    [128, 96, 130],
    [214, 44, 250],
    [306, 112, 70],
  ]
    .map(
      ([x, y, turn]) =>
        `<path d="M0 0C-10 -7 -9 -19 -2 -19L0 -16 2 -19C9 -19 10 -7 0 0Z" transform="translate(${x} ${y}) rotate(${turn})"/>`,
    )
    .join('')
  /** With a breath of the paper around it, which keeps it in sight over any game. */
  const twigs = (colour: string, wider: number) =>
    `<g fill="none" stroke="${colour}" stroke-linecap="round"><path d="M372 116C366 84 340 58 296 46S226 50 190 24" stroke-width="${7 + wider}"/><path d="M330 62C318 40 322 26 336 12M262 46C250 62 232 66 214 64M296 46C284 28 270 22 256 8M190 24L166 20" stroke-width="${3.6 + wider}"/><path d="M374 119L371 108" stroke-width="${10 + wider}"/></g>`
  const branch = twigs(paper, 5) + twigs(ink, 0)
  return {
    letters: "'Zen Antique'",
    titles: "'Kaisei Decol'",
    ground: paper,
    text: ink,
    name: readable(day ? mix(one, '#8a1030', 0.45) : one, paper, 5),
    panel: `${picture(300, 160, `<path d="M-20 150Q60 96 130 140T320 110V170H-20Z" fill="${ink}" opacity=".07"/><path d="M-20 160Q90 120 190 150T320 140V170H-20Z" fill="${ink}" opacity=".07"/>`, true)} 0 0 / 100% 100%, ${paper}`,
    ...ring({
      width: 400,
      height: 240,
      slice: [120, 250, 40, 60],
      outside: [80, 30, 8, 8],
      scale: 0.66 + 0.14 * scale,
      drawing: `${branch}${flower(190, 24, 1.05, 0)}${flower(336, 14, 0.95, 30)}${flower(296, 46, 1.2, 10)}${flower(214, 64, 0.8, 50)}${flower(256, 10, 0.65, 20)}${flower(362, 84, 1.15, 40)}${flower(164, 20, 0.5, 0)}`,
    }),
    radius: '0.25em 0.9em 0.25em 0.25em',
    shadow: '0 0.5em 1.1em rgba(40,10,25,.4)',
    filled: `linear-gradient(90deg, ${mix(one, '#ffffff', 0.25)}, ${one})`,
    badge: '48% 52% 60% 40% / 50% 44% 56% 50%',
    light: `${picture(360, 150, `<g fill="${one}" opacity=".6">${petals}</g>`)} right top no-repeat`,
  }
}

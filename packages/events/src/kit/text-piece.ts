/*
 * Builds the element for a text piece from stacked copies of the same words, with optional lights,
 * stars, a garland, snow, icicles and a hat. `createText` puts the layers together and returns at
 * once; snow, ice and hat follow when the typeface has loaded or failed to load. They are placed
 * by measuring the ink of each letter on a canvas that is shared between calls. Lengths are mostly
 * in `em`, so ornaments keep their proportion to the letters at another size.
 */
import { element } from '../element.ts'
import { garlandPicture } from '../theme-kit-winter.ts'
import type { DrawnPiece, DrawnText } from './drawn-piece.ts'
import { createLights } from './lights-piece.ts'

/**
 * Serves both as the style of the root and in the measures of `inkOf` and `icicleOn`. If the two
 * differed, snow and ice would no longer meet the ink.
 */
const LINE_HEIGHT = 1.15
const LIGHTS = ['#ffb21f', '#ff2a3d', '#2b7bff', '#18d860', '#b44dff']

/** In `em`, from the foot of a letter's box: where its ink begins and ends. */
interface Ink {
  top: number
  foot: number
  /**
   * Of the drawn ink, not of the space the letter takes in its line.
   */
  width: number
}

/** Scripts whose letters change beside each other are only right as whole words. */
const JOINED = /[\u0600-\u08ff\u0900-\u0dff\u0f00-\u109f\u1780-\u17ff]/

/**
 * Splits by what a reader sees as one character, so an emoji or an accented letter of several code
 * points stays whole. A joined word comes back as a single entry, and is then dressed and animated
 * as one letter.
 */
function lettersOf(word: string): string[] {
  if (JOINED.test(word)) return [word]
  return Array.from(new Intl.Segmenter().segment(word), ({ segment }) => segment)
}

let ruler: CanvasRenderingContext2D | undefined

function inkOf(letter: string, { font }: DrawnText): Ink {
  // Made at the first measure and kept. Without a canvas context, fixed middling values stand in
  // for the measures.
  ruler ??= document.createElement('canvas').getContext('2d') ?? undefined
  if (!ruler) return { top: 0.9, foot: 0.25, width: 0.6 }
  // Measured at 100 px, so dividing by 100 gives `em`. The font has to be set before
  // `measureText`.
  ruler.font = `${font['font-weight']} 100px ${font['font-family']}`
  const ink = ruler.measureText(letter)
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = ink
  // Height of the baseline above the foot of the line box: the descent plus half of the spare line
  // height. With 90 above and 20 below it is 20 + (115 - 110) / 2 = 22.5, and ink rising 70 has
  // its top at 0.925 em.
  const baseline = below + (LINE_HEIGHT * 100 - above - below) / 2
  return {
    top: (baseline + ink.actualBoundingBoxAscent) / 100,
    foot: (baseline - ink.actualBoundingBoxDescent) / 100,
    width: (ink.actualBoundingBoxRight + ink.actualBoundingBoxLeft) / 100,
  }
}

/**
 * Names are written as in CSS, such as `font-weight`; `setProperty` does not take the camel-case
 * form.
 */
function wear({ style }: HTMLElement, declarations: Readonly<Record<string, string>>): void {
  for (const [name, value] of Object.entries(declarations)) style.setProperty(name, value)
}

function layer(name: string, { words, detail, face }: DrawnText): HTMLElement {
  const painted = (tag: HTMLElement) => {
    if (name === 'front') wear(tag, face)
    return tag
  }
  // The words stand in the document three times, so the copies around the front layer are hidden
  // from screen readers.
  const root = element('span', { class: `kitLayer ${name}`, 'aria-hidden': name === 'front' ? undefined : 'true' })
  // Two spaces in a row give an empty word: its space is kept, but no empty element is made.
  for (const [place, word] of words.split(' ').entries()) {
    if (place > 0) root.append(' ')
    if (!word) continue
    const letters = lettersOf(word).map((text) => painted(element('span', { class: 'kitLetter', text })))
    root.append(element('span', { class: 'kitWord' }, ...letters))
  }
  if (!detail) return root
  // The dot only separates, so it is left out when there are no words before the detail. Neither
  // of them is a `kitLetter`, so snow, ice and `letter-bounce` pass them by.
  if (words.trim()) root.append(painted(element('span', { class: 'kitDot', text: ' · ' })))
  root.append(painted(element('span', { class: 'kitDetail', 'data-detail': detail })))
  return root
}

/**
 * `shapes` is parsed as markup, so it takes SVG source rather than plain text.
 */
function picture(name: string, viewBox: string, shapes: string): HTMLElement {
  const root = element('i', { class: name })
  root.innerHTML = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${viewBox}" aria-hidden="true">${shapes}</svg>`
  return root
}

const SNOW = [
  'M2 17C-2 8 8 3 16 6 22-1 38-1 45 5 54-2 70 0 76 6 88 2 102 8 98 17 97 24 90 22 86 19 82 30 74 29 71 20 64 25 58 24 54 20 50 33 41 32 38 20 30 25 24 24 20 19 16 27 4 26 2 17z',
  'M1 16C0 6 14 2 24 6 34-2 52-2 60 5 72 0 92 3 99 14 100 23 92 23 88 18 82 24 76 23 72 19 68 29 60 30 56 20 46 26 38 24 34 19 30 31 20 30 17 20 10 25 2 23 1 16z',
  'M2 15C4 5 20 3 30 7 40-1 58 0 66 6 78 1 97 5 98 16 97 22 90 22 84 19 80 32 70 31 67 20 58 25 50 24 46 19 42 26 34 26 30 19 22 27 16 25 14 20 8 24 1 22 2 15z',
]

function snowOn(ink: Ink, place: number, heavy: number): HTMLElement {
  const snow = picture(
    'kitSnow',
    '-2 -3 104 38',
    `<path d="${SNOW[place % 3]}" fill="#b7cfe3" transform="translate(0 2)"/><path d="${SNOW[place % 3]}" fill="#fbfdff"/>`,
  )
  // A little wider than the ink, and at least 0.22 em, so a thin letter still carries a visible
  // drift. Ink of 0.6 em gives a width of 0.624 and, before `heavy`, a height of about 0.144 em.
  const width = Math.max(0.22, ink.width * 1.04)
  const height = Math.min(0.2, 0.1 + width * 0.07) * heavy
  Object.assign(snow.style, { width: `${width}em`, height: `${height}em`, marginLeft: `${-width / 2}em` })
  // Sinks 45 % of the drift below the top of the ink, so it lies on the letter instead of floating
  // over it.
  snow.style.bottom = `${(ink.top - height * 0.45).toFixed(3)}em`
  return snow
}

const ICE =
  '<path d="M0 0H20C18 12 14 40 10 60 6 40 2 12 0 0z" fill="#bfe6ff" fill-opacity=".92"/><path d="M4 2C6 16 8 34 10 48" fill="none" stroke="#fff" stroke-width="3" stroke-opacity=".9"/><path d="M16 2C15 14 13 26 12 36" fill="none" stroke="#5d9cc9" stroke-width="2" stroke-opacity=".7"/>'

function icicleOn(ink: Ink, place: number): HTMLElement {
  const ice = picture('kitIcicle', '0 0 20 60', ICE)
  // Place steps through five lengths in mixed order: 0.17, 0.26, 0.35, 0.215 and 0.305 em. The
  // side below goes 24 %, 76 %, 50 % in the same way.
  const length = 0.17 + ((place * 7) % 5) * 0.045
  ice.style.left = `${50 + (((place * 5) % 3) - 1) * 26}%`
  ice.style.height = `${length}em`
  // `ink.foot` counts from the foot of the box and `top` from its head, hence the subtraction. The
  // 0.03 em lets the ice overlap the letter.
  ice.style.top = `${(LINE_HEIGHT - ink.foot - 0.03).toFixed(3)}em`
  return ice
}

const STAR =
  '<path d="M20 0C21.5 14 26 18.5 40 20 26 21.5 21.5 26 20 40 18.5 26 14 21.5 0 20 14 18.5 18.5 14 20 0z" fill="#fffbe6" stroke="#8a6a1c" stroke-opacity=".35"/>'

/** Round the words, and a few of them over the letters. */
function sparkle(place: number, count: number): HTMLElement {
  const star = picture('kitSpark', '0 0 40 40', STAR)
  // The middle of the star's own share of the width: of 4 stars, the first stands at 0.125, which
  // becomes 11 %.
  const along = (place + 0.5) / count
  star.style.left = `${(along * 104 - 2).toFixed(1)}%`
  star.style.top = `${[4, 82, 30, 96, 12, 64][place % 6]}%`
  star.style.fontSize = `${[0.5, 0.32, 0.4, 0.28][place % 4]}em`
  // A negative delay starts the star part-way through its animation, so the stars do not twinkle
  // in step. The remainder keeps the minus sign in JavaScript.
  star.style.animationDelay = `${(-0.73 * place) % 2.8}s`
  return star
}

function santaHat(ink: Ink): HTMLElement {
  const hat = picture(
    'kitHat',
    '0 0 64 64',
    '<path d="M7 46C9 28 20 12 50 12 42 20 50 34 53 46z" fill="#c8202f"/><path d="M12 36C16 24 26 16 42 14 34 20 30 26 28 34z" fill="#e2414e" opacity=".65"/><rect x="4" y="42" width="46" height="12" rx="6" fill="#f7fbff"/><circle cx="50" cy="12" r="7" fill="#f7fbff"/>',
  )
  hat.style.bottom = `${(ink.top - 0.16).toFixed(3)}em`
  return hat
}

/** Lays snow, ice and the hat on the letters. They need the typeface, whose letters differ in height. */
function dressLetters(letters: readonly HTMLElement[], text: DrawnText): void {
  const { snow, icicles, hat } = text
  const count = letters.length
  // The code below divides among the letters and reaches for the first one, so it needs at least
  // one.
  if (count === 0) return
  const inks = letters.map(({ textContent }) => inkOf(textContent ?? '', text))
  // No letter gets two drifts. Snow beyond the number of letters makes the drifts thicker instead,
  // up to 1.35.
  const capped = Math.min(snow, count)
  for (let place = 0; place < capped; place += 1) {
    // Spreads the drifts evenly: 3 on 8 letters fall on letters 0, 2 and 5.
    const letter = Math.floor((place * count) / capped)
    letters[letter]!.append(snowOn(inks[letter]!, place, Math.min(1.35, 0.85 + snow / count / 4)))
  }
  // Not capped as snow is: with more icicles than letters, several hang from one letter, and their
  // changing sides keep neighbours apart.
  for (let place = 0; place < icicles; place += 1) {
    const letter = Math.floor((place * count) / icicles)
    letters[letter]!.append(icicleOn(inks[letter]!, place))
  }
  if (hat) letters[0]!.append(santaHat(inks[0]!))
}

/** Words in three layers: what surrounds the letters, the letters, and what shines and lies on them. */
export function createText(text: DrawnText, motion: DrawnPiece['motion'], style: string): HTMLElement {
  const { font, back, size, lights, sparkles, garland } = text
  const [behind, front, top] = ['back', 'front', 'top'].map((name) => layer(name, text)) as [
    HTMLElement,
    HTMLElement,
    HTMLElement,
  ]
  wear(behind, back)
  const stars = Array.from({ length: sparkles }, (_, place) => sparkle(place, sparkles))
  const words = element('div', { class: 'kitWords', dir: 'auto' }, behind, front, top, ...stars)
  const root = element('div', { class: 'kitText', 'data-mode': motion.mode }, words)
  wear(root, font)
  root.style.fontSize = `${size / 10}em`
  root.style.lineHeight = String(LINE_HEIGHT)
  if (lights > 0) {
    const mode = motion.mode === 'steady' ? 'steady' : 'twinkle'
    // The string is about as wide as the words.
    const across = Math.min(1900, text.words.length * size * 0.58)
    const string = createLights({ count: lights, sag: 12, colors: LIGHTS }, { ...motion, mode }, style, across)
    // Its bulbs are sized in letters here.
    string.style.setProperty('--bulb', `${Math.min(1.1, Math.max(0.5, across / lights / size))}em`)
    words.prepend(string)
  }
  if (garland) {
    const fir = element('i', { class: 'kitGarland' })
    fir.style.backgroundImage = garlandPicture(style)
    words.append(fir)
  }
  // Only the top layer is dressed, so each ornament exists once and moves along with its letter.
  const letters = [...top.querySelectorAll<HTMLElement>('.kitLetter')]
  const typeface = `${font['font-weight']} 1em ${font['font-family']}`
  // Without its typeface the letters are dressed as they are.
  const loaded = document.fonts?.load(typeface, text.words) ?? Promise.resolve()
  // Runs after `root` has been returned, even if the typeface is already there, so the caller
  // first receives bare letters.
  loaded.then(
    () => dressLetters(letters, text),
    () => dressLetters(letters, text),
  )
  return root
}

import { element } from '@qiv/events/element'
import { CHARITY_CONTROLLER_DICE, CHARITY_LOGO, CHARITY_PATTERN } from '../../charity/charity-alert-event.ts'

const pictures = {
  [CHARITY_PATTERN]: 'extra-life-balloon-pattern.png',
  [CHARITY_LOGO]: 'extra-life-logo.svg',
  [CHARITY_CONTROLLER_DICE]: 'extra-life-controller-dice.png',
} as const

/** The stream's pages ask the app for it; the window's own page has it beside itself. */
function addressOf(picture: keyof typeof pictures): string {
  return location.protocol === 'file:' ? `../assets/${pictures[picture]}` : picture
}

/** A picture without words; it goes away where it can't be loaded. */
function createPicture(picture: keyof typeof pictures, className: string): HTMLImageElement {
  const image = element('img', { class: className, src: addressOf(picture), alt: '' })
  image.addEventListener('error', () => {
    image.hidden = true
  })
  return image
}

/** So many pieces, each with a place and a moment of its own: spread out, and in no order that the eye could follow. */
function createPieces(count: number, make: (index: number) => HTMLElement): HTMLElement[] {
  // A project's pages lie over each other, and two that show the same would look blurred.
  const start = Math.random()
  return Array.from({ length: count }, (_, index) => {
    const piece = make(index)
    piece.style.setProperty('--across', `${Math.round(((index * 0.755 + start) % 1) * 100)}%`)
    piece.style.setProperty('--late', `${Math.round(((index * 0.57 + start) % 1) * 700)}ms`)
    piece.style.setProperty('--lean', String(((index * 7) % 5) - 2))
    return piece
  })
}

const GREAT_PARTS = 13
const USUAL_PARTS = 7

/** What rises from the surface itself. */
export function createReaction(kind: string, isPrivate: boolean): HTMLElement {
  const parts = createPieces(kind === 'milestone' || kind === 'community' ? GREAT_PARTS : USUAL_PARTS, () =>
    element('i'),
  )
  return element(
    'div',
    { class: 'qivExtraLifeReaction', 'data-kind': kind, 'data-private': String(isPrivate), 'aria-hidden': 'true' },
    ...parts,
  )
}

const PIECES = 30
const GOLDEN_EVERY = 5

/** Balloons over the whole picture, with golden controllers among them. They keep behind what is to be read. */
export function createScreenCelebration(): HTMLElement {
  const pieces = createPieces(PIECES, (index) =>
    index % GOLDEN_EVERY === 0 ? createPicture(CHARITY_CONTROLLER_DICE, 'qivExtraLifeGoldenController') : element('i'),
  )
  return element('div', { class: 'qivExtraLifeScreenCelebration', 'aria-hidden': 'true' }, ...pieces)
}

/** What decorates the edge of a frame for as long as the design is worn. */
export function createArtwork(isGameplay: boolean): HTMLElement {
  const pattern = element('div', { class: 'qivExtraLifeEdgePattern' })
  pattern.style.backgroundImage = `url("${addressOf(CHARITY_PATTERN)}")`
  const badge = () =>
    element('div', { class: 'qivExtraLifeEdgeBadge' }, createPicture(CHARITY_LOGO, ''), 'Give Back. Game On.')
  const more = isGameplay ? [badge(), createPicture(CHARITY_CONTROLLER_DICE, 'qivExtraLifeControllerDice')] : []
  return element('div', { class: 'qivExtraLifeArt', 'aria-hidden': 'true' }, pattern, ...more)
}

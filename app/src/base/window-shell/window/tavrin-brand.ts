import { element } from '../../page-tools/window/index.ts'

const mascotPicture = 'assets/qiv-mascot-transparent.png'

/** The product by name, with its maker and its mascot. Each call builds a new one. */
export function tavrinBrandWelcome(): HTMLElement {
  const words = element(
    'div',
    { class: 'qivBrandCopy' },
    element('p', { class: 'qivWordmark' }, 'QIV', element('span', { text: 'Tavrin' })),
    element('hr', { class: 'qivBrandRule' }),
    element('p', { class: 'qivTagline', text: 'Your stream. Your sidekick.' }),
    element('p', { class: 'qivEndorsement', text: 'By Orvale' }),
  )
  const mascot = element('img', {
    src: mascotPicture,
    alt: 'QIV’s original smiling controller-headed mascot',
    width: 128,
    height: 128,
  })
  return element(
    'section',
    { class: 'qivBrandHero qivBrandWelcome', 'aria-label': 'QIV Tavrin, by Orvale' },
    words,
    element('figure', { class: 'qivMascotFrame' }, mascot),
  )
}

/** The assistant's face. Its ring turns while the assistant runs. */
export function createMascotOrb(): HTMLElement {
  return element(
    'div',
    { class: 'mascotOrb' },
    element('img', { src: mascotPicture, alt: '', width: 100, height: 100 }),
  )
}

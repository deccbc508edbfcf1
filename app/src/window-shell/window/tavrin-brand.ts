import { element } from './dom.ts'

/** Presents the product by name. The mascot is shown as its file is: never redrawn, filtered or turned. */
export function tavrinBrandWelcome(): HTMLElement {
  const mascot = element('img', {
    src: 'assets/qiv-mascot-transparent.svg',
    alt: 'QIV’s original smiling controller-headed mascot',
    width: 128,
    height: 128,
  })
  return element(
    'div',
    { class: 'qivBrandHero qivBrandWelcome', role: 'group', 'aria-label': 'QIV Tavrin, by Orvale' },
    element(
      'div',
      { class: 'qivBrandCopy' },
      element('p', { class: 'qivWordmark' }, 'QIV', element('span', { text: 'Tavrin' })),
      element('hr', { class: 'qivBrandRule' }),
      element('p', { class: 'qivTagline', text: 'Your stream. Your sidekick.' }),
      element('p', { class: 'qivEndorsement', text: 'By Orvale' }),
    ),
    element('figure', { class: 'qivMascotFrame' }, mascot),
  )
}

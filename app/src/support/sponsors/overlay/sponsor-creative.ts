import './sponsor-creative.css'
import { element } from '@qiv/events/element'
import { shortLink } from '../../../base/core/short-link.ts'
import { setAccent } from '../../../base/overlay-server/overlay/accent-properties.ts'
import { type SponsorBanner, USUAL_ACCENT } from '../sponsor-banner.ts'
import { type SponsorGoal, sponsorGoalAmount } from '../sponsor-details.ts'

/** So many letters fill a banner in their usual size. More are written smaller, as long as a telephone can show them. */
const ROOMY = 70
const SMALLEST = 0.8

/** The sponsor's own colour, unless nobody has chosen one: then the look's holds. */
function wearAccent(root: HTMLElement, accent: string): void {
  if (accent !== USUAL_ACCENT) setAccent(root, accent)
}

/** A banner made of the sponsor's artwork and texts; `isCompact` in a small place. */
export function buildSponsorCreative(
  banner: SponsorBanner,
  media: HTMLElement,
  { portrait, isCompact }: { portrait: boolean; isCompact: boolean },
): HTMLElement {
  const { name, offer, code, website, style, motion, accent } = banner
  const link = shortLink(website)
  const fit = Math.max(SMALLEST, Math.min(1, Math.sqrt(ROOMY / (name + offer + link).length)))
  // On a tall picture, many words have no room beside the code.
  const isInRows = isCompact || (portrait && fit < 1)
  const address = link && element('span', { class: 'sponsorWebsite', text: link })
  // Beside the picture, a small place cuts it.
  const isBelow = isInRows && Boolean(name || offer)
  const words = [
    name && element('strong', { class: 'sponsorName', text: name }),
    offer && element('span', { class: 'sponsorOffer', text: offer }),
    !isBelow && address,
  ]
  const root = element(
    'div',
    {
      class: 'qivSponsorCreative panel',
      'data-format': portrait ? 'portrait' : 'landscape',
      'data-style': style,
      'data-layout': isInRows ? 'compact' : 'wide',
      'data-motion': motion ? '' : undefined,
    },
    element('div', { class: 'sponsorArtwork' }, media),
    words.some(Boolean) && element('div', { class: 'sponsorWords' }, ...words),
    isBelow && address,
    code &&
      element('div', { class: 'sponsorCode' }, element('span', { text: 'Use code' }), element('b', { text: code })),
    element('i', { class: 'sponsorSheen', 'data-sponsor-sheen': '' }),
  )
  root.style.setProperty('--fit', String(fit))
  root.style.setProperty('--code-letters', String(code.length))
  wearAccent(root, accent)
  return root
}

/** How far a sponsor's goal is: `current` in its own unit. */
export function buildSponsorGoal(goal: SponsorGoal, current: number, accent: string): HTMLElement {
  const fill = element('i', { class: 'sponsorGoalFill' })
  fill.style.transform = `scaleX(${Math.min(1, current / Math.max(1, goal.target))})`
  const root = element(
    'div',
    { class: `qivSponsorGoal ${goal.style === 'theme' ? 'panel' : ''}`, 'data-style': goal.style },
    element(
      'p',
      { class: 'sponsorGoalWords' },
      element('span', { class: 'sponsorGoalBar' }, fill),
      element('span', { class: 'sponsorGoalName', text: goal.name || 'Sponsor goal' }),
      element('b', { text: `${sponsorGoalAmount(goal, current)} of ${sponsorGoalAmount(goal, goal.target)}` }),
    ),
    goal.style !== 'slim' && goal.reward && element('p', { class: 'sponsorGoalReward', text: goal.reward }),
  )
  wearAccent(root, accent)
  return root
}

/*
 * Builds a decorative icon, hidden from screen readers, that falls back to the first letter of the
 * platform's name when there is no image or it fails to load.
 */
import { element } from '../../../base/page-tools/window/index.ts'
import type { ChannelPointCard } from '../reward-cards.ts'
import { providerNames } from '../reward-records.ts'

/** The reward's picture, or its platform's letter while there is none. */
export function createRewardIcon({ provider, image }: Pick<ChannelPointCard, 'provider' | 'image'>): HTMLElement {
  const letter = element('span', { text: providerNames[provider].charAt(0) })
  const root = element('span', { class: 'rewardIcon', 'data-provider': provider, 'aria-hidden': 'true' }, letter)
  if (image) {
    const picture = element('img', { alt: '', referrerPolicy: 'no-referrer', decoding: 'async' })
    // Set before src, so that the handler is in place when loading starts.
    picture.onerror = () => root.replaceChildren(letter)
    picture.src = image
    root.replaceChildren(picture)
  }
  return root
}

/*
 * Draws the two tabs that lead between the giveaway pages; the caller supplies how a route is
 * opened.
 */
import { createButton, element } from '../../../base/page-tools/window/index.ts'

const tabs = {
  setup: { label: 'Giveaway setup', route: 'giveaways' },
  reveal: { label: 'Reveal & look', route: 'giveaway-reveal' },
} as const

/** The two pages on which a creator sets up their giveaways. */
export function giveawayHomeTabs(active: keyof typeof tabs, open: (route: string) => void): HTMLElement {
  // The active tab is marked as the current page and does nothing when clicked, so it can't open
  // its own page again.
  const buttons = Object.entries(tabs).map(([tab, { label, route }]) =>
    tab === active
      ? createButton(label, 'primary', () => {}, { 'aria-current': 'page' })
      : createButton(label, 'secondary', () => open(route)),
  )
  return element('nav', { class: 'giveawayHomeTabs', 'aria-label': 'Giveaway settings' }, ...buttons)
}

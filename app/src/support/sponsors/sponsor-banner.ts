import { colour, flag, label, listed, record, wholeNumber } from '../../base/core/normalize.ts'

export const bannerStyles = ['clean', 'spotlight', 'neon'] as const
export const portraitLayouts = ['wide', 'compact'] as const

/** The accent of a banner whose colour nobody has chosen: a design may replace it. */
export const USUAL_ACCENT = '#a855f7'

/** How long each banner text may be. */
export const bannerLengths = { name: 48, offer: 70, code: 32, website: 60 } as const

export const turnBounds = { least: 5, most: 300 }

/** How a sponsor is drawn on stream, and how long its turn lasts. Both formats share it. */
export interface SponsorBanner {
  /** The banner is made of the artwork and the texts; else the artwork is shown as it is. */
  composed: boolean
  name: string
  offer: string
  code: string
  website: string
  accent: string
  style: (typeof bannerStyles)[number]
  motion: boolean
  durationSeconds: number
  portraitLayout: (typeof portraitLayouts)[number]
}

export function normalizeSponsorBanner(value?: unknown): SponsorBanner {
  const saved = record(value)
  return {
    composed: flag(saved.composed),
    name: label(saved.name, bannerLengths.name),
    offer: label(saved.offer, bannerLengths.offer),
    code: label(saved.code, bannerLengths.code),
    website: label(saved.website, bannerLengths.website),
    accent: colour(saved.accent, USUAL_ACCENT),
    style: listed(saved.style, bannerStyles, 'spotlight'),
    motion: flag(saved.motion, true),
    durationSeconds: wholeNumber(saved.durationSeconds, turnBounds.least, turnBounds.most, 15),
    portraitLayout: listed(saved.portraitLayout, portraitLayouts, 'wide'),
  }
}

/** A picture's banner, in the accent that the creator chose last. */
export function bannerOf({ sponsorBanner, accentColor }: { sponsorBanner?: unknown; accentColor?: string } = {}) {
  const banner = normalizeSponsorBanner(sponsorBanner)
  return { ...banner, accent: accentColor ?? banner.accent }
}

/** Width to height of what a sponsor shows. */
export function bannerAspect({ composed, portraitLayout }: SponsorBanner, portrait: boolean): number {
  if (!composed) return 8
  return portrait && portraitLayout === 'compact' ? 3 : 6
}

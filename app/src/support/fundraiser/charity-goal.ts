import { label, listed, record, text, withoutAbsent } from '../../base/core/normalize.ts'
import { type CharityAutomation, mediaId, normalizeCharityAutomation } from './charity-automation.ts'
import { type DonorScrollerSettings, normalizeDonorScroller } from './donor-scroller.ts'

export const charityKinds = ['participant', 'team', 'tiltify', 'manual'] as const
export type CharityKind = (typeof charityKinds)[number]

export const charityLayouts = ['progress', 'campaign', 'team', 'hospital'] as const

/** How a fundraiser is shown in one project and format. */
export interface CharityDisplay {
  donorScroller?: DonorScrollerSettings
  /** "hospital" is for Extra Life alone. */
  layout: (typeof charityLayouts)[number]
  /** One of the project's pictures. */
  artworkId?: string
  hospitalName?: string
  /** Both count as on where they are absent. */
  showDonationLink?: boolean
  showQr?: boolean
  showStats: boolean
  message: string
}

/**
 * The fundraiser of one project and format: `charityGoal` of a layout. The amounts of a manual one are the layout's own
 * `charityCurrent` and `charityTarget`.
 */
export interface CharityGoal {
  kind: CharityKind
  /** The donation page of a manual or Tiltify fundraiser, as the creator wrote it: `charityDonationLink` checks it. */
  donationUrl?: string
  /** Extra Life: the page's link, its number or its name. Tiltify: the campaign's link or id. */
  reference: string
  /** Tiltify brings a currency of its own in its totals. */
  currency: 'USD' | 'CAD'
  automation?: CharityAutomation
  display?: CharityDisplay
}

const LONGEST_LINK = 500
const LONGEST_HOSPITAL = 140
const LONGEST_MESSAGE = 120

const written = (value: unknown) => String(value ?? '')
const plain = (value: unknown) => written(value).replace(/[\u0000-\u001f\u007f]/g, '')
const choice = (value: unknown) => (typeof value === 'boolean' ? value : undefined)

export function isExtraLife({ kind }: Pick<CharityGoal, 'kind'>): boolean {
  return kind === 'participant' || kind === 'team'
}

function normalizeDisplay(value: unknown, kind: CharityKind): CharityDisplay {
  const saved = record(value)
  const layout = listed(saved.layout, charityLayouts, 'progress')
  return withoutAbsent<CharityDisplay>({
    donorScroller: saved.donorScroller ? normalizeDonorScroller(saved.donorScroller) : undefined,
    layout: layout === 'hospital' && !isExtraLife({ kind }) ? 'progress' : layout,
    artworkId: mediaId(saved.artworkId) || undefined,
    hospitalName: typeof saved.hospitalName === 'string' ? label(saved.hospitalName, LONGEST_HOSPITAL) : undefined,
    showDonationLink: choice(saved.showDonationLink),
    showQr: choice(saved.showQr),
    showStats: saved.showStats === true,
    message: text(plain(saved.message), LONGEST_MESSAGE),
  })
}

/** Every fundraiser passes through here, saved, received or edited. Nothing when it is none. */
export function normalizeCharityGoal(value: unknown): CharityGoal | undefined {
  const saved = record(value)
  const kind = listed(saved.kind, [...charityKinds, undefined], undefined)
  if (!kind) return undefined
  return withoutAbsent<CharityGoal>({
    kind,
    donationUrl: typeof saved.donationUrl === 'string' ? text(saved.donationUrl.trim(), LONGEST_LINK) : undefined,
    reference: text(written(saved.reference).trim(), LONGEST_LINK),
    currency: listed(saved.currency, ['USD', 'CAD'], 'USD'),
    automation: saved.automation ? normalizeCharityAutomation(saved.automation) : undefined,
    display: saved.display ? normalizeDisplay(saved.display, kind) : undefined,
  })
}

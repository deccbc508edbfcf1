/** The donors that run over the stream. */
export interface DonorHistoryState {
  status: 'loading' | 'partial' | 'complete'
  /** How many donations were read so far. */
  total: number
  /** Another one whenever the lines are others. */
  version: string
  /** Left out when the asking page has this version. */
  lines?: string[]
}

/** What is known of a fundraiser's total. It is what its own page confirmed last, never an estimate. */
export interface CharityProgress {
  /** "stale": the last confirmed total, kept while a newer one can't be had. */
  status: 'loading' | 'fresh' | 'stale' | 'unavailable'
  message: string
  name?: string
  raised?: number
  /** 0 without a goal. */
  target?: number
  /** Only Tiltify tells it. */
  currency?: string
  /** When the total was confirmed. */
  updatedAt?: number
  /** Of Extra Life: whose total this is. */
  campaignKey?: string
  donationUrl?: string
  campaignUrl?: string
  hospitalName?: string
  eventName?: string
  teamName?: string
  captainName?: string
  donationCount?: number
  participantCount?: number
}

/** The live part of `/studio-state` with the total of the asking project's fundraiser, a `CharityProgress` or nothing. */
export const STREAM_CHARITY = 'charity'

/** Where a project's page asks for the donors that run over the stream, a `DonorHistoryState` or an empty record. */
export const CHARITY_DONORS = '/charity-donors'
/** The donation page as a picture for telephones. */
export const CHARITY_QR = '/charity-donation-qr.svg'

export const staleTotal = 'Refresh delayed · showing last confirmed total'

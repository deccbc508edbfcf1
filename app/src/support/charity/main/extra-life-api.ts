import { ExplainedError } from '../../../base/core/explained-error.ts'
import { boundedText } from '../../../base/core/main/index.ts'
import { EXTRA_LIFE_ORIGIN, type ExtraLifeCampaign } from '../../fundraiser/extra-life-campaign.ts'
import { extraLifeRequestQueue, type Fetch } from './extra-life-requests.ts'

/** In bytes. A hundred donations bring their messages. */
const LONGEST = { totals: 256_000, donations: 1_000_000 }
const MOST_DONATIONS = 100

export interface ExtraLifeAnswer {
  value: unknown
  /** By Extra Life's own clock, on which donations are dated. */
  at: number
}

export interface DonationPage {
  offset: number
  /** Leaves out what was given later, so that pages don't shift. */
  until: number
}

/** What Extra Life tells everybody about a fundraiser. */
export class ExtraLifeApi {
  readonly #origin: string
  readonly #send: Fetch
  readonly #headers: Record<string, string>

  /** `maker`: the domain that Extra Life finds in the requests. Development asks another origin. */
  constructor(maker: string, origin = EXTRA_LIFE_ORIGIN, send: Fetch = extraLifeRequestQueue()) {
    this.#origin = origin
    this.#send = send
    this.#headers = { accept: 'application/json', 'user-agent': `QIV Tavrin Extra Life integration (${maker})` }
  }

  totals({ kind, id }: ExtraLifeCampaign): Promise<ExtraLifeAnswer> {
    return this.#read(`/api/${kind}s/${encodeURIComponent(id)}`, LONGEST.totals)
  }

  /** The newest donations, or a page of them. */
  donations({ kind, id }: ExtraLifeCampaign, page?: DonationPage): Promise<ExtraLifeAnswer> {
    const query = new URLSearchParams({ limit: String(MOST_DONATIONS) })
    if (page) {
      query.set('offset', String(page.offset))
      query.set('where', `createdDateUTC <= '${new Date(page.until).toISOString()}'`)
    }
    return this.#read(`/api/1.6/${kind}s/${encodeURIComponent(id)}/donations?${query}`, LONGEST.donations)
  }

  async #read(path: string, longest: number): Promise<ExtraLifeAnswer> {
    const answer = await this.#send(`${this.#origin}${path}`, { headers: this.#headers })
    if (answer.status === 404) throw new ExplainedError('Campaign not found. Check the link.')
    if (!answer.ok) throw new Error('Extra Life is temporarily unavailable.')
    const body = await boundedText(answer, longest, () => new Error('Campaign response is too large.'))
    return { value: JSON.parse(body), at: Date.parse(answer.headers.get('date') ?? '') || Date.now() }
  }
}

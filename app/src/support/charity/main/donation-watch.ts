import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { wait } from '../../../base/core/wait.ts'
import type { ExtraLifeCampaign } from '../../fundraiser/extra-life-campaign.ts'
import { type CharityDonation, parseCharityDonations } from './donations.ts'
import type { ExtraLifeApi } from './extra-life-api.ts'

/** Between two looks at one campaign. All of them share the one line to Extra Life. */
const SPACING = 45_000
const MOST_CAMPAIGNS = 32
const LOOK_AGAIN = 5000
/** A fundraiser's page may be gone for good. */
const LONGEST_WISH = 600_000
/** A question that takes longer waits for a page that has asked for rest, which can last a day. */
const LATE = 60_000

export interface DonationReading {
  donations: readonly CharityDonation[]
  /** By Extra Life's clock. */
  at: number
  /** The same moment by this computer's. */
  here: number
}

interface Watched {
  reading?: DonationReading
  failed: boolean
  busy: boolean
  /** On the clock of `performance`, as `nextAt`. */
  askedAt: number
  nextAt: number
}

/** The newest donations of the campaigns that somebody asks for, read once for all who do. */
export class DonationWatch {
  readonly #api: Pick<ExtraLifeApi, 'donations'>
  readonly #campaigns = new Map<string, Watched>()

  constructor(api: Pick<ExtraLifeApi, 'donations'>) {
    this.#api = api
  }

  /** What was read last, at once. A new reading begins when it is time for one. */
  newest(campaign: ExtraLifeCampaign): Readonly<Watched> {
    const watched = this.#campaigns.get(campaign.key) ?? { failed: false, busy: false, askedAt: 0, nextAt: 0 }
    this.#campaigns.set(campaign.key, watched)
    forgetOldest(this.#campaigns, MOST_CAMPAIGNS)
    if (!watched.busy && performance.now() >= watched.nextAt) void this.#read(campaign, watched)
    const isLate = watched.busy && performance.now() - watched.askedAt > LATE
    return isLate ? { ...watched, failed: true } : watched
  }

  /** The first reading that began after this moment of `performance`, in its turn; none when it takes too long. */
  async after(
    moment: number,
    campaign: ExtraLifeCampaign,
    wanted: () => boolean,
  ): Promise<DonationReading | undefined> {
    while (wanted() && performance.now() - moment < LONGEST_WISH) {
      const { reading, failed, busy, askedAt } = this.newest(campaign)
      if (reading && !failed && !busy && askedAt >= moment) return reading
      await wait(LOOK_AGAIN)
    }
    return undefined
  }

  /** The next look is the first again. */
  forget(): void {
    this.#campaigns.clear()
  }

  async #read(campaign: ExtraLifeCampaign, watched: Watched): Promise<void> {
    watched.busy = true
    watched.askedAt = performance.now()
    try {
      const { value, at } = await this.#api.donations(campaign)
      watched.reading = { donations: parseCharityDonations(value), at, here: Date.now() }
      watched.failed = false
    } catch {
      watched.failed = true
    }
    watched.nextAt = performance.now() + SPACING
    watched.busy = false
  }
}

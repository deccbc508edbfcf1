import { wait } from '../../../base/core/wait.ts'
import { type CharityProgress, staleTotal } from '../charity-progress.ts'

const MOST_CAMPAIGNS = 32
const REST = 60_000
/** An older total is shown with its age. */
const FRESH_FOR = 120_000
/** Whoever waits for an answer gets what is known by then; a fundraiser's page may ask for hours of rest. */
const LONGEST_CHECK = 40_000

export const unavailable = (message: string): CharityProgress => ({ status: 'unavailable', message })

/** How the totals of one campaign are asked for. */
export interface TotalsRequest {
  key: string
  /** What is said until the first answer. */
  connecting: string
  ask(known: CharityProgress): Promise<CharityProgress>
  /** What is said of a failure while no total is known. */
  explain(error: unknown): string
}

interface Campaign {
  progress: CharityProgress
  /** On the clock of `performance`. */
  nextAt: number
  failures: number
  pending?: Promise<void> | undefined
}

/**
 * The last confirmed totals. Reading never waits: it answers from memory and asks anew when it is time to. All readers of a
 * campaign share one request, and a failure never takes a confirmed total away.
 */
export class CampaignTotals {
  readonly #campaigns = new Map<string, Campaign>()
  readonly #restAfter: (failures: number) => number

  /** Where a page that fails is to be asked less and less often, `longestRest` is longer than the usual minute. */
  constructor(longestRest = REST) {
    this.#restAfter = (failures) => Math.min(longestRest, REST * Math.max(1, failures))
  }

  read(request: TotalsRequest): CharityProgress {
    const campaign = this.#campaignOf(request)
    if (!campaign) return unavailable('Please wait for the current campaign checks.')
    if (!campaign.pending && performance.now() >= campaign.nextAt) {
      campaign.pending = this.#ask(campaign, request)
    }
    const { progress } = campaign
    const isOld = progress.updatedAt !== undefined && Date.now() - progress.updatedAt > FRESH_FOR
    return isOld ? { ...progress, status: 'stale', message: staleTotal } : { ...progress }
  }

  /** The same once the running request is answered, or a moment later. */
  async check(request: TotalsRequest): Promise<CharityProgress> {
    const known = this.read(request)
    const pending = this.#campaigns.get(request.key)?.pending
    if (!pending) return known
    await Promise.race([pending, wait(LONGEST_CHECK)])
    return this.read(request)
  }

  #campaignOf({ key, connecting }: TotalsRequest): Campaign | undefined {
    const known = this.#campaigns.get(key)
    if (known) return known
    if (this.#campaigns.size >= MOST_CAMPAIGNS) {
      const idle = [...this.#campaigns].find(([, { pending }]) => !pending)
      if (!idle) return undefined
      this.#campaigns.delete(idle[0])
    }
    const campaign: Campaign = { progress: { status: 'loading', message: connecting }, nextAt: 0, failures: 0 }
    this.#campaigns.set(key, campaign)
    return campaign
  }

  async #ask(campaign: Campaign, { ask, explain }: TotalsRequest): Promise<void> {
    try {
      campaign.progress = await ask(campaign.progress)
      campaign.failures = 0
    } catch (error) {
      campaign.failures += 1
      const { progress } = campaign
      campaign.progress =
        progress.raised === undefined
          ? { ...progress, status: 'unavailable', message: explain(error) }
          : { ...progress, status: 'stale', message: staleTotal }
    }
    campaign.nextAt = performance.now() + this.#restAfter(campaign.failures)
    campaign.pending = undefined
  }
}

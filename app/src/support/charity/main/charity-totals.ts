/*
 * Keeps the latest totals of fundraisers and answers from memory. `read` and `check` both go
 * through `#requestOf`, which picks by the goal's kind either a store with the request to put to
 * it, or a sentence that says why there is nothing to ask. A request carries its key, an `ask`
 * that fetches and parses an answer, and an `explain` that words a failure. Extra Life is asked
 * through its own API object, Tiltify through the app's service, whose answers are checked here.
 */
import { friendlyBridgeError } from '../../../base/core/bridge-error.ts'
import { explanationOf } from '../../../base/core/explained-error.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { boundedNumber, label, listed, record, withoutAbsent } from '../../../base/core/normalize.ts'
import type { CharityGoal } from '../../fundraiser/charity-goal.ts'
import { type ExtraLifeCampaign, extraLifeTarget } from '../../fundraiser/extra-life-campaign.ts'
import type { CharityProgress } from '../charity-progress.ts'
import { CampaignTotals, type TotalsRequest, unavailable } from './campaign-totals.ts'
import type { ExtraLifeApi } from './extra-life-api.ts'
import { parseExtraLifeProgress } from './extra-life-totals.ts'

const LONGEST_EXTRA_LIFE_REST = 300_000
const LONGEST_NAME = 100
const LONGEST_WORDS = 300

/** The service's answer on a Tiltify campaign. Throws when it can't be right: a wrong total is worse than an old one. */
export function parseTiltifyProgress(value: unknown, known: CharityProgress): CharityProgress {
  const answer = record(value)
  const status = listed(answer.status, ['fresh', 'stale', 'unavailable', undefined], undefined)
  // An absent status and an unknown one both end up as undefined and are refused.
  if (!status) throw new Error('Invalid campaign response')
  const said = { status, message: label(answer.message, LONGEST_WORDS), name: label(answer.name, LONGEST_NAME) }
  const { raised, target, currency, updatedAt } = answer
  if (raised === undefined) {
    // An answer without a total is accepted only while none is known; otherwise it would wipe out
    // a good one.
    if (known.raised !== undefined) throw new Error('Refresh unavailable')
    return said
  }
  // `Number.isFinite` converts nothing, so the text '125' fails like NaN and -1 do, while 0
  // passes. Raised may exceed the target: 125 of 100 is fine.
  const isAmount = (amount: unknown) => Number.isFinite(amount) && (amount as number) >= 0
  if (!isAmount(raised) || !isAmount(target) || typeof currency !== 'string' || !/^[A-Z]{3}$/.test(currency))
    throw new Error('Invalid campaign total')
  const total = { raised: raised as number, target: target as number, currency }
  // A time that isn't a finite number doesn't spoil the total; it is just left out.
  const at = Number.isFinite(updatedAt) ? boundedNumber(updatedAt, 0, Number.MAX_SAFE_INTEGER, 0) : undefined
  return withoutAbsent<CharityProgress>({ ...said, ...total, updatedAt: at })
}

/** What fundraisers have raised, as their own pages said it last. */
export class CharityTotals {
  readonly #core: Pick<Core, 'api' | 'serviceClock'>
  readonly #extraLifeApi: Pick<ExtraLifeApi, 'totals'>
  readonly #extraLife = new CampaignTotals(LONGEST_EXTRA_LIFE_REST)
  readonly #tiltify = new CampaignTotals()

  constructor(core: Pick<Core, 'api' | 'serviceClock'>, extraLifeApi: Pick<ExtraLifeApi, 'totals'>) {
    this.#core = core
    this.#extraLifeApi = extraLifeApi
  }

  /** At once, from memory. A manual fundraiser has its total in its project. */
  read(goal: CharityGoal): CharityProgress {
    const asked = this.#requestOf(goal)
    if (typeof asked === 'string') return unavailable(asked)
    const { totals, request, campaignKey } = asked
    // Only Extra Life requests have a `campaignKey`; for Tiltify the field is absent, not
    // undefined.
    return { ...totals.read(request), ...(campaignKey && { campaignKey }) }
  }

  /** After the answer that is on its way, though never much later. */
  async check(goal: CharityGoal): Promise<CharityProgress> {
    const asked = this.#requestOf(goal)
    // The wait is only for the store to be renewed; the result comes from `read`, so both methods
    // answer in the same form.
    if (typeof asked !== 'string') await asked.totals.check(asked.request)
    return this.read(goal)
  }

  /** Or why there is nothing to ask for. */
  #requestOf(goal: CharityGoal): { totals: CampaignTotals; request: TotalsRequest; campaignKey?: string } | string {
    if (goal.kind === 'manual') return 'You enter the amounts of this fundraiser yourself.'
    if (goal.kind === 'tiltify') {
      // The trimmed reference is also the key of the store, so ' 42 ' and '42' share one total.
      const reference = goal.reference.trim()
      if (!reference) return 'Enter a Tiltify campaign link or ID.'
      return { totals: this.#tiltify, request: this.#tiltifyRequest(reference) }
    }
    try {
      const campaign = extraLifeTarget(goal)
      return { totals: this.#extraLife, request: this.#extraLifeRequest(campaign), campaignKey: campaign.key }
    } catch (error) {
      // What `extraLifeTarget` throws becomes a sentence, so that `read` answers with a status
      // where it would otherwise fail.
      return friendlyBridgeError(error, 'Invalid campaign.')
    }
  }

  #extraLifeRequest(campaign: ExtraLifeCampaign): TotalsRequest {
    return {
      key: campaign.key,
      connecting: 'Connecting to Extra Life…',
      ask: async () => {
        const { value } = await this.#extraLifeApi.totals(campaign)
        return parseExtraLifeProgress(value, Date.now(), campaign)
      },
      explain: (error) => explanationOf(error, 'Unable to refresh Extra Life. Retrying automatically.'),
    }
  }

  #tiltifyRequest(reference: string): TotalsRequest {
    return {
      key: reference,
      connecting: 'Connecting to Tiltify…',
      ask: async (known) => {
        const { updatedAt, ...total } = parseTiltifyProgress(
          await this.#core.api('charity/tiltify', { reference }),
          known,
        )
        // The time goes through `serviceClock.here` before it is kept, as it was stamped by the
        // service's clock. A time of 0 counts as absent.
        return { ...total, ...(updatedAt && { updatedAt: this.#core.serviceClock.here(updatedAt) }) }
      },
      explain: () => 'Unable to refresh Tiltify. Check your QIV connection; retrying automatically.',
    }
  }
}

import { createHash } from 'node:crypto'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { remembered } from '../../../base/core/remembered.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { CharityGoal } from '../../fundraiser/charity-goal.ts'
import type { DonorScrollerSettings } from '../../fundraiser/donor-scroller.ts'
import { extraLifeTarget } from '../../fundraiser/extra-life-campaign.ts'
import type { DonorHistoryState } from '../charity-progress.ts'
import { donorLines } from '../donor-lines.ts'
import type { DonationReading } from './donation-watch.ts'
import { type CharityDonation, donorNamed, parseCharityDonations } from './donations.ts'
import type { ExtraLifeApi } from './extra-life-api.ts'

const FULL_PAGE = 100
/** Also between two passes: whoever gives looks for their name. */
const BETWEEN_PAGES = 60_000
const MOST_HISTORIES = 16
/** More names than run over a stream in a whole evening. */
const MOST_DONORS = 5000

interface History {
  /** The newest first. */
  donors: readonly CharityDonation[]
  /** Rises with each new one. */
  changes: number
  status: DonorHistoryState['status']
  total: number
  /** A pass has reached the fundraiser's first donation: later ones only look for new donors. */
  isWhole: boolean
  /** How many donations this pass has read, and when it began. */
  offset: number
  began: number
  busy: boolean
  /** On the clock of `performance`. */
  nextAt: number
  lines: (asked: { changes: number; settings: DonorScrollerSettings; currency: string; judge: unknown }) => {
    version: string
    lines: string[]
  }
}

/** Answers those that were new. */
function takeNew(history: History, donations: readonly CharityDonation[]): CharityDonation[] {
  const known = new Set(history.donors.map(({ id }) => id))
  const found = donations.filter(({ id }) => !known.has(id))
  if (found.length > 0) {
    const newestFirst = [...found, ...history.donors].sort((one, other) => other.at - one.at)
    history.donors = newestFirst.slice(0, MOST_DONORS)
    history.changes += 1
  }
  return found
}

/** All donors of a fundraiser, read page by page while somebody shows them. */
export class ExtraLifeDonorHistory {
  readonly #api: Pick<ExtraLifeApi, 'donations'>
  readonly #words: Pick<StreamWords, 'name' | 'state'>
  readonly #histories = new Map<string, History>()
  /** Hears of each donor once, with the creator for whom they were read. */
  readonly found = new Listeners<{ owner: string; goal: CharityGoal; reading: DonationReading }>()

  constructor(api: Pick<ExtraLifeApi, 'donations'>, words: Pick<StreamWords, 'name' | 'state'>) {
    this.#api = api
    this.#words = words
  }

  /** At once, from memory. `version`: the lines that the asking page has. */
  read(owner: string, goal: CharityGoal, settings: DonorScrollerSettings, version: string): DonorHistoryState {
    const history = this.follow(owner, goal)
    const { status, changes, total } = history
    const now = history.lines({ changes, settings, currency: goal.currency, judge: this.#words.state })
    return { status, total, version: now.version, ...(now.version !== version && { lines: now.lines }) }
  }

  /** Reads on when it is time to: each page takes its turn, so donors are asked for before anybody sees them. */
  follow(owner: string, goal: CharityGoal): History {
    const history = this.#historyOf(owner, extraLifeTarget(goal).key)
    if (!history.busy && performance.now() >= history.nextAt) void this.#readPage(owner, goal, history)
    return history
  }

  #historyOf(owner: string, campaign: string): History {
    const key = JSON.stringify([owner, campaign])
    const known = this.#histories.get(key)
    if (known) return known
    const history: History = {
      donors: [],
      changes: 0,
      status: 'loading',
      total: 0,
      isWhole: false,
      offset: 0,
      began: 0,
      busy: false,
      nextAt: 0,
      lines: remembered(({ settings, currency }) => {
        const named = history.donors.map((donor) => ({ ...donor, name: this.#words.name(donorNamed(donor.name)) }))
        const lines = donorLines(named, settings, currency)
        const version = createHash('sha256')
          .update(JSON.stringify([key, lines]))
          .digest('hex')
          .slice(0, 16)
        return { version, lines }
      }),
    }
    this.#histories.set(key, history)
    forgetOldest(this.#histories, MOST_HISTORIES)
    return history
  }

  async #readPage(owner: string, goal: CharityGoal, history: History): Promise<void> {
    history.busy = true
    if (history.status !== 'partial') Object.assign(history, { offset: 0, began: Date.now() })
    try {
      const page = { offset: history.offset, until: history.began }
      const { value, at } = await this.#api.donations(extraLifeTarget(goal), page)
      const length = Array.isArray(value) ? value.length : 0
      const donations = takeNew(history, parseCharityDonations(value))
      void this.found.tell({ owner, goal, reading: { donations, at, here: Date.now() } })
      const found = donations.length
      history.offset += length
      history.total = history.isWhole ? history.total + found : history.offset
      const isOver = length < FULL_PAGE || (history.isWhole && found === 0)
      history.isWhole ||= isOver
      history.status = isOver ? 'complete' : 'partial'
    } catch {
      // The same page is asked for again.
    }
    history.nextAt = performance.now() + BETWEEN_PAGES
    history.busy = false
  }
}

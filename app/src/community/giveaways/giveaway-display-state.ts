import { isRecord, record, text } from '../../base/core/normalize.ts'
import type { Viewer } from '../../chat/chat-rules/viewer.ts'
import { accountsOf, entrantOf, LONGEST_NAME, LONGEST_PRIZE, shownName } from './giveaway-answers.ts'
import type { WheelLabelLayout } from './wheel-event.ts'
import { calculateWheelLabelLayouts } from './wheel-geometry.ts'

/** The names that have entered so far. */
export interface OpenWheel {
  /** One for each entry. */
  slices: string[]
  /** How many entries the service left off the wheel. */
  hiddenNames: number
  labelLayouts: WheelLabelLayout[]
  /** Who they are. Pages get the names alone. */
  viewers?: Viewer[]
}

/** What the stream shows while viewers can enter. Empty when nothing is to be seen. */
export interface GiveawayDisplay {
  keyword?: string
  prizeName?: string
  openWheel?: OpenWheel
}

const MOST_SLICES = 500
const FRESH_MS = 5000

export function openWheelDisplay(value: unknown): OpenWheel | undefined {
  if (!isRecord(value) || !Array.isArray(value.slices)) return undefined
  const { slices } = value
  const isName = (name: unknown) => typeof name === 'string' && name.length >= 1 && name.length <= LONGEST_NAME
  if (slices.length < 1 || slices.length > MOST_SLICES || !slices.every(isName)) return undefined
  const hidden = Number(value.hiddenNames)
  return {
    slices: slices.map(shownName),
    hiddenNames: Number.isSafeInteger(hidden) && hidden > 0 ? hidden : 0,
    labelLayouts: calculateWheelLabelLayouts(slices.length),
  }
}

/** Whether viewers can enter now, by the service's state of the giveaway. */
export function isCollecting(state: unknown): boolean {
  const { status, recoveryRequired } = record(record(state).giveaway)
  return status === 'collecting' && !recoveryRequired
}

function displayOf(state: unknown): GiveawayDisplay {
  if (!isCollecting(state)) return {}
  const { giveaway, openWheel } = record(state)
  const { entryMode, keyword, prizeName } = record(giveaway)
  const wheel = openWheelDisplay(openWheel)
  const accounts = accountsOf(record(openWheel).accounts, wheel?.slices ?? [])
  const viewers = wheel?.slices.map((name, place) => entrantOf(name, accounts?.[place]))
  return {
    ...(entryMode !== 'manual' &&
      text(keyword, Infinity) && { keyword: text(keyword, Infinity), prizeName: text(prizeName, LONGEST_PRIZE) }),
    ...(wheel && { openWheel: { ...wheel, viewers: viewers! } }),
  }
}

/**
 * What the service says of the giveaway that is open, for browser sources that ask over and over. In any doubt it is
 * nothing: a giveaway that has ended must not call for entries.
 */
export class GiveawayDisplayState {
  readonly #load: () => Promise<unknown>
  #creatorId = ''
  #freshUntil = 0
  #display: GiveawayDisplay = {}
  #loading: Promise<void> | undefined

  constructor(load: () => Promise<unknown>) {
    this.#load = load
  }

  /** Never fails. */
  async read(creatorId: string): Promise<GiveawayDisplay> {
    if (creatorId !== this.#creatorId) {
      this.clear()
      this.#creatorId = creatorId
    }
    if (!creatorId) return {}
    if (performance.now() >= this.#freshUntil) {
      this.#loading ??= this.#begin()
      await this.#loading
    }
    return this.known(creatorId)
  }

  /** What was heard last, without waiting for anything newer. */
  known(creatorId: string): GiveawayDisplay {
    return this.#creatorId === creatorId ? this.#display : {}
  }

  /** The next reader hears what the service says then. An answer that is on its way is dropped. */
  clear(): void {
    this.#freshUntil = 0
    this.#display = {}
    this.#loading = undefined
  }

  #begin(): Promise<void> {
    const answered = async (): Promise<GiveawayDisplay> => displayOf(await this.#load())
    const loading = answered()
      .catch(() => ({}))
      .then((display) => {
        if (this.#loading !== loading) return
        this.#display = display
        this.#freshUntil = performance.now() + FRESH_MS
        this.#loading = undefined
      })
    return loading
  }
}

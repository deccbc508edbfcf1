/*
 * Keeps edited thank-you texts by creator, recap and destination, in memory and, where it works,
 * in page storage. Both use the same JSON key: reading tries memory first, and forgetting parses
 * the keys back into places to choose which go.
 */
import { text } from '../../../base/core/normalize.ts'
import type { ThanksDestination } from '../bridge.ts'
import type { StreamRecap } from '../stream-recap.ts'
import { LONGEST_THANKS } from '../stream-thanks.ts'

const MARK = 'qiv-supporter-thanks'

export interface DraftPlace {
  creatorId: string
  recapId: string
  destination: ThanksDestination
}

/**
 * Page storage also holds keys of other features. One that doesn't parse or lacks the mark gives
 * an empty place, which matches no creator and so is left alone.
 */
function placeOf(key: string): Partial<DraftPlace> {
  try {
    const [mark, creatorId, recapId, destination] = JSON.parse(key)
    return mark === MARK ? { creatorId, recapId, destination } : {}
  } catch {
    return {}
  }
}

/** The thank-yous that the creator has edited. They outlast the window, where page storage lets them. */
export class ThanksDrafts {
  readonly #drafts = new Map<string, string>()
  readonly #reach: () => Storage

  constructor(reach: () => Storage = () => localStorage) {
    this.#reach = reach
  }

  #key({ creatorId, recapId, destination }: DraftPlace): string {
    return JSON.stringify([MARK, creatorId, recapId, destination])
  }

  #try<Value>(use: (storage: Storage) => Value): Value | undefined {
    try {
      // Storage is reached inside the try because merely touching localStorage can throw.
      return use(this.#reach())
    } catch {
      // Page storage may be refused or full.
      return undefined
    }
  }

  read(place: DraftPlace): string | undefined {
    const key = this.#key(place)
    // A missing item comes back as null and is turned into undefined. An empty draft still counts
    // as a draft, since only null and undefined fall through.
    const draft = this.#drafts.get(key) ?? this.#try((storage) => storage.getItem(key)) ?? undefined
    return draft === undefined ? undefined : text(draft, LONGEST_THANKS)
  }

  write(place: DraftPlace, draft: string): void {
    const key = this.#key(place)
    this.#drafts.set(key, draft)
    this.#try((storage) => storage.setItem(key, draft))
  }

  forget(creatorId: string, recapId: string, destination?: ThanksDestination): void {
    const isGone = (place: Partial<DraftPlace>) =>
      place.recapId === recapId && (destination === undefined || place.destination === destination)
    this.#forgetAll(creatorId, isGone)
  }

  /** Reports are kept for a month, and the page storage has room for little more than their drafts. */
  keepOnly(recaps: readonly Pick<StreamRecap, 'id' | 'creatorId'>[]): void {
    const creatorId = recaps[0]?.creatorId
    const known = new Set(recaps.map(({ id }) => id))
    // An empty list names no creator, so nothing is forgotten. Otherwise the first recap's creator
    // stands for the whole list.
    if (creatorId) this.#forgetAll(creatorId, ({ recapId = '' }) => !known.has(recapId))
  }

  #forgetAll(creatorId: string, isGone: (place: Partial<DraftPlace>) => boolean): void {
    const goes = (key: string) => {
      const place = placeOf(key)
      return place.creatorId === creatorId && isGone(place)
    }
    for (const key of [...this.#drafts.keys()].filter(goes)) this.#drafts.delete(key)
    this.#try((storage) => {
      // Object.keys takes the list before anything is removed, so removals can't make the loop
      // skip a key.
      for (const key of Object.keys(storage).filter(goes)) storage.removeItem(key)
    })
  }
}

import { text } from '../../../base/core/normalize.ts'
import type { ThanksDestination } from '../bridge.ts'
import { LONGEST_THANKS } from '../stream-thanks.ts'

const MARK = 'qiv-supporter-thanks'

export interface DraftPlace {
  creatorId: string
  recapId: string
  destination: ThanksDestination
}

function isOf(key: string, wanted: readonly string[]): boolean {
  try {
    const parts: unknown = JSON.parse(key)
    return Array.isArray(parts) && wanted.every((part, index) => parts[index] === part)
  } catch {
    return false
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
      return use(this.#reach())
    } catch {
      // Page storage may be refused or full.
      return undefined
    }
  }

  read(place: DraftPlace): string | undefined {
    const key = this.#key(place)
    const draft = this.#drafts.get(key) ?? this.#try((storage) => storage.getItem(key)) ?? undefined
    return draft === undefined ? undefined : text(draft, LONGEST_THANKS)
  }

  write(place: DraftPlace, draft: string): void {
    const key = this.#key(place)
    this.#drafts.set(key, draft)
    this.#try((storage) => storage.setItem(key, draft))
  }

  forget(creatorId: string, recapId: string, destination?: ThanksDestination): void {
    const wanted = [MARK, creatorId, recapId, ...(destination ? [destination] : [])]
    for (const key of [...this.#drafts.keys()]) if (isOf(key, wanted)) this.#drafts.delete(key)
    this.#try((storage) => {
      const keys = Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? '')
      for (const key of keys) if (isOf(key, wanted)) storage.removeItem(key)
    })
  }
}

import {
  type TavrinLook,
  tavrinAccessories,
  tavrinCharacters,
  tavrinColors,
  tavrinFinishes,
} from '@qiv/events/crowd/tavrin-looks'
import { forgetOldest } from '../../base/core/forget-oldest.ts'
import { isCount, isRecord, withoutAbsent } from '../../base/core/normalize.ts'
import { isPlatform } from '../../base/core/platforms.ts'

/** The creator is one person in all chats. */
export const creatorTavrinKey = 'creator:self'

export const rememberLimit = 5000
export const rememberDays = 365
const DAY = 86_400_000
const LONGEST_KEY = 250
const LONGEST_ON_STAGE = 10_000_000_000

/** A look that a viewer had. It holds no name and nothing of what they wrote. */
export interface RememberedViewer extends TavrinLook {
  /** Milliseconds on stage. Growing begins anew with every stream, so this app writes 0. */
  elapsed: number
  lastSeen: number
}

export interface RememberedEntry extends RememberedViewer {
  key: string
}

const isOneOf = (values: readonly unknown[], value: unknown) => value === undefined || values.includes(value)

/** One entry of a saved or downloaded list; nothing where it can't be trusted. */
export function rememberedTavrin(value: unknown): RememberedViewer | undefined {
  if (!isRecord(value)) return undefined
  const { character, color, accessory, finish, roaming, elapsed, lastSeen } = value
  const isLook =
    tavrinCharacters.includes(character as TavrinLook['character']) &&
    isOneOf(tavrinColors, color) &&
    isOneOf(tavrinAccessories, accessory) &&
    isOneOf(tavrinFinishes, finish) &&
    isOneOf([true, false], roaming)
  if (!isLook || !isCount(elapsed) || elapsed > LONGEST_ON_STAGE || !isCount(lastSeen)) return undefined
  return withoutAbsent({ character, color, accessory, finish, roaming, elapsed, lastSeen }) as RememberedViewer
}

/** Only accounts that a platform vouches for. A name that was merely seen on a page proves nobody. */
export function rememberableKey(key: string): boolean {
  if (key === creatorTavrinKey) return true
  const colon = key.indexOf(':')
  return isPlatform(key.slice(0, colon)) && colon + 1 < key.length && key.length <= LONGEST_KEY
}

/** How viewers looked last, in the order in which they were remembered. */
export class RememberedLooks {
  readonly #looks = new Map<string, RememberedViewer>()
  #changed = false

  get(key: string): RememberedViewer | undefined {
    return this.#looks.get(key)
  }

  list(): RememberedEntry[] {
    return Array.from(this.#looks, ([key, look]) => ({ key, ...look }))
  }

  /** Whether anything changed since this was last asked. */
  takeChange(): boolean {
    const changed = this.#changed
    this.#changed = false
    return changed
  }

  keep(key: string, look: TavrinLook, lastSeen: number, now: number): void {
    if (!rememberableKey(key)) return
    this.#looks.delete(key)
    this.#looks.set(key, { ...look, elapsed: 0, lastSeen: Math.round(lastSeen) })
    this.#changed = true
    // Somebody has just chatted, so the time is the service's. When a file is read it may still be a guess.
    for (const [known, { lastSeen: seen }] of this.#looks) {
      if (now - seen > rememberDays * DAY) this.#looks.delete(known)
    }
    forgetOldest(this.#looks, rememberLimit)
  }

  /** What the creator wore on one platform is theirs on all, unless they have chosen since. */
  adopt(account: string): void {
    const look = this.#looks.get(account)
    if (!look || this.#looks.has(creatorTavrinKey)) return
    this.#looks.set(creatorTavrinKey, look)
    this.#changed = true
  }

  /** Adds a saved or downloaded list. The newer copy of a look stays. Answers how many were taken. */
  merge(entries: unknown): number {
    let taken = 0
    for (const entry of Array.isArray(entries) ? entries.slice(0, rememberLimit) : []) {
      const look = rememberedTavrin(entry)
      const key: unknown = look && entry.key
      if (!look || typeof key !== 'string' || !rememberableKey(key)) continue
      if ((this.#looks.get(key)?.lastSeen ?? -1) >= look.lastSeen) continue
      this.#looks.set(key, look)
      taken += 1
    }
    if (taken > 0) this.#changed = true
    const longestUnseen = [...this.#looks].sort(([, one], [, other]) => one.lastSeen - other.lastSeen)
    for (const [key] of longestUnseen.slice(0, -rememberLimit)) this.#looks.delete(key)
    return taken
  }

  forget(): void {
    this.#looks.clear()
    this.#changed = false
  }
}

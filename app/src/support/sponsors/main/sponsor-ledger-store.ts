import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { type InTurn, inTurn } from '../../../base/core/in-turn.ts'
import type { JsonFiles } from '../../../base/core/main/index.ts'
import {
  newSponsorLedger,
  type SponsorLedger,
  sponsorLedgerSizeLimit,
  validateSponsorLedger,
} from '../sponsor-ledger.ts'

const unreadable = 'Could not read saved sponsor totals. Existing files were left unchanged.'
const tooLarge = 'Saved sponsor totals exceed their safety limit. Existing totals were kept.'
const MOST_HELD = 5

/** Leaves out the oldest streams where the file would become too large to be read again; never a goal. */
function fitting(ledger: SponsorLedger): SponsorLedger {
  const size = (value: unknown) => Buffer.byteLength(JSON.stringify(value))
  let over = size(ledger) - sponsorLedgerSizeLimit
  let dropped = 0
  while (over > 0 && dropped < ledger.streams.length - 1) {
    over -= size(ledger.streams[dropped]) + 1
    dropped += 1
  }
  if (over > 0) throw new Error(tooLarge)
  return { ...ledger, streams: ledger.streams.slice(dropped) }
}

/**
 * The one reader and writer of creators' sponsor ledgers. While a file can't be read, every reading and change fails, and
 * its bytes stay: sponsors pay for these numbers, and nobody may take them for 0.
 */
export class SponsorLedgerStore {
  readonly #files: Pick<JsonFiles, 'read' | 'writeCompact'>
  readonly #fileOf: (creatorId: string) => string
  readonly #held = new Map<string, SponsorLedger>()
  readonly #inTurn: InTurn = inTurn()

  constructor(files: Pick<JsonFiles, 'read' | 'writeCompact'>, fileOf: (creatorId: string) => string) {
    this.#files = files
    this.#fileOf = fileOf
  }

  /** What is known now, without waiting for changes. Not to be altered. */
  async snapshot(creatorId: string): Promise<SponsorLedger> {
    return this.#held.get(creatorId) ?? this.get(creatorId)
  }

  /** After every change that was asked for. Not to be altered. */
  get(creatorId: string): Promise<SponsorLedger> {
    return this.#inTurn(() => this.#load(creatorId))
  }

  /** `check` throws to stop a change, at the latest right before the file is replaced. */
  update<Result>(
    creatorId: string,
    change: (ledger: SponsorLedger) => Result,
    check: () => void = () => {},
  ): Promise<Result> {
    return this.#inTurn(async () => {
      check()
      const saved = await this.#load(creatorId)
      const edited = structuredClone(saved)
      const result = change(edited)
      const next = fitting(validateSponsorLedger(edited))
      if (JSON.stringify(next) !== JSON.stringify(saved)) {
        await this.#files.writeCompact(this.#fileOf(creatorId), next, check)
        this.#hold(creatorId, next)
      }
      return result
    })
  }

  async #load(creatorId: string): Promise<SponsorLedger> {
    const held = this.#held.get(creatorId)
    if (held) return held
    const { state, value } = await this.#files.read(this.#fileOf(creatorId), { largest: sponsorLedgerSizeLimit })
    if (state === 'unreadable') throw new Error(unreadable)
    const ledger = state === 'read' ? this.#understood(value) : newSponsorLedger()
    this.#hold(creatorId, ledger)
    return ledger
  }

  #understood(value: unknown): SponsorLedger {
    try {
      return validateSponsorLedger(value)
    } catch {
      throw new Error(unreadable)
    }
  }

  #hold(creatorId: string, ledger: SponsorLedger): void {
    keepNewest(this.#held, creatorId, ledger, MOST_HELD)
  }
}

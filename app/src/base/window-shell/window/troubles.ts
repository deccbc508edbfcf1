import {
  type BridgeStatus,
  type TroubleField,
  type TroubleLoss,
  troubleFields,
  troubleLosses,
} from '../../core/status.ts'

/** The one press that helps against a trouble. */
export interface TroubleMend {
  action: string
  mend(): unknown
}

/** Something that keeps the app from its work, told wherever the creator is for as long as it lasts. */
export interface Trouble {
  sentence: string
  /** What it costs the creator and their viewers. The worst is told first. */
  loses: TroubleLoss
  /** What the header offers beside the sentence. */
  mend?: TroubleMend
  /** News that isn't true meanwhile. */
  denies?: string
  /** The open page says it too, beside what mends it. The header's line needn't repeat it there. */
  onPage?: boolean
  /** The same of the narrow window beside a game, which shows no page. */
  besideGame?: boolean
}

export type TroubleSource = (status: BridgeStatus) => Trouble | undefined

/** What is wrong now, from every feature, the gravest first. Of two that cost the same, the one that was provided first. */
export class Troubles {
  readonly #sources: TroubleSource[] = []

  provide(source: TroubleSource): void {
    this.#sources.push(source)
  }

  of(status: BridgeStatus): Trouble[] {
    const stated = Object.keys(troubleFields).map((field) => {
      const name = field as TroubleField
      return { sentence: status[name], loses: troubleFields[name] }
    })
    const provided = this.#sources.map((read) => read(status)).filter((trouble) => trouble !== undefined)
    // A feature of the window knows more of one that the main process stated: what mends it, and which page says it.
    const known = new Set(provided.map(({ sentence }) => sentence))
    return [...stated.filter(({ sentence }) => !known.has(sentence)), ...provided]
      .filter(({ sentence }) => sentence !== '')
      .toSorted((a, b) => troubleLosses.indexOf(a.loses) - troubleLosses.indexOf(b.loses))
  }
}

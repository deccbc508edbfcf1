import { randomUUID } from 'node:crypto'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { ClarificationCode } from '../../design-requests/design-clarification.ts'
import type { CreatorDesignField } from '../../design-requests/frame-request.ts'
import type { LocalDesignReceipt } from '../../overlay-projects/bridge.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import type { LocalDesignPreview } from '../bridge.ts'
import { type LocalDesignSelector, localDesignProposal, localDesignScene, reviewLocalDesign } from '../frame-policy.ts'

/** Who is signed in. `session` is another object after every change of the account. */
export interface LocalDesignIdentity {
  creatorId: string
  session: unknown
  /** This account may use the frame designer now. */
  eligible: boolean
}

interface Turn {
  prompt: string
  response: string
}

const MOST_TURNS = 8
const LARGEST_TURNS = 65_536
const ANSWERED_WITHIN = 120_000

const sizeOf = (turns: readonly Turn[]) => Buffer.byteLength(JSON.stringify(turns))

/** One frame under review. Nothing of it is ever kept on disk. */
export class LocalDesignReview {
  readonly id: string = randomUUID()
  readonly owner: LocalDesignIdentity
  readonly selector: LocalDesignSelector
  readonly saved: OverlayStudioConfig
  readonly baseline: string
  draft: OverlayStudioScene
  /** Of the latest preview. */
  receipt: LocalDesignReceipt | undefined
  #turns: readonly Turn[] = []
  #question: { field: CreatorDesignField; expiresAt: number } | undefined

  constructor(owner: LocalDesignIdentity, selector: LocalDesignSelector, saved: OverlayStudioConfig) {
    this.owner = { ...owner }
    this.selector = selector
    this.saved = saved
    this.baseline = JSON.stringify(saved)
    this.draft = localDesignScene(saved, selector)
  }

  get size(): { turns: number; bytes: number } {
    return { turns: this.#turns.length, bytes: sizeOf(this.#turns) }
  }

  belongsTo({ creatorId, session }: LocalDesignIdentity): boolean {
    return creatorId === this.owner.creatorId && session === this.owner.session
  }

  /** The next request may answer with a bare value. */
  asks(code: ClarificationCode, field: CreatorDesignField | undefined): { clarification: ClarificationCode } {
    if (field) this.#question = { field, expiresAt: steadyNow() + ANSWERED_WITHIN }
    return { clarification: code }
  }

  /** What was asked last. It is asked no longer, whatever the answer is. */
  takeQuestion(): CreatorDesignField | undefined {
    const question = this.#question
    this.#question = undefined
    return question && question.expiresAt > steadyNow() ? question.field : undefined
  }

  /** Takes a change into the draft. */
  preview(prompt: string, response: string, source: LocalDesignPreview['source']): LocalDesignPreview {
    const { target } = this.selector
    const draft = reviewLocalDesign(response, this.draft, target)
    if (JSON.stringify(draft) === JSON.stringify(this.draft))
      throw new Error('The preview already matches, or the request is unsupported.')
    this.draft = draft
    const receipt = { reviewId: this.id, proposalId: randomUUID() }
    this.receipt = receipt
    let turns = [...this.#turns, { prompt, response }]
    while (turns.length > MOST_TURNS || sizeOf(turns) > LARGEST_TURNS) turns = turns.slice(1)
    this.#turns = turns
    return { receipt: { ...receipt }, proposal: localDesignProposal(draft, target), source }
  }
}

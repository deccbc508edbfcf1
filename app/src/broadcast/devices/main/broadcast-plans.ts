import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { OverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { BroadcastOwner } from '../../shared/main/index.ts'
import type { BroadcastPlan } from '../broadcast-plan.ts'
import { createBroadcastPlan } from './create-plan.ts'

const MOST_PLANS = 4

export interface BroadcastPlansOptions {
  owner: Pick<BroadcastOwner, 'sender' | 'checkOf' | 'changed'>
  /** The creator's projects as they are saved. */
  loadProjects(creatorId: string): Promise<OverlayStudioConfig>
}

/** What the present creator has prepared. Streams, recordings and previews are made of the same plans. */
export class BroadcastPlans {
  readonly prepared = new Listeners<BroadcastPlan>()
  readonly #options: BroadcastPlansOptions
  readonly #plans = new Map<string, BroadcastPlan>()

  constructor(options: BroadcastPlansOptions) {
    this.#options = options
    options.owner.changed.add(() => this.#plans.clear())
  }

  /** In the order in which they were first prepared. */
  get list(): readonly BroadcastPlan[] {
    return [...this.#plans.values()]
  }

  /** `choice` is what the window asked for. The same projects, unchanged, come to the same plan again. */
  async prepare(choice: unknown): Promise<BroadcastPlan> {
    const { owner, loadProjects } = this.#options
    const sender = owner.sender()
    const check = owner.checkOf(sender, 'Creator changed while loading scenes.')
    const config = await loadProjects(sender.creatorId)
    check()
    const plan = createBroadcastPlan(sender.creatorId, config, choice)
    this.#plans.set(plan.id, plan)
    forgetOldest(this.#plans, MOST_PLANS)
    void this.prepared.tell(structuredClone(plan))
    return structuredClone(plan)
  }

  /** A copy of the plan, or the sentence that says what to do first. */
  get(planId: unknown, missing = 'Prepare saved scenes before preparing graphics.'): BroadcastPlan {
    this.#options.owner.sender()
    const plan = this.#plans.get(planId as string)
    if (!plan) throw new Error(missing)
    return structuredClone(plan)
  }
}

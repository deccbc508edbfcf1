import { CreatorDesignClarification } from '../../design-requests/design-clarification.ts'
import type { OverlayDesignContext, OverlayDesignGenerator } from '../../design-requests/design-generator.ts'
import { createOverlayDesignSession, type OverlayDesignSession } from '../../design-requests/design-session.ts'
import type { LocalDesignReceipt } from '../../overlay-projects/bridge.ts'
import { reviewOverlayDesignProposal } from '../../overlay-projects/overlay-design-proposal.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import type { FrameDesignerBridge } from '../bridge.ts'
import type { LocalDesignSelector, LocalDesignTarget } from '../frame-policy.ts'

/** The open project, and what is selected in it. */
export interface LocalDesignContext extends OverlayDesignContext {
  projectId: string
  format: LocalDesignSelector['format']
  /** Nothing while something else than a frame is selected. */
  target: LocalDesignTarget | null
  /** Everything in the editor is saved, and nothing is on its way. */
  clean: boolean
}

export interface LocalDesignSessionOptions {
  client: Pick<
    FrameDesignerBridge,
    'localDesignOpen' | 'localDesignRequest' | 'localDesignCancel' | 'localDesignDispose'
  >
  current(): LocalDesignContext
  preserve(baseline: OverlayDesignContext): Promise<boolean>
  /** Fails unless the draft is surely saved. */
  save(draft: OverlayStudioScene, receipt: LocalDesignReceipt): Promise<void>
}

const moved = 'Your local design context changed. Reopen the selected frame.'

/** One review of the selected frame. The main process keeps the draft that counts; this one is drawn and compared. */
export function createLocalDesignIntentSession({ client, current, preserve, save }: LocalDesignSessionOptions): {
  session: OverlayDesignSession
  open(): Promise<void>
  /** Throws once the editor shows something else than the review is about. */
  valid(): void
} {
  const began = JSON.stringify(current())
  let reviewId: string | undefined
  let receipt: LocalDesignReceipt | undefined
  let requests = 0
  /** A change was answered after it had been cancelled: the main process has it, and this draft doesn't. */
  let behind = false

  function createGenerator(draft: () => OverlayDesignContext): OverlayDesignGenerator {
    return {
      async generate(prompt) {
        if (!reviewId) throw new Error(moved)
        requests += 1
        const request = requests
        const answer = await client.localDesignRequest({ reviewId, prompt })
        if ('clarification' in answer) throw new CreatorDesignClarification(answer.clarification)
        behind = request !== requests
        const { scene } = draft()
        const review = reviewOverlayDesignProposal(answer.proposal, scene, JSON.stringify(scene))
        receipt = answer.receipt
        return { read: () => structuredClone(review) }
      },
      cancel() {
        requests += 1
        if (reviewId) void client.localDesignCancel(reviewId).catch(() => {})
      },
      dispose() {
        if (reviewId) void client.localDesignDispose(reviewId).catch(() => {})
        reviewId = undefined
      },
    }
  }

  const session = createOverlayDesignSession({
    current,
    createGenerator,
    async preserve(baseline) {
      if (behind) throw new Error(moved)
      return preserve(baseline)
    },
    save: (draft) => save(draft, receipt!),
  })
  return {
    session,
    async open() {
      const { projectId, format, target, revision } = current()
      if (!target) throw new Error(moved)
      const opened = await client.localDesignOpen({ projectId, format, target, revision })
      reviewId = opened.reviewId
    },
    valid() {
      const context = current()
      if (!context.allowed || JSON.stringify(context) !== began) throw new Error(moved)
    },
  }
}

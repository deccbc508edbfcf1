/*
 * Keeps a short list of design reviews in memory, each tied to a sign-in and to the project as it
 * was saved when the review opened. A caller opens a review, may generate designs in it as often
 * as needed, and at last consumes it right before saving. Sign-in and saved project are checked
 * again in generate and in consume, since both can change while something is awaited. The answer
 * to generate is a proposal as text; the project itself isn't written here.
 */
import { randomUUID } from 'node:crypto'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import {
  type OverlayDesignProposal,
  type OverlayDesignReview,
  prepareOverlayDesignRequest,
  reviewOverlayDesignProposal,
} from '../../overlay-projects/overlay-design-proposal.ts'
import type { OverlayStudioScene } from '../../overlay-projects/overlay-project.ts'
import { completeOverlayWidgets } from '../../overlay-projects/overlay-starters.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import {
  createOverlayDesignGenerator,
  OverlayDesignGenerationError,
  type OverlayDesignProvider,
} from '../design-generator.ts'

export interface DesignIdentity {
  creatorId: string
  /** Another object after every change of the sign-in. */
  session: object | undefined
  administrator: boolean
}

export interface InternalDesignOptions {
  enabled(): boolean
  identity(): DesignIdentity
  load(): Promise<OverlayStudioConfig>
  provider: OverlayDesignProvider
}

export interface InternalDesignBridge {
  available(): boolean
  open(projectId: string): Promise<string>
  generate(id: string, prompt: string, draft: unknown): Promise<string>
  cancel(id: string): void
  /** Confirms a review right before its project is saved, and uses it up. */
  consume(id: string): Promise<void>
}

interface Review {
  /**
   * Taken when the review opens, and compared with the present sign-in at later calls.
   */
  identity: DesignIdentity
  project: OverlayStudioScene
  /** The project as text. */
  baseline: string
  /**
   * Belongs to the latest run and is replaced by the next, so a cancelled review can still
   * generate again.
   */
  running: AbortController
}

const texts = {
  unavailable: 'The internal design preview is unavailable.',
  unknown: 'Choose an existing overlay project.',
  changed: 'Your account or this design review changed. Open a new one.',
  saved: 'The saved project changed since this design review began. Open a new one.',
} as const

/**
 * A review that is no longer in the list is refused with the same text as one that was used up.
 */
const MOST_REVIEWS = 20

/** What a review changes, in the form in which it was asked for. */
function proposalOf({ scene, themeChanged, changedWidgetIds }: OverlayDesignReview): OverlayDesignProposal {
  // Runs the reviewed scene through the same preparation as a request, then keeps the changed
  // widgets only. The theme is named only if it changed.
  const { request } = prepareOverlayDesignRequest(scene)
  const { canvasFormat, theme } = request
  const widgets = request.widgets.filter(({ id }) => changedWidgetIds.includes(id))
  return { version: 1, canvasFormat, ...(themeChanged && { theme }), widgets }
}

/** Lets the window ask a model for designs. It saves nothing, and trusts neither the window nor the model. */
export function createInternalDesignBridge(options: InternalDesignOptions): InternalDesignBridge {
  const { enabled, identity, load, provider } = options
  const reviews = new Map<string, Review>()

  function available(): boolean {
    const { creatorId, administrator } = identity()
    return enabled() && creatorId !== '' && administrator
  }

  function isSignedIn(owner: DesignIdentity): boolean {
    const { creatorId, session } = identity()
    // Both must match: the same creator signing in again has another session object, and older
    // reviews end.
    return owner.creatorId === creatorId && owner.session === session
  }

  // Unknown, used up and opened under another sign-in all get the same answer.
  function reviewOf(id: string): Review {
    const review = reviews.get(id)
    if (!review || !isSignedIn(review.identity)) throw new Error(texts.changed)
    return review
  }

  async function savedProject(id: string): Promise<OverlayStudioScene | undefined> {
    const project = (await load()).scenes.find((scene) => scene.id === id)
    // Filled up in the same way at opening and at checking; otherwise the two texts could differ
    // without any change to the project.
    return project && completeOverlayWidgets(project)
  }

  async function checkSaved({ project, baseline }: Review): Promise<void> {
    // Compares the whole project as text. A project that was deleted gives undefined, which
    // doesn't match either.
    if (JSON.stringify(await savedProject(project.id)) !== baseline) throw new Error(texts.saved)
  }

  return {
    available,
    async open(projectId) {
      if (!available()) throw new Error(texts.unavailable)
      // Read before the project is awaited, so a sign-in that changes meanwhile leaves a review
      // that its new creator can't use.
      const owner = identity()
      const project = await savedProject(projectId)
      if (!project) throw new Error(texts.unknown)
      const id = randomUUID()
      reviews.set(id, { identity: owner, project, baseline: JSON.stringify(project), running: new AbortController() })
      forgetOldest(reviews, MOST_REVIEWS)
      return id
    },
    async generate(id, prompt, draft) {
      const review = reviewOf(id)
      if (!available()) throw new Error(texts.unavailable)
      // Puts the window's draft through the same check as a design proposal. It runs before the
      // abort, so a refused draft doesn't stop a run that is under way.
      const { scene } = reviewOverlayDesignProposal(JSON.stringify(draft), review.project, review.baseline)
      // One run per review: a new request ends the one before.
      review.running.abort()
      const running = new AbortController()
      review.running = running
      await checkSaved(review)
      // A cancel or a newer request may have come while the project was read; the model is then
      // not asked at all.
      if (running.signal.aborted) throw new OverlayDesignGenerationError('cancelled')
      const { creatorId } = review.identity
      // A function and not a value, so that access and sign-in are worked out afresh when the
      // generator asks.
      const current = () => {
        const allowed = available() && isSignedIn(review.identity)
        return { creatorId, sessionId: id, revision: 0, allowed, scene }
      }
      const generator = createOverlayDesignGenerator({ current, provider })
      const result = await generator.generate(prompt, running.signal)
      return JSON.stringify(proposalOf(result.read()))
    },
    // An unknown id is passed over. The review itself stays open.
    cancel: (id) => reviews.get(id)?.running.abort(),
    async consume(id) {
      const review = reviewOf(id)
      await checkSaved(review)
      // Looks again after the wait, because the sign-in may have changed or another call may have
      // used the review. Nothing is awaited between this and the delete, so of two calls at the
      // same time only one succeeds.
      reviewOf(id)
      reviews.delete(id)
    },
  }
}

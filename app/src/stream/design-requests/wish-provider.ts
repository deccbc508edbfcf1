import type { DesignWidgetId, OverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'
import type { OverlayDesignPrompt, OverlayDesignProvider } from './design-generator.ts'
import { exactDesign } from './exact-design.ts'
import { UnclearWish } from './wish-clauses.ts'
import { readWishes, type Wished } from './wishes.ts'

/**
 * Designs by what the creator's words say: a complete command to the letter, and else by the phrasebook. Only a wish that
 * isn't clear goes on to the model; without one, the creator hears what was unclear.
 */
export function createWishProvider(model?: OverlayDesignProvider): OverlayDesignProvider {
  /** What "it" means in the next wish. */
  let about: readonly DesignWidgetId[] = []
  /** The layout before the first wish. */
  let first: OverlayDesignRequest | undefined

  function read(prompt: string, request: OverlayDesignRequest, original: OverlayDesignRequest): Wished {
    const exact = exactDesign(prompt, request)
    return exact
      ? { proposal: exact, about: exact.widgets.map(({ id }) => id) }
      : readWishes(prompt, request, about, original)
  }

  function design({ prompt, request }: OverlayDesignPrompt): Uint8Array | undefined {
    first ??= request
    try {
      const wished = read(prompt, request, first)
      about = wished.about
      return new TextEncoder().encode(JSON.stringify(wished.proposal))
    } catch (error) {
      if (model && error instanceof UnclearWish) return undefined
      throw error
    }
  }

  return {
    async *stream(asked) {
      const designed = design(asked)
      if (designed) yield designed
      else yield* model!.stream(asked)
    },
  }
}

import { type DesignWidgetId, prepareOverlayDesignRequest } from '../overlay-projects/overlay-design-proposal.ts'
import {
  createOverlayDesignGenerator,
  type OverlayDesignGenerator,
  type OverlayDesignGeneratorOptions,
  type OverlayDesignProvider,
} from './design-generator.ts'
import { UnclearWish } from './wish-clauses.ts'
import { readWishes, type Wished } from './wishes.ts'

/**
 * Designs by what the creator's words say. Only a wish that isn't clear goes on to the model, where there is one; without
 * one, the creator hears what was unclear.
 */
export function createWishGenerator(
  { current }: Pick<OverlayDesignGeneratorOptions, 'current'>,
  model: OverlayDesignProvider | undefined,
): OverlayDesignGenerator {
  let about: readonly DesignWidgetId[] = []

  /** Nothing when the model has to be asked. */
  function read(prompt: string): Wished | undefined {
    try {
      return readWishes(prompt, prepareOverlayDesignRequest(current().scene).request, about)
    } catch (error) {
      if (model && error instanceof UnclearWish) return undefined
      throw error
    }
  }

  let wished: Wished | undefined
  const provider: OverlayDesignProvider = {
    async *stream(asked) {
      if (wished) yield new TextEncoder().encode(JSON.stringify(wished.proposal))
      else yield* model!.stream(asked)
    },
  }
  const generator = createOverlayDesignGenerator({ current, provider })
  return {
    ...generator,
    async generate(prompt, signal) {
      const understood = read(prompt)
      wished = understood
      const result = await generator.generate(prompt, signal)
      about = understood?.about ?? about
      return result
    },
  }
}

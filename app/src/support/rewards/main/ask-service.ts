import { ApiRequestError, type Core, isForeignPage, type Said } from '../../../base/core/main/index.ts'
import { text } from '../../../base/core/normalize.ts'
import type { ServiceAnswer, ServicePath, ServiceRequest } from '../../../base/core/service-contract.ts'

const LIMIT = 10_000
const LONGEST_SENTENCE = 1000

/** What the creator reads when a request goes wrong. */
export interface ServiceWords {
  unpaired: string
  /** Nobody knows whether it was done. */
  unanswered: string
  creatorChanged: string
  /** The service doesn't offer this yet. */
  missing: string
  /** For a refusal without a sentence of its own. */
  refused: string
  /** How much of the service's own explanation is shown. */
  longest?: number
}

/**
 * Sends one request, once: a change whose answer was lost may have been made, and only the next list tells. An answer
 * without the field that is `needed` is none.
 */
export async function askService<Path extends ServicePath>(
  core: Core,
  path: Path,
  request: ServiceRequest<Path>,
  words: ServiceWords,
  needed?: string,
): Promise<Said<ServiceAnswer<Path>>> {
  const scope = core.account.scope()
  if (!scope.key || !scope.creatorId) throw new Error(words.unpaired)
  const answer = await core.api(path, request, { limit: LIMIT }).catch((error) => {
    if (error instanceof ApiRequestError) return error
    throw new Error(words.unanswered)
  })
  if (!scope.current()) throw new Error(words.creatorChanged)
  if (answer instanceof ApiRequestError) {
    throw new Error(
      answer.status === 404
        ? words.missing
        : text(answer.body.error, words.longest ?? LONGEST_SENTENCE) || words.refused,
    )
  }
  const isWhole = answer && !isForeignPage(answer) && (!needed || needed in answer)
  if (!isWhole) throw new Error(words.unanswered)
  return answer
}

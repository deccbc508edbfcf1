import { answered, type Core, isTransient } from '../../core/main/index.ts'
import { wait } from '../../core/wait.ts'
import { type Approval, type ApprovalRequest, normalizeApproval } from '../pairing-answers.ts'

const LIMIT = 10_000
const PAUSE = 2000
/** A clock that runs ahead must not end an approval before it began. One that is really over, the service refuses. */
const LEAST_TIME = 10 * 60_000
/** Lost answers in a row that an attempt survives: a short drop must not cost the creator the approval. */
const MOST_LOST = 5

export const approvalTimedOut =
  'The computer connection request timed out. Check your internet connection, then try connecting this computer again.'

/** Asks the service again and again until the creator has approved this computer in the browser. */
export async function awaitApproval(
  core: Pick<Core, 'api'>,
  { requestId, secret, expiresAt }: ApprovalRequest,
  stopped: AbortSignal,
): Promise<Approval> {
  const end = performance.now() + Math.max(expiresAt - Date.now(), LEAST_TIME)
  let lost = 0
  while (performance.now() < end) {
    try {
      const answer = await core.api('/api/desktop-auth/status', { requestId, secret }, { limit: LIMIT, key: '' })
      const approval = normalizeApproval(answered(answer, 'status'))
      if (approval) return approval
      lost = 0
    } catch (error) {
      lost += 1
      if (!isTransient(error) || lost === MOST_LOST) throw error
    }
    await wait(PAUSE)
    stopped.throwIfAborted()
  }
  throw new Error(approvalTimedOut)
}

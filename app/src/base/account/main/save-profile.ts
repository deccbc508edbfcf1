import { isDeepStrictEqual } from 'node:util'
import { inTurn } from '../../core/in-turn.ts'
import { ApiRequestError, type Core, confirmed, mayBeDone } from '../../core/main/index.ts'
import { isRecord } from '../../core/normalize.ts'
import { REQUEST_FAILED } from '../../core/request-failed.ts'
import type { Profile, ServiceRequest } from '../../core/service-contract.ts'
import type { AssistantProfile } from './assistant-profile.ts'

/** The creator waits for the answer beside the control. */
const SAVE_LIMIT = 10_000

/** The calls that save a part of the assistant's profile. */
export type ProfilePart = 'chat-length' | 'chat-reader-settings' | 'voice' | 'platform-voices'

export interface ProfileSaveOptions {
  core: Pick<Core, 'api'>
  profile: Pick<AssistantProfile, 'tavrinProfile' | 'inForce' | 'take'>
  /** Asks the service how things stand. Answers false when it doesn't say. */
  checkIn(): Promise<boolean>
}

/**
 * Saves a part of the profile, one after another: each answer tells the whole, so that an earlier one that came later
 * would take back what was saved after it. `edit` gives what to save, beside the profile as it is by then; `check` throws
 * once the creator has left.
 */
export type SaveProfile = <Part extends ProfilePart>(
  part: Part,
  edit: (known: Profile) => ServiceRequest<Part>,
  check: () => void,
) => Promise<void>

export function profileSaver({ core, profile, checkIn }: ProfileSaveOptions): SaveProfile {
  const turn = inTurn()

  /** Answers the whole profile as the service has it then, where it tells that. */
  async function save<Part extends ProfilePart>(part: Part, request: ServiceRequest<Part>): Promise<unknown> {
    try {
      const answer: { readonly profile?: unknown } = await core.api(part, request, { limit: SAVE_LIMIT })
      confirmed(answer)
      if (isRecord(answer.profile)) return answer.profile
      // It is saved all the same, and the next check-in tells how the profile stands.
      await checkIn()
      return undefined
    } catch (error) {
      if (error instanceof ApiRequestError && !mayBeDone(error)) throw error
      const isInForce = () =>
        Object.entries(request).every(([name, value]) =>
          isDeepStrictEqual(profile.tavrinProfile[name as keyof typeof profile.tavrinProfile], value),
        )
      // The first may have been on its way before the change.
      for (let look = 0; look < 2 && !isInForce(); look += 1) {
        if (!(await checkIn())) throw new DOMException('Nobody knows whether it was saved.', 'TimeoutError')
      }
      if (isInForce()) return profile.tavrinProfile
      throw new Error(REQUEST_FAILED, { cause: error })
    }
  }

  return (part, edit, check) =>
    turn(async () => {
      check()
      const saved = await save(part, edit(profile.inForce))
      check()
      await profile.take(saved)
    })
}

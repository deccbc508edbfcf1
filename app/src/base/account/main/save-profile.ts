import { isDeepStrictEqual } from 'node:util'
import { ApiRequestError, type Core, mayBeDone } from '../../core/main/index.ts'
import { isRecord } from '../../core/normalize.ts'
import { REQUEST_FAILED } from '../../core/request-failed.ts'
import type { ServiceRequest } from '../../core/service-contract.ts'
import type { AssistantProfile } from './assistant-profile.ts'

/** The creator waits for the answer beside the control. */
const SAVE_LIMIT = 10_000

/** The calls that save a part of the assistant's profile. */
export type ProfilePart = 'chat-length' | 'chat-reader-settings' | 'voice' | 'platform-voices'

export interface ProfileSaveOptions {
  core: Pick<Core, 'api'>
  profile: Pick<AssistantProfile, 'tavrinProfile'>
  /** Asks the service how things stand. Answers false when it doesn't say. */
  checkIn(): Promise<boolean>
}

/** Saves a part of the profile, and answers the whole as the service has it then. */
export async function saveProfile<Part extends ProfilePart>(
  { core, profile, checkIn }: ProfileSaveOptions,
  part: Part,
  request: ServiceRequest<Part>,
): Promise<unknown> {
  try {
    const answer: { readonly profile?: unknown } = await core.api(part, request, { limit: SAVE_LIMIT })
    if (!isRecord(answer.profile)) throw new Error(REQUEST_FAILED)
    return answer.profile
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

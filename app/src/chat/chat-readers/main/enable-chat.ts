import type { AssistantProfile } from '../../../base/account/main/index.ts'
import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { isRecord } from '../../../base/core/normalize.ts'

/** Lets the service read chat again, which its creator may have switched off elsewhere. `check` throws to give up. */
export async function enableChat(
  core: Pick<Core, 'api'>,
  profile: AssistantProfile,
  limit: number,
  check: () => void,
): Promise<void> {
  const isNews = profile.asking()
  const answer = confirmed(await core.api('chat/enable', {}, { limit }))
  check()
  const known = profile.tavrinProfile
  if (isNews() && isRecord(answer.profile)) await profile.take(answer.profile)
  // What was saved meanwhile, or is all that is known, is right but for this.
  else if (known.chatReaderEnabled === false) await profile.take({ ...known, chatReaderEnabled: true })
  check()
}

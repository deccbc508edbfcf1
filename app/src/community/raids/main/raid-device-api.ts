import { ApiRequestError, type Core, confirmed, mayBeDone } from '../../../base/core/main/index.ts'
import { record, text, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { RaidOperation, RaidRequestInput, RaidToolResponse } from '../raid-request.ts'
import { momentOf } from '../raid-tool.ts'

const TIME_LIMIT = 15_000
const LONGEST_NAME = 50

type Service = Pick<Core, 'api' | 'serviceClock'>

/** A moment of the service as this computer's clock has it, since the window counts down to it. */
function here(service: Service, moment: unknown): string | null {
  const time = momentOf(moment)
  return time === undefined ? null : new Date(service.serviceClock.here(time)).toISOString()
}

/** What each request sends. An answer that doesn't say that it was done came from something on the way. */
const calls: Readonly<Record<RaidOperation, (service: Service, input: RaidRequestInput) => Promise<UnknownRecord>>> = {
  async status(service) {
    const answer = confirmed(await service.api('GET raid/status', {}, { limit: TIME_LIMIT }))
    const kick = record(answer.kick)
    return { ...answer, kick: { ...kick, undoUntil: here(service, kick.undoUntil) } }
  },
  async 'twitch-start'({ api }, input) {
    const asked = { login: channel(input.login), requestId: text(input.requestId, LONGEST_NAME) }
    const answer = await api('raid/twitch/start', asked, { limit: TIME_LIMIT })
    return answer.started === true ? answer : Promise.reject(new Error('Nobody said that the raid started.'))
  },
  'twitch-cancel': async ({ api }) => confirmed(await api('raid/twitch/cancel', {}, { limit: TIME_LIMIT })),
  async 'kick-record'(service, input) {
    const asked = { slug: channel(input.slug), requestId: text(input.requestId, LONGEST_NAME) }
    const answer = await service.api('raid/kick/record', asked, { limit: TIME_LIMIT })
    if (answer.recorded !== true) throw new Error('Nobody said that the raid was recorded.')
    return { ...answer, undoUntil: here(service, answer.undoUntil) }
  },
  'kick-undo': async ({ api }) => confirmed(await api('raid/kick/undo', {}, { limit: TIME_LIMIT })),
}

function channel(name: unknown): string {
  return text(text(name, Infinity).trim().replace(/^@/, ''), LONGEST_NAME)
}

/**
 * Sends one raid request, once. A refusal is an answer; for a change of which nobody knows whether it was done, this
 * throws.
 */
export async function raidDeviceRequest(service: Service, input: RaidRequestInput): Promise<RaidToolResponse> {
  try {
    return { ok: true, status: 200, body: await calls[input.action](service, input) }
  } catch (error) {
    const refused = error instanceof ApiRequestError && (error.body.code !== undefined || !mayBeDone(error))
    if (refused) return { ok: false, status: error.status, body: error.body }
    if (input.action === 'status') return { ok: false, status: 0, body: { code: 'offline' } }
    throw error
  }
}

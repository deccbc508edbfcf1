/*
 * Answers the window's two requests about raids by asking the service. Both handlers need a paired
 * computer, and take a scope of the account before the call that they check after it, so that an
 * answer never reaches the window of a creator who has changed meanwhile. Raid requests go through
 * `raidDeviceRequest`, which turns refusals into answers; settings are asked for here and rebuilt
 * by `settingsOf`.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import { answered, type Core, confirmed } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { KickRaidConfirmation, RaidSettingsRequest } from '../../../base/core/service-contract.ts'
import { type RaidSettingsAnswer, raidsBridge } from '../bridge.ts'
import { raidOperations } from '../raid-request.ts'
import { raidDeviceRequest } from './raid-device-api.ts'

const TIME_LIMIT = 15_000
const LONGEST_TEMPLATE = 300

const texts = {
  changed: 'Your account changed. Open the Raid tool again.',
  unpaired: 'Connect this computer to your creator profile first.',
  unknown: 'Choose a raid action.',
}

/**
 * Copies known fields one by one, so nothing else that the service says gets to the window. A
 * switch is on only if it is exactly true, and a minimum that is missing or no number becomes 0.
 * These defaults hide what was left out, so the caller must check the answer first.
 */
function settingsOf(answer: object): RaidSettingsAnswer {
  const said = record(answer)
  const { detail } = record(said.kickRaidStatus)
  return {
    incomingRaidShoutoutsEnabled: said.incomingRaidShoutoutsEnabled === true,
    incomingRaidMinimumViewers: Number(said.incomingRaidMinimumViewers) || 0,
    incomingRaidTemplate: text(said.incomingRaidTemplate, LONGEST_TEMPLATE),
    incomingRaidAfterAlert: said.incomingRaidAfterAlert === true,
    kickConnected: said.kickConnected === true,
    ...(typeof detail === 'string' && detail && { kickRaidStatus: { detail: text(detail, 240) } }),
    message: text(said.message, 240),
  }
}

/** Passes on what the creator asks about raids. Nothing is kept here, and nothing is asked twice. */
export function startRaids(
  core: Pick<Core, 'account' | 'api' | 'bridge' | 'serviceClock'>,
  account: Pick<AccountSession, 'paired'>,
): void {
  core.bridge.handle(raidsBridge.raidRequest, async (creatorId, input) => {
    // Looked up in the list, not in the table of calls: there, `constructor` would find what every
    // object inherits.
    const action = raidOperations.find((known) => known === record(input).action)
    if (!action) throw new Error(texts.unknown)
    // Returned, not thrown, so that the window gets a code it can act on, as with a refusal by the
    // service.
    if (!core.account.creatorId || !account.paired) return { ok: false, status: 401, body: { code: 'unpaired' } }
    const scope = core.account.scopeOf(creatorId, texts.changed)
    // The checked action comes last, so it overrides whatever the input holds.
    const answer = await raidDeviceRequest(core, { ...input, action })
    scope.check()
    return answer
  })

  core.bridge.handle(raidsBridge.raidSettings, async (creatorId, asked) => {
    if (!account.paired) throw new Error(texts.unpaired)
    const scope = core.account.scopeOf(creatorId, texts.changed)
    const request = record(asked) as unknown as RaidSettingsRequest | KickRaidConfirmation
    const answer = await core.api('raid/settings', request, { limit: TIME_LIMIT })
    scope.check()
    // Settings that read as off would be written to the service with the next save.
    const hasSettings = request.operation !== 'confirm-kick'
    // A load or save has to bring the settings themselves. A Kick confirmation needn't, and then
    // its switches read as off and its minimum as 0, so only `message` tells anything.
    return settingsOf(hasSettings ? answered(answer, 'incomingRaidShoutoutsEnabled') : confirmed(answer))
  })
}

/*
 * Sends bridge requests through startRewards with a scripted service in place of the real one. The
 * tests look at both ends: which requests reach the service, and what the caller gets back or is
 * told. The list of silenced rewards is shared between a test and the handlers, so its content
 * shows what a save, a reset or the stream switch did to it.
 */
import { expect, test } from 'vitest'
import { createFakeCore, foreignPage, type ScriptedService } from '../../../base/core/main/fake-core.ts'
import { ApiRequestError } from '../../../base/core/main/index.ts'
import { SilencedRewards } from '../../alerts/main/index.ts'
import { rewardsBridge } from '../bridge.ts'
import type { ChannelPointAlertSetting } from '../reward-records.ts'
import { startRewards } from './index.ts'

const alert: ChannelPointAlertSetting = {
  provider: 'twitch',
  rewardId: 'hydrate',
  rewardTitle: 'Hydrate',
  enabled: true,
  template: '{viewer} drinks',
  readAloud: false,
  sound: 'chime',
  graphicStyle: 'neon',
  imageUrl: '',
}

/**
 * Hands the SilencedRewards it gave to startRewards back along with the core, so that a test can
 * read the same instance the handlers change.
 */
async function rewards(service: ScriptedService, creatorId = 'ann') {
  const core = await createFakeCore({ saved: { creatorId }, service })
  const silencedRewards = new SilencedRewards()
  startRewards(core, { silencedRewards })
  return Object.assign(core, { silencedRewards })
}

const refuse = (status: number, error?: string) => () => {
  throw new ApiRequestError(status, { error })
}
/**
 * Not an ApiRequestError, so askService can't tell whether the service acted and uses the
 * "unanswered" words.
 */
const lost = () => {
  throw new TypeError('fetch failed')
}

// A 404 gets the app's own sentence even though the service sent one. Another refusal shows the
// service's text, here cut from 300 to 240 characters, and falls back to the general sentence when
// there is none.
test.each<[ScriptedService, string]>([
  [refuse(404, 'Not here'), 'Channel points alerts are not available on the service yet.'],
  [refuse(400, 'x'.repeat(300)), 'x'.repeat(240)],
  [refuse(500), 'Channel points alerts could not be changed. Choose Load platform rewards to see what was kept.'],
  [lost, 'Could not confirm the change. Choose Load platform rewards to see what was kept before trying again.'],
  // The sign-in page of a hotel's network, say.
  [foreignPage, 'Could not confirm the change. Choose Load platform rewards to see what was kept before trying again.'],
])('a save that fails is sent once and says why', async (fails, sentence) => {
  // Counts the calls, since a silent retry could make a change twice.
  let sent = 0
  const core = await rewards((...call) => {
    sent += 1
    return fails(...call)
  })
  await expect(core.ask(rewardsBridge.saveChannelPointAlert, alert)).rejects.toThrow(new Error(sentence))
  expect(sent).toBe(1)
})

test('what is switched off is silent from now on, until something is switched on or reset', async () => {
  // Echoes the request. For a save that is an answer without `alert`, so the handler goes by what
  // was asked; for the stream switch the echoed showOnStream is read as the answer.
  const core = await rewards((_path, asked) => asked as object)
  const { saveChannelPointAlert, resetChannelPointAlert, setChannelPointsShowOnStream } = rewardsBridge
  await core.ask(saveChannelPointAlert, { ...alert, enabled: false })
  await core.ask(resetChannelPointAlert, alert)
  expect(core.silencedRewards.latest()).toEqual([])
  await core.ask(saveChannelPointAlert, { ...alert, enabled: false })
  await core.ask(setChannelPointsShowOnStream, false)
  expect(core.silencedRewards.latest()).toEqual(['hydrate', '*'])
  await core.ask(setChannelPointsShowOnStream, true)
  expect(core.silencedRewards.latest()).toEqual([])
})

test('an answer for the creator who has left is dropped', async () => {
  // The creator changes while the request is under way. The answer itself is whole, so only the
  // scope taken before sending can cause the refusal.
  const core = await rewards(async () => {
    await core.settings.replace({ creatorId: 'ben' } as never)
    return { alerts: [alert] }
  })
  await expect(core.ask(rewardsBridge.channelPointAlerts)).rejects.toThrow(
    'Creator changed. Choose Load platform rewards for this account.',
  )
})

test('nothing malformed is sent', async () => {
  const sent: unknown[] = []
  const core = await rewards((...call) => void sent.push(call))
  const { resetChannelPointAlert, setChannelPointsShowOnStream, nativeRewardCatalog } = rewardsBridge
  await expect(core.ask(resetChannelPointAlert, { provider: 'twitch', rewardId: 'a/b' })).rejects.toThrow(
    'Choose a reward to reset.',
  )
  await expect(core.ask(setChannelPointsShowOnStream, 'true' as never)).rejects.toThrow(
    'Choose whether redemptions show on stream.',
  )
  await expect(core.ask(nativeRewardCatalog, 'youtube' as never)).rejects.toThrow('Choose Twitch or Kick.')
  expect(sent).toEqual([])
})

test('a save answers with what the service kept, and fields of a newer service survive it', async () => {
  // A sound and a field this app doesn't know. Both must pass through the normalizing on the way
  // out and on the way back, or saving from here would erase them.
  const newer = { ...alert, sound: 'thunder', fireworks: 3 } as unknown as ChannelPointAlertSetting
  const core = await rewards((_path, request) => ({ alert: { ...request, template: 'Kept' } }))
  expect(await core.ask(rewardsBridge.saveChannelPointAlert, newer)).toEqual({ ...newer, template: 'Kept' })
})

test('a list for another platform is no list', async () => {
  const core = await rewards(() => ({ provider: 'kick', state: 'available', rewards: [] }))
  await expect(core.ask(rewardsBridge.nativeRewardCatalog, 'twitch')).rejects.toThrow(
    'The service returned an unexpected reward list.',
  )
})

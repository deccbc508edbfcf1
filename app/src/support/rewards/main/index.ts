/*
 * Registers the handlers behind rewardsBridge. Most take the same path: check or normalize what
 * the caller sent, ask the service once through askService with the words that fit, then normalize
 * the answer before it goes back. Changes to alerts also update silencedRewards, and only after
 * the service has answered, so a failed request leaves that list as it was. Opening the reward
 * setup is the exception: it goes to the browser and not through askService.
 */
import type { Core } from '../../../base/core/main/index.ts'
import { record, text } from '../../../base/core/normalize.ts'
import type { ServiceRequest } from '../../../base/core/service-contract.ts'
import type { Alerts } from '../../alerts/main/index.ts'
import { EVERY_REWARD, isRewardId } from '../../stream-events/reward-id.ts'
import { rewardsBridge } from '../bridge.ts'
import {
  normalizeRewardAlert,
  normalizeRewardAlerts,
  normalizeRewardCatalog,
  normalizeRewardMapping,
  normalizeRewardMappings,
  rewardProviders,
} from '../reward-records.ts'
import { normalizeShops } from '../shop-records.ts'
import { askService, type ServiceWords } from './ask-service.ts'

const changeLost =
  'Could not confirm the change. Choose Load platform rewards to see what was kept before trying again.'

const alertWords: ServiceWords = {
  unpaired: 'Connect this computer in Connection Center to edit channel points alerts.',
  unanswered: changeLost,
  creatorChanged: 'Creator changed. Choose Load platform rewards for this account.',
  missing: 'Channel points alerts are not available on the service yet.',
  refused: 'Channel points alerts could not be changed. Choose Load platform rewards to see what was kept.',
  longest: 240,
}
const notListed = 'Could not load channel points alerts. Check your connection, then choose Load platform rewards.'
/**
 * Loading a list changes nothing, so the sentences about an unconfirmed change are replaced. The
 * other words stay those of the alerts.
 */
const listWords: ServiceWords = { ...alertWords, unanswered: notListed, refused: notListed }
const catalogWords: ServiceWords = {
  unpaired: 'Connect this computer to read native rewards.',
  unanswered: 'Could not load platform rewards. Check your connection and refresh.',
  creatorChanged: 'Creator changed. Refresh rewards for this account.',
  missing: 'Reward discovery is not available on the service yet.',
  refused: 'Could not load platform rewards.',
}
const setupWords: ServiceWords = {
  unpaired: 'Connect this computer to manage native rewards.',
  unanswered: 'Could not confirm the save. Refresh saved mappings before retrying.',
  creatorChanged: 'Creator changed. Refresh native rewards for this account.',
  missing: 'Native reward setup is not available on the service yet.',
  refused: 'Native reward setup failed. Check saved mappings before retrying.',
}
const setupsNotListed = 'Could not load native rewards. Check the QIV connection and refresh.'
const setupListWords: ServiceWords = { ...setupWords, unanswered: setupsNotListed, refused: setupsNotListed }
/** The page says what an unanswered or refused request means there. */
const shopWords: ServiceWords = {
  unpaired: 'Connect this computer in Connection Center to connect shops.',
  unanswered: '',
  creatorChanged: 'Creator changed. Reopen Shops for this account.',
  missing: 'Shops are not available on the service yet.',
  refused: '',
}

/**
 * Builds a new object from five named fields, so whatever else the caller's value holds is not
 * sent. The cast on the provider only satisfies the compiler; it checks nothing at run time.
 */
function shopRequest(value: unknown): ServiceRequest<'shops/connect'> {
  const { provider, name, url, shopId, secret } = record(value)
  return {
    provider: text(provider, 50) as ServiceRequest<'shops/connect'>['provider'],
    name: text(name, 200),
    url: text(url, 2000),
    shopId: text(shopId, 200),
    secret: text(secret, 2000),
  }
}

/** Reward alerts, reward setups and shops lie with the service. This computer keeps none of them. */
export function startRewards(core: Core, { silencedRewards }: Pick<Alerts, 'silencedRewards'>): void {
  const { bridge } = core

  bridge.handle(rewardsBridge.channelPointAlerts, async () =>
    normalizeRewardAlerts(await askService(core, 'GET channel-point-alerts', {}, listWords, 'alerts')),
  )
  bridge.handle(rewardsBridge.saveChannelPointAlert, async (asked) => {
    const wanted = normalizeRewardAlert(asked)
    if (!wanted) throw new Error('Choose a reward before saving its alert.')
    const { alert } = await askService(core, 'PUT channel-point-alerts', wanted, alertWords)
    const kept = normalizeRewardAlert(alert)
    // The answer counts only if it is about the reward that was saved. When it is missing,
    // unusable or about another reward, `kept` is set aside and the handler goes on with what was
    // asked.
    const same = kept?.provider === wanted.provider && kept.rewardId === wanted.rewardId
    const saved = same ? kept : wanted
    // Goes by what was kept, not by what was asked. Switching off adds one reward, while switching
    // on empties the whole list: after "hydrate" and "*" were silenced, saving any enabled alert
    // leaves nothing silenced.
    if (saved.enabled) silencedRewards.clear()
    else silencedRewards.add(saved.rewardId)
    return saved
  })
  bridge.handle(rewardsBridge.resetChannelPointAlert, async (reward) => {
    // Callers may pass a whole alert here, but only the provider and the id are sent on.
    const { provider, rewardId } = record(reward)
    const known = rewardProviders.find((name) => name === provider)
    if (!known || !isRewardId(rewardId)) throw new Error('Choose a reward to reset.')
    await askService(core, 'DELETE channel-point-alerts', { provider: known, rewardId }, alertWords)
    silencedRewards.clear()
  })
  bridge.handle(rewardsBridge.setChannelPointsShowOnStream, async (show) => {
    // The type isn't enforced at run time, and a text such as 'true' must not reach the service as
    // a setting.
    if (typeof show !== 'boolean') throw new Error('Choose whether redemptions show on stream.')
    const asked = { showOnStream: show }
    const answer = await askService(core, 'PUT channel-point-alerts/show-on-stream', asked, alertWords)
    // An answer without the field is taken as agreement with what was asked. If the field is
    // there, only a real `true` counts as on; a null, for example, silences every reward.
    const { showOnStream = show } = answer
    if (showOnStream === true) silencedRewards.clear()
    else silencedRewards.add(EVERY_REWARD)
    return showOnStream === true
  })

  bridge.handle(rewardsBridge.nativeRewardCatalog, async (provider) => {
    if (!rewardProviders.includes(provider)) throw new Error('Choose Twitch or Kick.')
    const answer = await askService(core, 'GET native-rewards/catalog', { provider }, catalogWords)
    // The provider is passed along so that a list for the other platform is refused: a Kick list
    // in answer to a Twitch request ends in the error below.
    const catalog = normalizeRewardCatalog(answer, provider)
    if (!catalog) throw new Error('The service returned an unexpected reward list.')
    return catalog
  })
  bridge.handle(rewardsBridge.nativeRewards, async () => {
    // Naming 'mappings' as needed makes an answer without it an error; otherwise it could pass for
    // a creator who has no setups.
    const { mappings } = await askService(core, 'GET native-rewards', {}, setupListWords, 'mappings')
    return normalizeRewardMappings(mappings)
  })
  bridge.handle(rewardsBridge.saveNativeReward, async (asked) => {
    const wanted = normalizeRewardMapping(asked)
    if (!wanted) throw new Error('Choose a platform reward before saving this setup.')
    const { mapping } = await askService(core, 'PUT native-rewards', wanted, setupWords)
    // The service has accepted the save by now, so an unusable mapping in its answer doesn't turn
    // it into a failure; the caller gets the setup as it was sent.
    return normalizeRewardMapping(mapping) ?? wanted
  })
  bridge.handle(rewardsBridge.openRewardSetup, async () => {
    // Without askService nothing else checks that there is a creator, so it happens here.
    // URLSearchParams escapes the id for the address.
    const { creatorId } = core.account
    if (!creatorId) throw new Error(catalogWords.unpaired)
    const query = new URLSearchParams({ guildId: '', creatorId, rewardRead: '1' })
    await core.openInBrowser(`${core.apiBase}/auth/twitch/start?${query}`)
  })

  bridge.handle(rewardsBridge.shops, async () =>
    normalizeShops(await askService(core, 'shops', {}, shopWords, 'connections')),
  )
  bridge.handle(rewardsBridge.connectShop, async (shop) =>
    normalizeShops(await askService(core, 'shops/connect', shopRequest(shop), shopWords, 'connections')),
  )
  bridge.handle(rewardsBridge.pauseShop, async (id) =>
    normalizeShops(await askService(core, 'shops/pause', { id: text(id, 100) }, shopWords, 'connections')),
  )
}

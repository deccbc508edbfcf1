/*
 * Declares the requests for reward alerts, reward setups and shops, each tying a channel name to
 * the types of its arguments and its answer. startRewards in main/index.ts registers a handler for
 * every entry. The types hold only at compile time, so those handlers check or normalize what
 * arrives.
 */
import { request } from '../../base/core/bridge-table.ts'
import type {
  ChannelPointAlertList,
  ChannelPointAlertSetting,
  ChannelPointProvider,
  RewardCatalog,
  RewardKey,
  RewardMapping,
} from './reward-records.ts'
import type { ShopConnectRequest, ShopState } from './shop-records.ts'

/**
 * The three shop requests each answer a whole ShopState, so a caller can replace what it had
 * instead of patching it.
 */
export const rewardsBridge = {
  channelPointAlerts: request<[], ChannelPointAlertList>('rewards:alerts'),
  /** Answers the alert as the service kept it. */
  saveChannelPointAlert: request<[alert: ChannelPointAlertSetting], ChannelPointAlertSetting>('rewards:save-alert'),
  resetChannelPointAlert: request<[reward: RewardKey], void>('rewards:reset-alert'),
  /** Answers what the service kept. */
  setChannelPointsShowOnStream: request<[show: boolean], boolean>('rewards:show-on-stream'),
  nativeRewardCatalog: request<[provider: ChannelPointProvider], RewardCatalog>('rewards:catalog'),
  nativeRewards: request<[], RewardMapping[]>('rewards:setups'),
  saveNativeReward: request<[setup: RewardMapping], RewardMapping>('rewards:save-setup'),
  /** Opens Twitch's permissions in the creator's browser. */
  openRewardSetup: request<[], void>('rewards:open-setup'),
  shops: request<[], ShopState>('shops:list'),
  connectShop: request<[shop: ShopConnectRequest], ShopState>('shops:connect'),
  pauseShop: request<[id: string], ShopState>('shops:pause'),
}

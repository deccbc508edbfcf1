import { accountBridge } from './account/bridge.ts'
import { alertsBridge } from './alerts/bridge.ts'
import { chatReadersBridge } from './chat-readers/bridge.ts'
import { coreBridge } from './core/bridge.ts'
import { type BridgeOf, joinTables } from './core/bridge-table.ts'
import { countdownBridge } from './countdown/bridge.ts'
import { creditsBridge } from './credits/bridge.ts'
import { designPacksBridge } from './design-packs/bridge.ts'
import { giveawaysBridge } from './giveaways/bridge.ts'
import { goalsBridge } from './goals/bridge.ts'
import { hostedPagesBridge } from './hosted-pages/bridge.ts'
import { liveViewersBridge } from './live-viewers/bridge.ts'
import { overlayStudioBridge } from './overlay-studio/bridge.ts'
import { rewardsBridge } from './rewards/bridge.ts'
import { speechBridge } from './speech/bridge.ts'
import { streamReportsBridge } from './stream-reports/bridge.ts'
import { streamSessionBridge } from './stream-session/bridge.ts'
import { streamingSoftwareBridge } from './streaming-software/bridge.ts'
import { subathonBridge } from './subathon/bridge.ts'
import { tiktokGiftsBridge } from './tiktok/bridge.ts'
import { tiktokLiveBridge } from './tiktok-live/bridge.ts'
import { updatesBridge } from './updates/bridge.ts'
import { voicesBridge } from './voices/bridge.ts'

/** Everything that the main window may ask of the main process. */
export const bridgeTable = joinTables(
  coreBridge,
  accountBridge,
  hostedPagesBridge,
  overlayStudioBridge,
  countdownBridge,
  designPacksBridge,
  creditsBridge,
  chatReadersBridge,
  voicesBridge,
  alertsBridge,
  rewardsBridge,
  speechBridge,
  streamSessionBridge,
  streamReportsBridge,
  streamingSoftwareBridge,
  tiktokLiveBridge,
  tiktokGiftsBridge,
  liveViewersBridge,
  subathonBridge,
  goalsBridge,
  giveawaysBridge,
  updatesBridge,
)

export type QivBridge = BridgeOf<typeof bridgeTable>

/*
 * Joins the request tables of the features into one, from which both the calls and their types are
 * taken. Each feature keeps its own table beside its code, as `destinationsBridge` does, where a
 * method name is tied to a channel and to the types of its arguments and answer. Importing a table
 * here is not enough: it has to be passed to `joinTables` too, or its calls are missing from the
 * value and from the type. The frame designer is the one table that depends on a switch, and
 * without it an empty table takes its place.
 */
import { accountBridge } from './base/account/bridge.ts'
import { coreBridge } from './base/core/bridge.ts'
import { type BridgeOf, joinTables } from './base/core/bridge-table.ts'
import { featureSwitchesBridge } from './base/feature-switches/bridge.ts'
import { hostedPagesBridge } from './base/hosted-pages/bridge.ts'
import { updatesBridge } from './base/updates/bridge.ts'
import { destinationsBridge } from './broadcast/destinations/bridge.ts'
import { devicesBridge } from './broadcast/devices/bridge.ts'
import { encodingBridge } from './broadcast/encoding/bridge.ts'
import { liveBridge } from './broadcast/live/bridge.ts'
import { outputBridge } from './broadcast/output/bridge.ts'
import { recordingBridge } from './broadcast/recording/bridge.ts'
import { chatReadersBridge } from './chat/chat-readers/bridge.ts'
import { liveViewersBridge } from './chat/live-viewers/bridge.ts'
import { tiktokGiftsBridge } from './chat/tiktok/bridge.ts'
import { tiktokLiveBridge } from './chat/tiktok-live/bridge.ts'
import { gameQueueBridge } from './community/game-queue/bridge.ts'
import { giveawaysBridge } from './community/giveaways/bridge.ts'
import { pollsBridge } from './community/polls/bridge.ts'
import { raidsBridge } from './community/raids/bridge.ts'
import { viewerCrowdBridge } from './community/viewer-crowd/bridge.ts'
import { controlDeckBridge } from './evening/control-deck/bridge.ts'
import { creditsBridge } from './evening/credits/bridge.ts'
import { streamReportsBridge } from './evening/stream-reports/bridge.ts'
import { streamSessionBridge } from './evening/stream-session/bridge.ts'
import { streamingSoftwareBridge } from './evening/streaming-software/bridge.ts'
import { countdownBridge } from './stream/countdown/bridge.ts'
import { designPacksBridge } from './stream/design-packs/bridge.ts'
import { designRequestsBridge } from './stream/design-requests/bridge.ts'
import { frameDesignerBridge } from './stream/frame-designer/bridge.ts'
import { LOCAL_DESIGN_RELEASE_ENABLED } from './stream/frame-designer/release-switch.ts'
import { overlayProjectsBridge } from './stream/overlay-projects/bridge.ts'
import { alertsBridge } from './support/alerts/bridge.ts'
import { charityBridge } from './support/charity/bridge.ts'
import { extraLifeBridge } from './support/extra-life/bridge.ts'
import { goalsBridge } from './support/goals/bridge.ts'
import { reliabilityBridge } from './support/reliability-center/bridge.ts'
import { rewardsBridge } from './support/rewards/bridge.ts'
import { sponsorsBridge } from './support/sponsors/bridge.ts'
import { subathonBridge } from './support/subathon/bridge.ts'
import { listeningBridge } from './voice/listening/bridge.ts'
import { localAiBridge } from './voice/local-ai/bridge.ts'
import { localConversationBridge } from './voice/local-conversation/bridge.ts'
import { speechBridge } from './voice/speech/bridge.ts'
import { voiceCommandsBridge } from './voice/voice-commands/bridge.ts'
import { voicesBridge } from './voice/voices/bridge.ts'

/** A release without the frame designer has nobody who would answer. */
const releasedFrameDesigner = LOCAL_DESIGN_RELEASE_ENABLED ? frameDesignerBridge : ({} as typeof frameDesignerBridge)

/** Everything that the main window may ask of the main process. */
export const bridgeTable = joinTables(
  coreBridge,
  accountBridge,
  hostedPagesBridge,
  featureSwitchesBridge,
  overlayProjectsBridge,
  countdownBridge,
  designPacksBridge,
  designRequestsBridge,
  creditsBridge,
  controlDeckBridge,
  chatReadersBridge,
  voicesBridge,
  alertsBridge,
  reliabilityBridge,
  rewardsBridge,
  speechBridge,
  localAiBridge,
  listeningBridge,
  localConversationBridge,
  voiceCommandsBridge,
  streamSessionBridge,
  streamReportsBridge,
  streamingSoftwareBridge,
  tiktokLiveBridge,
  tiktokGiftsBridge,
  liveViewersBridge,
  sponsorsBridge,
  subathonBridge,
  goalsBridge,
  charityBridge,
  extraLifeBridge,
  giveawaysBridge,
  gameQueueBridge,
  raidsBridge,
  pollsBridge,
  viewerCrowdBridge,
  encodingBridge,
  devicesBridge,
  liveBridge,
  outputBridge,
  recordingBridge,
  destinationsBridge,
  updatesBridge,
  releasedFrameDesigner,
)

/**
 * Derived from the table, so a call that is added, renamed or removed in a feature changes here
 * without a second list to keep in step. The empty table that replaces the frame designer is cast
 * to the designer's own type, so this type is the same with the switch on or off. The compiler
 * therefore can't tell whether those calls exist at run time; code that uses them has to go by the
 * switch.
 */
export type QivBridge = BridgeOf<typeof bridgeTable>

import '@qiv/events/offer-decorations'
import { chatWidget } from '../../../chat/chat-feed/overlay/chat-widget.ts'
import { wheelRoom } from '../../../community/giveaways/overlay/wheel-room.ts'
import { crowdWidget } from '../../../community/viewer-crowd/overlay/crowd-widget.ts'
import { creditsFrameWidget } from '../../../evening/credits/overlay/credits-frame-widget.ts'
import { alertRoom } from '../../../support/alerts/overlay/alert-room.ts'
import { charityWidget } from '../../../support/charity/overlay/charity-widget.ts'
import { donorScrollerWidget } from '../../../support/charity/overlay/donor-scroller-widget.ts'
import { extraLifeWidget } from '../../../support/extra-life/overlay/extra-life-widget.ts'
import { goalWidget } from '../../../support/goals/overlay/goal-widget.ts'
import { tickerWidget } from '../../../support/goals/overlay/ticker-widget.ts'
import { sponsorWidget } from '../../../support/sponsors/overlay/sponsor-widget.ts'
import { goalTimerWidget } from '../../../support/subathon/overlay/goal-timer-widget.ts'
import { countdownSourceWidget } from '../../countdown/overlay/countdown-source-widget.ts'
import { countdownWidget } from '../../countdown/overlay/countdown-widget.ts'
import { captureFramesWidget } from '../../overlay-widgets/overlay/capture-frames-widget.ts'
import { creatorBannerWidget } from '../../overlay-widgets/overlay/creator-banner-widget.ts'
import { mediaWidget } from '../../overlay-widgets/overlay/media-widget.ts'
import { watermarkWidget } from '../../overlay-widgets/overlay/watermark-widget.ts'
import { supportersWidget } from '../../recent-supporters/overlay/supporters-widget.ts'
import { sceneKitWidget } from '../../scenes/overlay/scene-kit-widget.ts'
import { seasonalSceneWidget } from '../../scenes/overlay/seasonal-scene-widget.ts'
import { hearStreamMoments } from '../../stream-design/overlay/stream-moments.ts'
import { runWidgets } from './run-widgets.ts'
import { sceneDetails } from './scene-details.ts'

/** "Foreground & Sponsors", from back to front. */
runWidgets([
  seasonalSceneWidget,
  captureFramesWidget,
  sceneKitWidget(sceneDetails),
  mediaWidget(({ plane, sponsor }) => plane === 'foreground' && !sponsor),
  // What its design puts above it hides nobody's name.
  tickerWidget,
  crowdWidget,
  watermarkWidget,
  supportersWidget,
  goalWidget,
  goalTimerWidget,
  charityWidget,
  donorScrollerWidget,
  creatorBannerWidget,
  // Whoever pays is seen, also where a creator's own words stand in the same place. `widgetsBefore` knows what comes after.
  sponsorWidget,
  countdownWidget,
  countdownSourceWidget,
  chatWidget,
  creditsFrameWidget,
  extraLifeWidget,
  alertRoom.widget,
  wheelRoom.widget,
])
// What alerts celebrate on the other page moves this one too.
hearStreamMoments()

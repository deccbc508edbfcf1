import '@qiv/events/offer-decorations'
import { arcadeWidget } from '../../../community/arcade/overlay/arcade-widget.ts'
import { queueWidget } from '../../../community/game-queue/overlay/queue-widget.ts'
import { giveawayWidget } from '../../../community/giveaways/overlay/giveaway-widget.ts'
import { monthlyWidget } from '../../../community/monthly-points/overlay/monthly-widget.ts'
import { pollWidget } from '../../../community/polls/overlay/poll-widget.ts'
import { creditsRoomWidget } from '../../../evening/credits/overlay/credits-room.ts'
import { alertWidget } from '../../../support/alerts/overlay/alert-widget.ts'
import { charityAlertsWidget } from '../../../support/charity/overlay/charity-alerts-widget.ts'
import '../../../support/extra-life/overlay/alert-dress.ts'
import { extraLifeWidget } from '../../../support/extra-life/overlay/extra-life-widget.ts'
import { subathonWidget } from '../../../support/subathon/overlay/subathon-widget.ts'
import { runWidgets } from './run-widgets.ts'

/** "Alerts & Giveaways". Alerts come last: they lie over everything, and what comes along with events is taken in before. */
runWidgets([
  subathonWidget,
  monthlyWidget,
  queueWidget,
  pollWidget,
  giveawayWidget,
  arcadeWidget,
  extraLifeWidget,
  charityAlertsWidget,
  alertWidget,
  creditsRoomWidget,
])

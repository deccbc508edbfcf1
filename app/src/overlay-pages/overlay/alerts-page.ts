import '@qiv/events/offer-decorations'
import { alertWidget } from '../../alerts/overlay/alert-widget.ts'
import { giveawayWidget } from '../../giveaways/overlay/giveaway-widget.ts'
import { subathonWidget } from '../../subathon/overlay/subathon-widget.ts'
import { runWidgets } from './run-widgets.ts'

/** "Alerts & Giveaways". Alerts come last: they lie over everything, and what comes along with events is taken in before. */
runWidgets([subathonWidget, giveawayWidget, alertWidget])

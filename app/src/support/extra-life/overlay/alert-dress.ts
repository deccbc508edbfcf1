import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { alertKind } from '../../alerts/alert-kind.ts'
import { provideAlertDress, type ShownAlert } from '../../alerts/overlay/alert-dresses.ts'
import type { PageAlert } from '../../alerts/overlay/page-alert.ts'
import { presentExtraLifePopup } from './alert-header.ts'
import { presentExtraLifeAnimation } from './donation-animation.ts'
import { tellDonation } from './donation-signal.ts'

/** Marks the place of an alert whose words stand in its artwork. */
const WIDE = 'data-extra-life-artwork'

/** Platforms have many words for one thing. */
function plainType(alert: PageAlert): string {
  const { name } = alertKind(alert)
  if (alert.eventType === 'donation') return 'donation'
  return name === 'gifted-sub' ? 'gift' : name
}

/** A donation's clip carries everything itself; other alerts get the marathon's sign where the design asks for it. */
function dress({ card, alert, picture, look }: ShownAlert): (() => void) | undefined {
  if (alert.eventType === 'donation') tellDonation()
  const { extraLifeMediaId: id, extraLifeHospitalLabel: hospital } = alert
  const message = typeof hospital === 'string' ? hospital : (alert.message ?? '')
  const animation =
    picture instanceof HTMLVideoElement &&
    typeof id === 'string' &&
    presentExtraLifeAnimation(card, picture, { id, title: alert.title ?? '', message })
  if (animation) {
    card.dataset.extraLifeClip = ''
    card.parentElement?.toggleAttribute(WIDE, id !== 'wings')
    return () => {
      delete card.dataset.extraLifeClip
      card.parentElement?.removeAttribute(WIDE)
      animation()
    }
  }
  const design = widgetDesign(look)
  const isThemed = design?.collection === 'extra-life' && design.extraLifeThemedAlerts === true
  // A clip that can't be shown leaves an alert like any other.
  const event = { ...alert, eventType: plainType(alert), extraLifeMediaId: undefined }
  const header = presentExtraLifePopup(card, event, isThemed)
  // Of a donation, it says the same as the card's own line.
  if (header && event.eventType === 'donation') card.dataset.extraLifeSaysAll = ''
  return () => {
    delete card.dataset.extraLifeSaysAll
    header?.()
  }
}

provideAlertDress(dress)

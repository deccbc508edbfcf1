/*
 * Builds the small picture on an alert's card. The picture or video chosen in the card's rule
 * comes first; without one, the kind of the event gives an icon, drawn in the project's design or
 * else plainly on a coloured ground. The result is hidden from screen readers, so the card has to
 * name the alert in text.
 */
import { picture } from '@qiv/events/stream-looks/paint'
import { element } from '../../../base/page-tools/window/index.ts'
import { designEmblem } from '../../../stream/stream-design/apply-stream-design.ts'
import type { StreamDesignSettings } from '../../../stream/stream-design/stream-design.ts'
import type { AlertCard } from '../alert-cards.ts'
import { giftedSubDetail, localEventFamily } from '../alert-family.ts'
import { alertKinds } from '../alert-kind.ts'
import type { LocalAlertAsset } from '../local-alert-config.ts'

export interface AlertPictureOptions {
  overlayOrigin: string
  assets: readonly LocalAlertAsset[]
  /** What the open project wears. */
  design: StreamDesignSettings | undefined
}

function kindOf({ eventType, detail }: AlertCard) {
  // A gifted sub can be marked by the event type or by the detail alone, so both are checked
  // before the family of the event decides.
  const isGiftedSub = eventType === 'gifted-sub' || detail === giftedSubDetail
  return alertKinds[isGiftedSub ? 'gifted-sub' : localEventFamily(eventType)]
}

/** White, with a dark edge that stands out of its square. */
function drawIcon(icon: string): string {
  // `paint-order` puts the stroke beneath the fill, so of its 1.6 units only the outer 0.8 show
  // and the icon keeps its full shape.
  const ink = 'fill="#fff" stroke="#0b0d14" stroke-width="1.6" stroke-linejoin="round" paint-order="stroke"'
  return picture(28, 28, `<path transform="translate(2 2)" ${ink} d="${icon}"/>`)
}

/** What viewers see of an alert at first sight: the creator's own picture, or else its emblem. */
export function createAlertPicture(
  card: AlertCard,
  { overlayOrigin, assets, design }: AlertPictureOptions,
): HTMLElement {
  const root = element('div', { class: 'alertPicture', 'aria-hidden': 'true' })
  // A card without a rule, or a rule whose asset is not in the list, finds nothing here and falls
  // through to the emblem.
  const own = assets.find(({ id }) => id === card.rule?.visualAssetId)
  if (own) {
    const src = `${overlayOrigin}/asset/${own.id}`
    const isVideo = own.mimeType.startsWith('video/')
    root.append(
      isVideo ? element('video', { src, muted: true, preload: 'metadata' }) : element('img', { src, alt: '' }),
    )
    return root
  }
  const { icon, colour = 'var(--accent)' } = kindOf(card)
  const worn = design && designEmblem(design, icon)
  const emblem = element('span', { class: worn ? 'alertEmblem' : 'alertEmblem plainEmblem' })
  emblem.style.backgroundImage = worn ?? drawIcon(icon)
  // The ground colour belongs to the plain icon alone; an emblem from the design brings its own
  // look.
  if (!worn) emblem.style.backgroundColor = colour
  root.append(emblem)
  return root
}

/*
 * Sorts an alert into a family and looks up the colour and icon for it in one fixed table.
 */
import { type AlertEvent, CONTROL_PLATFORM } from '../stream-events/alert-event.ts'
import { type AlertFamily, givesSubs, localEventFamily } from './alert-family.ts'
import { bag, box, die, gem, heart, megaphone, people, rosette, spark, star, target } from './alert-icons.ts'

/** What tells one kind of alert from another at first sight. */
export interface AlertKind {
  name: string
  /** Missing: the creator's own accent. */
  colour?: string
  /** A filled shape on a square of 24. */
  icon: string
}

/**
 * Typed as a record over the families, so a family added without an entry here doesn't compile.
 */
export const alertKinds: Readonly<Record<AlertFamily, Omit<AlertKind, 'name'>>> = {
  all: { icon: spark },
  follow: { icon: heart },
  subscription: { icon: star, colour: '#ffb52e' },
  'gifted-sub': { icon: box, colour: '#ff6fa8' },
  gift: { icon: gem, colour: '#2fd0ee' },
  raid: { icon: people, colour: '#ff7a45' },
  membership: { icon: rosette, colour: '#46d98b' },
  shoutout: { icon: megaphone, colour: '#5aa9ff' },
  'channel-points': { icon: target, colour: '#1fcfb4' },
  purchase: { icon: bag, colour: '#ffd84a' },
  'points-wheel': { icon: die, colour: '#8b7dff' },
}

export function alertKind(alert: Pick<AlertEvent, 'platform' | 'eventType' | 'giftName' | 'support'>): AlertKind {
  // Gifted subscriptions are asked about first: one of type "Gift" with the gift name "Gifted
  // Subscription" would be a plain gift by its type alone.
  const own = givesSubs(alert) ? 'gifted-sub' : localEventFamily(alert.eventType)
  // The control platform outranks whatever the event type or gift says.
  const name = alert.platform === CONTROL_PLATFORM ? 'points-wheel' : own
  return { name, ...alertKinds[name] }
}

/*
 * Turns the request of a test button into an event like those that the platforms send. The untyped
 * input is cleaned first, then a general event is built from it, and the entry in `realForms`, if
 * the type has one, overwrites fields of that event last.
 */
import { record, text } from '../../base/core/normalize.ts'
import { isPlatform, platformNames } from '../../base/core/platforms.ts'
import { type AlertEvent, CONTROL_PLATFORM } from '../stream-events/alert-event.ts'
import { giftedSubDetail } from './alert-family.ts'

/**
 * A type that is missing here, such as `follow`, gets the follower title.
 */
const titles: Readonly<Record<string, string>> = {
  shoutout: 'Creator shoutout!',
  raid: 'Incoming raid!',
  subscription: 'New subscriber!',
  membership: 'New member!',
  gift: 'New support!',
  purchase: 'New purchase!',
}
const TESTER = 'Test Viewer'

/** Rules can be for these types, but no event is called so: a test looks like an event for which such a rule plays. */
const realForms: Readonly<Record<string, (asked: { platform: string; detail: string }) => AlertEvent>> = {
  'channel-points': ({ platform, detail }) => ({
    platform: isPlatform(platform) ? platformNames[platform] : platform,
    eventType: 'Channel Points',
    title: `${TESTER} redeemed ${detail || 'a reward'}`,
  }),
  'gifted-sub': () => ({
    eventType: 'gift',
    title: titles.gift,
    giftName: giftedSubDetail,
    giftQuantity: 1,
    senderName: TESTER,
  }),
  'points-wheel': () => ({
    platform: CONTROL_PLATFORM,
    eventType: 'Points Wheel',
    title: 'Points Wheel',
    rewardGame: { kind: 'wheel', labels: ['Test prize', 'Another prize'], selectedIndex: 0 },
  }),
}

/**
 * The limit is applied after lowercasing, since that can make a string longer.
 */
function lowered(value: unknown, fallback: string, most: number): string {
  return text(text(value, 1000, fallback).toLowerCase(), most)
}

/**
 * Blanks go before the cut, so that they don't use up the 100 characters.
 */
function trimmed(value: unknown): string {
  return text(text(value, 1000).trim(), 100)
}

/** The alert that the creator's test button asks for. */
export function testAlertEvent(input: unknown, id: string, now: number): AlertEvent {
  const asked = record(input)
  const platform = lowered(asked.platform, 'twitch', 30)
  const eventType = lowered(asked.eventType, 'follow', 50)
  const detail = trimmed(asked.detail)
  const giftId = trimmed(asked.giftId)
  // For a gift the detail names the gift and not the viewer. Without a detail this is falsy, and
  // spreading it adds nothing.
  const named = eventType === 'gift' && detail
  // Later spreads win, so their order matters. A gift with the detail "Rose" first gets "Rose" as
  // its sender, which the next spread replaces with the tester.
  return {
    createdAt: new Date(now).toISOString(),
    id: `test-${id}`,
    platform,
    eventType,
    title: titles[eventType] ?? 'New follower!',
    message: `${detail || TESTER} triggered a test ${eventType} alert.`,
    // An alert for one viewer is played for that viewer.
    ...(detail && { senderName: detail }),
    ...(named && { giftName: detail, giftQuantity: 1, senderName: TESTER }),
    ...(giftId && (named || eventType === 'channel-points') && { giftId }),
    ...realForms[eventType]?.({ platform, detail }),
  }
}

/*
 * Answers askers who want a creator's alerts, support, alert rules or the fate of recent alerts.
 * The alerts and support answers work by position: an asker sends back the cursor it was last
 * given and gets rows with higher numbers, together with the cursor for its next ask. Alert ids,
 * redemption numbers and the cursor of a first ask are compared with one another, so they have to
 * come from the one rising count in `service.numbers`. Handing out alerts also writes their first
 * delivery time into `feeds.delivered`, from which the activity report tells delivered alerts from
 * waiting ones. Changes to a creator's rules are followed by `service.keep()`.
 */
import { randomUUID } from 'node:crypto'
import { askedChoice, askedFlag, askedText, askedWhole, askedWords } from '../asked.ts'
import {
  type Alert,
  type AlertFeed,
  type AlertTrigger,
  type DeliveryTrail,
  PLATFORM_NAMES,
  PLATFORMS,
  record,
  type SupportBatch,
  type UnknownRecord,
} from '../contract.ts'
import type { Creator } from '../creator.ts'
import type { Answers, Service } from '../service.ts'
import { arcadeNow } from '../stream/arcade-round.ts'
import type { Feeds } from '../stream/feeds.ts'
import { standingsOf } from '../stream/points.ts'

const PAGE_ROWS = 100
const RECENT_SUPPORT = 12
const RECENT_REDEMPTIONS = 50
/**
 * Twenty-four hours in milliseconds; `support-events` leaves out support that is older.
 */
const SUPPORT_LIFE = 86_400_000
const MOST_TRIGGERS = 200
const TRAILS = 100

const askedPosition = (asked: UnknownRecord, field: string) => askedWhole(asked, field, 0, Number.MAX_SAFE_INTEGER)

/** Redemptions that an overlay page shows, which knows no feed of their own. */
function shownRedemptions({ rewardAlerts, showRewardsOnStream }: Creator, { redeemed }: Feeds): Alert[] {
  if (!showRewardsOnStream) return []
  const keyOf = (platform: string, rewardId: string) => `${platform.toLowerCase()} ${rewardId}`
  // Only rewards that are switched off are collected, so a reward without a setting of its own
  // still shows. The key lowers the platform's case on both sides, since "Twitch" and "twitch"
  // would otherwise count as two platforms and a silenced reward would slip through.
  const silent = new Set(rewardAlerts.flatMap((one) => (one.enabled ? [] : keyOf(one.provider, one.rewardId))))
  return redeemed
    .filter(({ redemption: { platform, rewardId } }) => !silent.has(keyOf(platform, rewardId)))
    .map(({ alert }) => alert)
}

function rowsAfter(asked: UnknownRecord, creator: Creator, feeds: Feeds, after: number): Alert[] {
  // An asker that wants channel points gets them as `channelPoints` in the same answer, so their
  // alerts are left out here and don't come twice.
  const others = asked.channelPointsActivity === true ? [] : shownRedemptions(creator, feeds)
  const rows = [...feeds.alerts, ...others].filter(({ id }) => id > after)
  // Two lists were joined, so sorting has to come before the cut: the caller uses the last row's
  // id as its cursor, and rows out of order would be passed over. With 250 rows waiting, three
  // asks bring 100, 100 and 50.
  return rows.sort((one, other) => one.id - other.id).slice(0, PAGE_ROWS)
}

function redemptionsAfter(after: number, { redeemed }: Feeds): AlertFeed['channelPoints'] {
  const items = redeemed.map(({ redemption }) => redemption).filter(({ seq }) => seq > after)
  // Here the newest rows are kept, not the oldest as in `rowsAfter`. With 60 waiting, the answer
  // holds the last 50 and the cursor moves past all 60, so the first ten aren't offered again.
  // With none waiting, the cursor stays at `after`.
  return { cursor: Math.max(after, items.at(-1)?.seq ?? 0), items: items.slice(-RECENT_REDEMPTIONS) }
}

function triggerOf(asked: UnknownRecord): Omit<AlertTrigger, 'id'> {
  return {
    platform: askedWords(asked, 'platform', 50),
    eventType: askedWords(asked, 'eventType', 50),
    detail: askedText(asked, 'detail', 100),
    sound: 'chime',
    graphicStyle: 'classic',
  }
}

/**
 * Sound and graphic style need no comparison, because `triggerOf` gives both the same fixed values
 * each time.
 */
const sameTrigger = (one: Omit<AlertTrigger, 'id'>, other: AlertTrigger) =>
  one.platform === other.platform && one.eventType === other.eventType && one.detail === other.detail

function trailOf(alert: Alert, { delivered }: Feeds, alertsOn: boolean): DeliveryTrail {
  const at = delivered.get(alert.id)
  // Switched-off alerts count as skipped even if a delivery was noted earlier; the time of that
  // delivery still appears as `updatedAt`.
  const state = alertsOn ? (at ? 'delivered' : 'received') : 'skipped'
  const details = {
    delivered: 'QIV Tavrin has taken it in.',
    received: 'No computer has asked for it yet.',
    skipped: 'Alerts are switched off.',
  }
  return {
    id: String(alert.id),
    type: alert.eventType,
    platform: alert.platform,
    occurredAt: alert.createdAt,
    state,
    deliveries: [
      {
        action: 'Alert',
        status: state === 'received' ? 'pending' : state,
        detail: details[state],
        updatedAt: at ?? alert.createdAt,
      },
    ],
  }
}

/** Those whom the creator's stream lists as its latest supporters: who follows is one of them. */
const isRecentSupport = ({ support, eventType }: Alert) => support !== undefined || eventType === 'Follow'

export function alertAnswers(
  service: Service,
): Answers<'alerts' | 'individual-alerts' | 'reliability-activity' | 'support-events'> {
  return {
    alerts(asked, { creator, feeds }) {
      const initialize = askedFlag(asked, 'initialize')
      const after = askedPosition(asked, 'after')
      const arcadeRound = arcadeNow(service, feeds)
      const events = initialize ? [] : rowsAfter(asked, creator, feeds, after)
      const now = new Date().toISOString()
      // Only the first handing out is noted, so asking again with an old cursor doesn't move the
      // delivery time.
      for (const { id } of events) if (!feeds.delivered.has(id)) feeds.delivered.set(id, now)
      const position = service.numbers.last()
      // A first ask starts at the present, with no old redemptions. Later asks that name no
      // position start at 0: the default stands before `...asked`, so a given value replaces it.
      const pointsAfter = initialize
        ? position
        : askedPosition({ channelPointsAfter: 0, ...asked }, 'channelPointsAfter')
      const standings = standingsOf(creator)
      return {
        events,
        cursor: initialize ? position : (events.at(-1)?.id ?? after),
        ...(asked.recentSupport === true && {
          recentEvents: feeds.alerts.filter(isRecentSupport).slice(-RECENT_SUPPORT),
        }),
        settings: {
          tavrinShoutoutsEnabled: creator.thankSupporters,
          individualAlerts: creator.alertTriggers,
          channelPointAlerts: creator.rewardAlerts,
        },
        modules: creator.modules,
        teamControl: creator.teamControl,
        ...(standings && { standings }),
        ...(arcadeRound && { arcadeRound }),
        ...(asked.channelPointsActivity === true && { channelPoints: redemptionsAfter(pointsAfter, feeds) }),
      }
    },

    'individual-alerts'(asked, { creator }) {
      const operation = askedChoice(asked, 'operation', ['list', 'save', 'delete'])
      const rules = creator.alertTriggers
      // Reads the creator's list at the time of the call, while `rules` keeps the list from before
      // the change. It must therefore be called after the new list is assigned.
      const answer = (rule?: AlertTrigger) => ({
        rules: creator.alertTriggers,
        activeRuleIds: creator.alertTriggers.map(({ id }) => id),
        ...(rule && { rule }),
      })
      if (operation === 'list') return answer()
      if (operation === 'delete') {
        creator.alertTriggers = rules.filter(({ id }) => id !== askedText(asked, 'id', 100))
        service.keep()
        return answer()
      }
      const wanted = record(asked.rule)
      const content = triggerOf(wanted)
      const kept = rules.find((known) => sameTrigger(content, known))
      // A rule with the same trigger passes on its id, so saving it twice leaves one rule.
      // Otherwise the given id is used, and a new one is made where there is none.
      const rule = { id: kept?.id ?? (askedText(wanted, 'id', 100) || randomUUID()), ...content }
      // The saved rule goes to the end and the cut takes from the front, so a 201st rule pushes
      // out the one saved longest ago, never the one just saved.
      creator.alertTriggers = [...rules.filter(({ id }) => id !== rule.id), rule].slice(-MOST_TRIGGERS)
      service.keep()
      return answer(rule)
    },

    'reliability-activity'(_asked, { creator, feeds }) {
      // The creator's modules must include `alerts`; without that entry this line throws.
      const alertsOn = creator.modules.find(({ id }) => id === 'alerts')!.enabled
      return {
        activity: feeds.alerts
          .slice(-TRAILS)
          .reverse()
          .map((alert) => trailOf(alert, feeds, alertsOn)),
      }
    },

    'support-events'(asked, { feeds }): SupportBatch {
      askedChoice(asked, 'asyncRefresh', [true])
      const consumer = askedChoice(asked, 'consumer', ['goal-set', 'subscription-goal', undefined])
      const named = consumer ? { consumer } : {}
      if (asked.initialize === true) return { ...named, cursor: service.numbers.last(), events: [], hasMore: false }
      const after = askedPosition(asked, 'after')
      const since = Date.now() - SUPPORT_LIFE
      // A creation time that can't be parsed gives NaN, which fails the comparison, so such a row
      // is left out.
      const waiting = feeds.alerts.filter(
        ({ id, support, createdAt }) => support && id > after && Date.parse(createdAt) > since,
      )
      const page = waiting.slice(0, PAGE_ROWS)
      // With 130 rows waiting, the page holds 100, `hasMore` is true and the cursor is the
      // hundredth row's id, so the next ask brings the other 30. An empty page hands the asker's
      // own cursor back.
      return {
        ...named,
        cursor: page.at(-1)?.id ?? after,
        events: page.map(({ id, platform, support }) => ({
          id,
          platform: PLATFORMS.find((known) => PLATFORM_NAMES[known] === platform)!,
          support: support!,
        })),
        hasMore: waiting.length > page.length,
      }
    },
  }
}

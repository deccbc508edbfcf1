/*
 * Keeps what a creator has set up for channel point rewards: alerts with their own look and sound,
 * and mappings from a reward to an action. Both lists hold at most one entry per reward, because
 * saving first filters out the old entry and then appends the new one. The catalog endpoint
 * reports the rewards of a linked platform, or why they can't be read. Answers about mappings and
 * the catalog state that live execution is off.
 */
import { askedChoice, askedFlag, askedText, askedWords } from '../asked.ts'
import {
  type ChannelPointAlertSetting,
  type ChannelPointProvider,
  PLATFORM_NAMES,
  type RewardCatalog,
  type RewardMapping,
  type UnknownRecord,
} from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Answers, Service } from '../service.ts'

const MOST_ALERTS = 100
const MOST_MAPPINGS = 200
const PROVIDERS = ['twitch', 'kick'] as const
const ONE_LINE = 'Use one line of up to 120 characters.'

interface Rewarded {
  provider: ChannelPointProvider
  rewardId: string
}

/**
 * Provider and id together identify a reward, so the same id on Twitch and on Kick means two
 * different rewards.
 */
const same = (one: Rewarded, other: Rewarded) => one.provider === other.provider && one.rewardId === other.rewardId

function rewardedOf(asked: UnknownRecord): Rewarded {
  const rewardId = askedWords(asked, 'rewardId', 200)
  // Only letters, digits, underscores and hyphens pass, and at least one of them is required.
  if (!/^[\w-]+$/.test(rewardId)) throw new Refusal(400, 'That reward is unknown. Refresh your rewards.')
  return { provider: askedChoice(asked, 'provider', PROVIDERS), rewardId }
}

function rewardAlertOf(asked: UnknownRecord): ChannelPointAlertSetting {
  const rewarded = rewardedOf(asked)
  const template = askedText(asked, 'template', 120, ONE_LINE)
  // Refuses line breaks, tabs and the other control characters, which a check of the length alone
  // would let through.
  if (/[\u0000-\u001f\u007f]/.test(template)) throw new Refusal(400, ONE_LINE)
  return {
    ...rewarded,
    rewardTitle: askedText(asked, 'rewardTitle', 80),
    enabled: askedFlag(asked, 'enabled'),
    template,
    readAloud: askedFlag(asked, 'readAloud'),
    sound: askedChoice(asked, 'sound', ['silent', 'gentle', 'chime', 'celebrate', 'pulse']),
    graphicStyle: askedChoice(asked, 'graphicStyle', ['classic', 'neon', 'glass', 'spotlight']),
    imageUrl: rewarded.provider === 'kick' ? '' : askedText(asked, 'imageUrl', 2000),
  }
}

function catalogOf(creator: Creator, provider: ChannelPointProvider): RewardCatalog {
  const name = PLATFORM_NAMES[provider]
  const link = creator.links[provider]
  // Builds the answer with an empty reward list. The available case below reuses it and puts the
  // real rewards over the empty list.
  const without = (state: RewardCatalog['state'], detail: string): RewardCatalog => ({
    provider,
    state,
    detail,
    rewards: [],
    liveExecutionEnabled: false,
  })
  if (!link) return without('not_connected', `Connect ${name} to see your rewards.`)
  // A linked account is not enough: a revoked link and one without access to rewards both ask the
  // creator for permission.
  if (link.revoked || !link.rewards) return without('missing_permission', `Let QIV read your ${name} rewards first.`)
  const detail = `${creator.rewards[provider].length} rewards on ${name}.`
  return { ...without('available', detail), rewards: creator.rewards[provider] }
}

export function rewardAnswers(
  service: Service,
): Answers<
  | 'GET channel-point-alerts'
  | 'PUT channel-point-alerts'
  | 'DELETE channel-point-alerts'
  | 'PUT channel-point-alerts/show-on-stream'
  | 'GET native-rewards/catalog'
  | 'GET native-rewards'
  | 'PUT native-rewards'
> {
  return {
    'GET channel-point-alerts': (_asked, { creator }) => ({
      alerts: creator.rewardAlerts,
      showOnStream: creator.showRewardsOnStream,
      limit: MOST_ALERTS,
    }),

    'PUT channel-point-alerts'(asked, { creator }) {
      const alert = rewardAlertOf(asked)
      const others = creator.rewardAlerts.filter((known) => !same(known, alert))
      // Counts the alerts other than this reward's own. With 100 saved, editing one leaves 99
      // others and passes, while an alert for a new reward finds 100 and is refused.
      if (others.length >= MOST_ALERTS) {
        throw new Refusal(409, '100 rewards already have their own alert. Reset one first.')
      }
      creator.rewardAlerts = [...others, alert]
      service.keep()
      return { alert }
    },

    'DELETE channel-point-alerts'(asked, { creator }) {
      const rewarded = rewardedOf(asked)
      const others = creator.rewardAlerts.filter((known) => !same(known, rewarded))
      // True only when an alert was there to remove. Deleting one that does not exist is no error
      // and answers false.
      const reset = others.length < creator.rewardAlerts.length
      creator.rewardAlerts = others
      service.keep()
      return { reset }
    },

    'PUT channel-point-alerts/show-on-stream'(asked, { creator }) {
      creator.showRewardsOnStream = askedFlag(asked, 'showOnStream')
      service.keep()
      return { showOnStream: creator.showRewardsOnStream }
    },

    'GET native-rewards/catalog': (asked, { creator }) => catalogOf(creator, askedChoice(asked, 'provider', PROVIDERS)),

    'GET native-rewards': (_asked, { creator }) => ({ mappings: creator.rewardMappings, liveExecutionEnabled: false }),

    'PUT native-rewards'(asked, { creator }) {
      const mapping: RewardMapping = {
        ...rewardedOf(asked),
        action: askedChoice(asked, 'action', ['alert', 'speech']),
        text: askedText(asked, 'text', 300),
        enabled: askedFlag(asked, 'enabled'),
      }
      // An edited mapping moves to the end as the newest. Unlike alerts, mappings are not refused
      // at their limit: the 201st is saved and the one at the front drops out.
      creator.rewardMappings = [...creator.rewardMappings.filter((known) => !same(known, mapping)), mapping].slice(
        -MOST_MAPPINGS,
      )
      service.keep()
      return { mapping, liveExecutionEnabled: false }
    },
  }
}

/*
 * Turns a viewer's spending of channel points into a redemption and its alert. `redeem` finds the
 * reward, or adds an unknown one to the creator's catalog, fills the title template and stores
 * both records as a pair. They go into the list of redemptions, not into the general alerts.
 */
import { randomUUID } from 'node:crypto'
import {
  type CatalogReward,
  type ChannelPointProvider,
  type ChannelPointsActivityItem,
  PLATFORM_NAMES,
} from '../contract.ts'
import { type Creator, loginOf } from '../creator.ts'
import { accountId, type Scene } from './audience.ts'
import { addRedemption } from './feeds.ts'

const TEMPLATE = '{viewer} redeemed {reward}'
const LONGEST_TITLE = 200
const MOST_REWARDS = 50
const UNPRICED = 100

interface Redeeming {
  platform: ChannelPointProvider
  /** The reward's title or id. */
  reward: string
  name: string
  text: string
}

export function addReward(
  creator: Creator,
  platform: ChannelPointProvider,
  title: string,
  cost: number,
): CatalogReward {
  const added = { id: randomUUID(), title, cost, enabled: true, paused: false }
  // Keeps the newest: a 51st reward pushes out the first.
  creator.rewards[platform] = [...creator.rewards[platform], added].slice(-MOST_REWARDS)
  return added
}

function rewardNamed({ creator }: Scene, platform: ChannelPointProvider, name: string): CatalogReward {
  const rewards = creator.rewards[platform]
  // An id must match exactly, a title in any case.
  const known = rewards.find(({ id, title }) => id === name || title.toLowerCase() === name.toLowerCase())
  return known ?? addReward(creator, platform, name, UNPRICED)
}

/** A viewer spends channel points. */
export function redeem(scene: Scene, { platform, reward, name, text }: Redeeming): ChannelPointsActivityItem {
  const { id: rewardId, title: rewardTitle, cost, image } = rewardNamed(scene, platform, reward)
  const settings = scene.creator.rewardAlerts.find(
    (alert) => alert.provider === platform && alert.rewardId === rewardId,
  )
  const words: Record<string, string> = { viewer: name, reward: rewardTitle, cost: cost.toLocaleString('en-US') }
  // `||` makes a template that is empty or only spaces fall back to the usual one, just like
  // missing settings.
  const template = settings?.template.trim() || TEMPLATE
  // The pattern lets through only the three keys of `words`, so the lookup always finds a text. A
  // cost of 1500 is written "1,500". Names are put in by a function, so a "$" in them has no
  // special meaning, and the cut comes last so that long names count towards the limit.
  const title = template.replace(/\{(viewer|reward|cost)\}/g, (_, word: string) => words[word]!).slice(0, LONGEST_TITLE)
  // One number serves as the redemption's `seq` and the alert's `id`, which ties the two together.
  const seq = scene.service.numbers.next()
  const platformName = PLATFORM_NAMES[platform] as ChannelPointsActivityItem['platform']
  const createdAt = new Date().toISOString()
  const redemption: ChannelPointsActivityItem = {
    seq,
    platform: platformName,
    title,
    message: text,
    createdAt,
    readAloud: settings?.readAloud ?? false,
    viewer: name,
    viewerLogin: loginOf(name),
    viewerId: accountId(platform, name),
    rewardId,
    rewardTitle,
  }
  addRedemption(scene.feeds, {
    redemption,
    alert: {
      id: seq,
      platform: platformName,
      eventType: 'Channel Points',
      title,
      message: text,
      createdAt,
      senderName: name,
      senderUsername: loginOf(name),
      giftName: rewardTitle,
      giftId: rewardId,
      // The platform's own picture; an address that a computer sent never reaches a stream.
      ...(image && { profileImageUrl: image }),
    },
  })
  return redemption
}

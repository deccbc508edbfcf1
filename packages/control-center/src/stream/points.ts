/*
 * Ranks viewers by their points, opens points drops and spins the bonus wheel. A drop stands in
 * the creator's alert settings, where `enterDrop` reads its command and closing time, while those
 * who entered are kept in the feeds. The wheel's result goes out as an alert.
 */
import { randomInt } from 'node:crypto'
import type { PointDropEntry, RewardGame, Standings } from '../contract.ts'
import type { Creator } from '../creator.ts'
import type { Scene } from './audience.ts'
import { addAlert } from './feeds.ts'

const RANKS = 10

/** This month's best viewers, or nothing before anyone has points. */
export function standingsOf({ points }: Creator): Standings | undefined {
  if (points.standings.length === 0) return undefined
  // `toSorted` leaves the stored standings as they are. Equal scores keep their stored order and
  // still get different ranks.
  const best = points.standings.toSorted((one, other) => other.score - one.score).slice(0, RANKS)
  return {
    month: new Date().toISOString().slice(0, 7),
    rows: best.map((row, index) => ({ ...row, rank: index + 1 })),
  }
}

export function startDrop({ creator, feeds }: Scene): PointDropEntry {
  const { dropCommand, dropCost, dropSeconds } = creator.points
  const now = Date.now()
  const drop = { command: dropCommand, entryCost: dropCost, serverNow: now, closesAt: now + dropSeconds * 1000 }
  // Otherwise viewers of the previous drop would be told that they have already entered this one.
  feeds.dropEntrants.clear()
  creator.set.alerts = { ...creator.set.alerts, pointDropEntry: drop }
  return drop
}

/** Spins the wheel of bonuses for the whole chat and shows it on the stream. */
export function spinBonusWheel({ service, creator, feeds }: Scene): string {
  const labels = creator.points.wheelLabels
  // Needs at least one label, since `randomInt(0)` throws.
  const selectedIndex = randomInt(labels.length)
  const rewardGame: RewardGame = { kind: 'wheel', labels, selectedIndex }
  addAlert(feeds, {
    id: service.numbers.next(),
    platform: 'QIV Control',
    eventType: 'Points Wheel',
    title: 'The bonus wheel stopped',
    message: labels[selectedIndex]!,
    createdAt: new Date().toISOString(),
    rewardGame,
  })
  return labels[selectedIndex]!
}

/*
 * Runs the one chat game that can be open at a time, held in `feeds.arcade`. Opening puts a fresh
 * round there, and chat lines that match its command add viewers to its map. `arcadeNow` both
 * describes the round and, once its time is up, clears it and turns it into a result alert. No
 * timer runs here, so a round ends only when somebody asks for its state.
 */
import { randomInt, randomUUID } from 'node:crypto'
import type { ArcadeRound } from '../contract.ts'
import type { Service } from '../service.ts'
import { addAlert, type Feeds } from './feeds.ts'
import type { Entrant } from './giveaway-round.ts'

/**
 * A closed round is still told as "closing" for this long: one that closes at 10:00:00 gives way
 * to its result from 10:00:04.
 */
const STARTING_MS = 4000
const NAMED = 8
const PLACES = 4

export const ARCADE_GAMES = {
  pointdrop: { label: 'Pegfall', command: '!drop' },
  crowdrace: { label: 'Crowd Race', command: '!race' },
} as const

/** A game that viewers can join until it closes. It then starts, and its result is told like an alert. */
export interface ArcadeGameRound {
  id: string
  gameId: keyof typeof ARCADE_GAMES
  closesAt: number
  /**
   * Names by entrant key, so joining again updates the name without adding a second chance.
   */
  entrants: Map<string, string>
}

export function openArcade(feeds: Feeds, gameId: ArcadeGameRound['gameId'], seconds: number): ArcadeGameRound {
  feeds.arcade = { id: randomUUID(), gameId, closesAt: Date.now() + seconds * 1000, entrants: new Map() }
  return feeds.arcade
}

/** Answers whether the line joins the game, for the first time or again. */
export function joinArcade({ arcade }: Feeds, { key, name }: Entrant, text: string): boolean {
  // Joining stops at `closesAt`, although the round stays in the feeds for the closing phase.
  if (!arcade || arcade.closesAt <= Date.now()) return false
  if (text.trim().toLowerCase() !== ARCADE_GAMES[arcade.gameId].command) return false
  arcade.entrants.set(key, name)
  return true
}

function finish(service: Service, feeds: Feeds, { id, gameId, entrants }: ArcadeGameRound): void {
  // A copy to draw from. Each pick is spliced out, so nobody takes two places; the number of
  // places is fixed beforehand, and 3 entrants give 3 places.
  const left = [...entrants.values()]
  const placements = Array.from({ length: Math.min(PLACES, left.length) }, (_, index) => ({
    place: index + 1,
    name: left.splice(randomInt(left.length), 1)[0]!,
  }))
  const title = `${ARCADE_GAMES[gameId].label} results`
  addAlert(feeds, {
    id: service.numbers.next(),
    platform: 'QIV Control',
    eventType: 'Arcade Result',
    title,
    message: '',
    createdAt: new Date().toISOString(),
    arcadeGame: { gameId, roundId: id, title, entrants: entrants.size, placements },
  })
}

/** The round as the alert feed tells it. One whose time is up ends here. */
export function arcadeNow(service: Service, feeds: Feeds): ArcadeRound | null {
  const { arcade } = feeds
  if (!arcade) return null
  const now = Date.now()
  if (now >= arcade.closesAt + STARTING_MS) {
    // Cleared before the result is told, so the next call finds no round and can't tell it twice.
    feeds.arcade = undefined
    finish(service, feeds, arcade)
    return null
  }
  const names = [...arcade.entrants.values()]
  // With 11 entrants, 8 are named and `more` is 3.
  const drawn = names.slice(0, NAMED).map((name) => ({ name }))
  return {
    gameId: arcade.gameId,
    ...ARCADE_GAMES[arcade.gameId],
    status: now < arcade.closesAt ? 'open' : 'closing',
    closesAt: arcade.closesAt,
    serverNow: now,
    entrants: names.length,
    drawn,
    more: names.length - drawn.length,
  }
}

/*
 * Runs a creator's giveaway from opening to claim, and takes in the TikTok messages that the app
 * passes on. The single running round lives in `feeds.round`; the answers check what was asked and
 * leave the rules to the round's own functions. Round and draw ids travel with later requests, so
 * that a reveal or a win names the draw it belongs to. A TikTok message may count for the arcade,
 * as a claim or as an entry, tried in that order.
 */
import { askedChoice, askedText, askedWhole, askedWords } from '../asked.ts'
import type { Claim, DirectEvent, GameStatus, GiveawayStartRequest } from '../contract.ts'
import type { Creator } from '../creator.ts'
import { Refusal } from '../refusal.ts'
import type { Answers, Service } from '../service.ts'
import { enterDrop, entrantOf } from '../stream/audience.ts'
import type { Feeds } from '../stream/feeds.ts'
import * as round from '../stream/giveaway-round.ts'

const LONGEST_REVEAL = 14_400
const MOST_WINS = 1000
const DIRECT_ID = /^direct:[0-9a-f]{64}$/

type GiveawayPath = `giveaways/${'start' | 'state' | 'draw' | 'reveal' | 'won' | 'resume' | 'remove'}`

/** Opens a giveaway; what isn't given comes from the creator's saved setup. */
export function startGiveaway(
  { giveaways }: Creator,
  feeds: Feeds,
  given: Pick<GiveawayStartRequest, 'prizeName' | 'keyword'> & Partial<Creator['giveaways']>,
): round.Round {
  // These two are kept out of the round because `giveaways/state` and `giveaways/draw` read them
  // from the creator each time. A change to them therefore also reaches a giveaway that is already
  // open.
  const { showOpenWheel: _shown, claimNeeded: _claimed, ...setup } = giveaways
  // Given values win over the saved setup. Callers must leave out a key they have no value for,
  // since a key holding undefined would wipe out the saved value; that is why `giveaways/start`
  // adds its options conditionally.
  feeds.round = round.openRound(feeds.round, { ...setup, ...given })
  return feeds.round
}

export function giveawayAnswers(service: Service): Answers<GiveawayPath> {
  return {
    'giveaways/start'(asked, { creator, feeds }) {
      askedChoice(asked, 'useSavedSetup', [true])
      const started = startGiveaway(creator, feeds, {
        prizeName: askedWords(asked, 'prizeName', 160, 'Name the prize in up to 160 characters.'),
        keyword: askedWords(asked, 'keyword', 31, 'Choose an entry word of up to 31 characters.'),
        ...(asked.maximumWins !== undefined && { maximumWins: askedWhole(asked, 'maximumWins', 1, MOST_WINS) }),
        ...(asked.claimSeconds !== undefined && { claimSeconds: askedChoice(asked, 'claimSeconds', [15, 30, 45, 60]) }),
        ...(asked.spinDurationSeconds !== undefined && {
          spinDurationSeconds: askedChoice(asked, 'spinDurationSeconds', [6, 10, 15, 20]),
        }),
      })
      return { giveaway: started.giveaway }
    },

    'giveaways/state': (_asked, { creator, feeds }) => round.roundState(feeds.round, creator.giveaways.showOpenWheel),

    'giveaways/draw': (_asked, { creator, feeds }) =>
      round.drawWinner(feeds.round, service.numbers.next(), creator.giveaways.claimNeeded),

    'giveaways/reveal'(asked, { feeds }) {
      // In seconds, so a draw can be held back for up to four hours.
      const seconds = askedWhole(asked, 'revealSeconds', 0, LONGEST_REVEAL)
      round.holdBack(feeds.round, askedText(asked, 'giveawayId', 100), Number(asked.drawId), seconds)
      return {}
    },

    'giveaways/won'(asked, { feeds }) {
      round.settleAsWon(feeds.round, askedText(asked, 'giveawayId', 100), Number(asked.drawId))
      return {}
    },

    'giveaways/resume'(_asked, { feeds }) {
      round.resume(feeds.round)
      return {}
    },

    'giveaways/remove'(asked, { feeds }) {
      round.remove(feeds.round, askedWords(asked, 'account', 250))
      return {}
    },
  }
}

function directEventOf(value: unknown): DirectEvent {
  // The cast checks nothing by itself; the lines below do. Spreading turns a missing event into an
  // empty record, so an empty list reaches the check instead of failing on a property.
  const event = value as DirectEvent
  const handle = askedWords({ ...event }, 'authorUsername', 100).toLowerCase()
  // The id must be `direct:` followed by exactly 64 lower-case hex digits; capitals are refused.
  if (!DIRECT_ID.test(event.id) || event.platform !== 'tiktok' || event.source !== 'direct-tiktok') {
    throw new Refusal(400, 'This TikTok message could not be understood.', { code: 'invalid_event' })
  }
  // The lower-case handle serves as both username and name, so "Viewer_One" and "viewer_one" are
  // the same entrant.
  return { ...event, authorUsername: handle, authorName: handle, message: askedText({ ...event }, 'message', 500) }
}

/** What the assistant read on TikTok, for giveaways and games. */
export function directEventAnswers(service: Service): Answers<'/api/bridge/events'> {
  return {
    '/api/bridge/events'(asked, { creator, feeds }) {
      // One event is taken per request, which is why the answer says that it accepted 1.
      const [first] = Array.isArray(asked.events) ? asked.events : []
      const event = directEventOf(first)
      const viewer = entrantOf('tiktok', event.authorUsername)
      const played: GameStatus | undefined = enterDrop({ service, creator, feeds }, viewer, event.message)
      // Claiming comes before entering, so that a winner's reply settles the prize and isn't also
      // taken as an entry.
      const claimed = round.claim(feeds.round, viewer)
      // A message may arrive after the round opened and yet be older. Written at 19:59:58 for a
      // round opened at 20:00:00, it is no entry. Without a round, the comparison is with 0, so
      // the message isn't early.
      const early = Date.parse(event.occurredAt) < (feeds.round?.openedAt ?? 0)
      if (!claimed && !early) round.enterByChat(feeds.round, viewer, event.message)
      const claims: Claim[] = claimed
        ? [
            {
              eventId: event.id,
              drawId: claimed.id,
              winner: claimed.winner.name,
              opensAt: claimed.claimOpensAt,
              deadline: claimed.claimDeadline,
              claimedAt: claimed.claimedAt!,
            },
          ]
        : []
      return { accepted: 1, gameResults: played ? [{ id: event.id, status: played }] : [], giveawayClaims: claims }
    },
  }
}

/*
 * Tells of a winner in two steps: first the creator's window and the crowd, then the chats, after
 * the service's latest draw has been compared with the notice. A winner who must claim is matched
 * against the claim window as well, and the line is offered again to chats that open while the
 * claim waits. Whatever keeps the line from being posted becomes a sentence for the creator.
 */
import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { isRecord, record, text, type UnknownRecord } from '../../../base/core/normalize.ts'
import { wait } from '../../../base/core/wait.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import {
  giveawayWinnerMessage,
  noClaimWinnerMessage,
  soleSurvivorWinnerMessage,
} from '../../../chat/chat-readers/announcement-messages.ts'
import {
  type Announcement,
  type AnnouncementOutcome,
  type ChatReaders,
  deliverySentence,
} from '../../../chat/chat-readers/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import { type GiveawayWinnerNotice, giveawaysBridge } from '../bridge.ts'
import { entrantOf, LONGEST_PRIZE } from '../giveaway-answers.ts'
import type { CurrentClaim } from './claim-windows.ts'
import { STATE_LIMIT } from './giveaway-stage.ts'

export interface PublicationOptions {
  core: Core
  modules: Pick<WidgetModules, 'moduleEnabledLocal'>
  announcements: ChatReaders['announcements']
  words: Pick<StreamWords, 'posted' | 'isRemoved'>
  claim(): CurrentClaim | undefined
  celebrate(): void
}

const sentences = {
  checking: 'Checking the winner announcement…',
  unmatched: 'The winner could not be matched to the saved draw. Check giveaway history before announcing.',
  oldService: 'Winner chat announcement needs the updated QIV service. Your draw and claim window are unchanged.',
  unverified: 'Winner chat announcement could not be verified. Check the current giveaway before posting manually.',
  failed: 'Winner chat delivery could not be verified. Check the service connection before posting manually.',
} as const

/**
 * Also noted by the setup of the giveaways when a judged draw is left without a result.
 */
export const removedWinner = 'The viewer who was drawn has been removed from your chat. Draw the next winner.'

/** How often it is looked whether a chat is read by now. */
const LOOK_MS = 1000

interface ChatLine {
  drawId: number
  message: string
  /** Whoever has to claim hears of it only while they can. */
  until: number
}

/** Why no line is posted, as a sentence for the creator. */
type WinnerLine = ChatLine | string

/** Who hears of a winner. The chats hear of them early when the app ends, the others only when it is back. */
export type Audience = 'all' | 'chats' | 'all but chats'

/**
 * The stream has seen who won: tells the window, the crowd, and the live chats once the service's own record agrees.
 * Settles when that was read, since the next draw takes its place there.
 */
export async function publishGiveawayWinner(
  parts: PublicationOptions,
  notice: GiveawayWinnerNotice,
  audience: Audience,
): Promise<void> {
  // Creator, scope and claim are taken once, before anything is awaited, so a later change of
  // account or claim can't slip into this announcement.
  const { core, modules, announcements, words, celebrate } = parts
  const creator = core.account.creatorId
  const scope = core.account.scope()
  const claim = parts.claim()
  const enabled = () => modules.moduleEnabledLocal('giveaways')
  const note = (sentence: string) => announcements.note('giveaways', sentence)
  const viewer = notice.viewer ?? entrantOf(notice.winner)
  // A removed viewer ends it here, before the window, the crowd or a chat hears the name.
  if (words.isRemoved(viewer)) return note(removedWinner)

  async function winnerLine(): Promise<WinnerLine> {
    const state = confirmed(await core.api('giveaways/state', {}, { limit: STATE_LIMIT }))
    const name = words.posted(viewer)
    return notice.claimless
      ? lineWithoutClaim(state, notice, name)
      : lineToClaim(state, notice, name, claim!, core.serviceClock.now())
  }

  // Posts once, then keeps looking for further chats while the claim waits. The check is handed
  // along with the line and asks anew each time, so switching giveaways off, removing the viewer
  // or passing the deadline forbids it. Without a claim the time is Infinity and never runs out.
  async function post({ drawId, message, until }: ChatLine): Promise<void> {
    const allowed = () => enabled() && !words.isRemoved(viewer) && core.serviceClock.now() < until
    const line = {
      creator,
      id: `giveaway-winner:${drawId}`,
      feature: 'giveaways',
      evenOnStandby: true,
      allowed,
      message,
      names: [viewer],
    }
    // Gathers the outcomes of every round, so that the sentence after a late chat still covers the
    // earlier ones.
    const told: AnnouncementOutcome[] = []
    const sentence = (outcomes: readonly AnnouncementOutcome[]) => deliverySentence([...told, ...outcomes])
    const publish = async (to: Partial<Announcement> = {}) => {
      const outcomes = await announcements.publish({ ...line, ...to })
      told.push(...outcomes)
      if (claim) claim.isTold ||= outcomes.some(({ status }) => status !== 'unconfirmed')
    }
    await publish()
    // Without a claim this is false at once, so such a winner is published a single time.
    const canClaim = () => scope.current() && allowed() && claim?.status === 'waiting'
    // When the app has just started, its readers are about to, one after the other.
    while (canClaim()) {
      // A second may be enough for the claim to be settled or the account to change, so both are
      // asked again before publishing.
      await wait(LOOK_MS)
      if (!canClaim()) return
      const platforms = announcements.open.filter((open) => !told.some(({ platform }) => platform === open))
      if (platforms.length > 0) await publish({ platforms, sentence })
    }
  }

  // The window and the crowd come before the service is asked, so they don't depend on its answer.
  if (audience !== 'chats') {
    try {
      core.bridge.push(giveawaysBridge.onGiveawayWinner, notice)
    } catch {
      // The window is being closed; the chats hear of the winner all the same.
    }
    if (enabled()) celebrate()
  }
  if (audience === 'all but chats') return
  if (!notice.claimless && !claim) return
  note(sentences.checking)
  // Starts as untold; the first outcome other than "unconfirmed" sets it, and later rounds can't
  // take it back.
  if (claim) claim.isTold = false
  const failed = () => {
    if (scope.current()) note(sentences.failed)
  }
  try {
    // Only this reading is awaited. The posting may last as long as the claim, so it runs on by
    // itself and reports its own failure.
    const line = await winnerLine()
    if (!scope.current()) return
    if (typeof line === 'string') note(line)
    else post(line).catch(failed)
  } catch {
    failed()
  }
}

/**
 * The service's prize name goes first; the one in the notice stands in when that is empty.
 */
const prizeOf = (state: UnknownRecord, notice: GiveawayWinnerNotice) =>
  text(record(state.giveaway).prizeName, LONGEST_PRIZE) || notice.prizeName

/**
 * The latest draw has to carry the winner's name, and the draw id too if the notice has one.
 * Without an id, the name alone decides.
 */
function lineWithoutClaim(state: UnknownRecord, notice: GiveawayWinnerNotice, name: string): WinnerLine {
  const { winner, drawId, soleSurvivor } = notice
  const draw = record(state.latestDraw)
  const isThisDraw = draw.displayName === winner && (drawId === undefined || draw.id === drawId)
  if (!isThisDraw) return sentences.unmatched
  const message = soleSurvivor ? soleSurvivorWinnerMessage : noClaimWinnerMessage
  return { drawId: Number(draw.id), message: message(name, prizeOf(state, notice)), until: Infinity }
}

/**
 * Name, opening time and deadline must all equal what the claim holds, and the id must be a
 * positive whole number, since it becomes part of the announcement's id.
 */
function lineToClaim(
  state: UnknownRecord,
  notice: GiveawayWinnerNotice,
  name: string,
  claim: CurrentClaim,
  now: number,
): WinnerLine {
  const draw = state.latestDraw
  if (draw === undefined) return sentences.oldService
  if (!isRecord(draw)) return sentences.unverified
  const deadline = Date.parse(claim.deadline)
  const isThisDraw =
    Number.isSafeInteger(draw.id) &&
    Number(draw.id) > 0 &&
    draw.displayName === notice.winner &&
    draw.claimOpensAt === claim.opensAt &&
    draw.claimDeadline === claim.deadline
  // Written as "not later than now" so that an unreadable deadline, which parses to NaN, is
  // refused like one that has passed.
  if (!isThisDraw || !(deadline > now)) return sentences.unverified
  const message = giveawayWinnerMessage(name, prizeOf(state, notice))
  return { drawId: Number(draw.id), message, until: deadline }
}

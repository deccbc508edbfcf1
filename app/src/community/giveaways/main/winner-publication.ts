import { type Core, confirmed } from '../../../base/core/main/index.ts'
import { isRecord, record, text, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import {
  giveawayWinnerMessage,
  noClaimWinnerMessage,
  soleSurvivorWinnerMessage,
} from '../../../chat/chat-readers/announcement-messages.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import { type GiveawayWinnerNotice, giveawaysBridge } from '../bridge.ts'
import { LONGEST_PRIZE } from '../giveaway-answers.ts'
import type { CurrentClaim } from './claim-windows.ts'
import { STATE_LIMIT } from './giveaway-stage.ts'

export interface PublicationOptions {
  core: Core
  modules: Pick<WidgetModules, 'moduleEnabledLocal'>
  announcements: ChatReaders['announcements']
  words: Pick<StreamWords, 'posted'>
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

/** The line for the live chats; or why none is posted, as a sentence for the creator. */
type WinnerLine = { drawId: number; message: string; until: number } | string

/** The stream has seen who won: tells the window, the crowd, and the live chats once the service's own record agrees. */
export function publishGiveawayWinner(parts: PublicationOptions, notice: GiveawayWinnerNotice): void {
  const { core, modules, announcements, words, celebrate } = parts
  const creator = core.account.creatorId
  const scope = core.account.scope()
  const claim = parts.claim()
  const enabled = () => modules.moduleEnabledLocal('giveaways')
  const note = (sentence: string) => announcements.note('giveaways', sentence)

  async function announce(): Promise<void> {
    const state = confirmed(await core.api('giveaways/state', {}, { limit: STATE_LIMIT }))
    if (!scope.current()) return
    const name = words.posted(notice.winner)
    const line = notice.claimless
      ? lineWithoutClaim(state, notice, name)
      : lineToClaim(state, notice, name, claim!, core.serviceClock.now())
    if (typeof line === 'string') return note(line)
    await announcements.publish({
      creator,
      id: `giveaway-winner:${line.drawId}`,
      feature: 'giveaways',
      allowed: () => enabled() && core.serviceClock.now() < line.until,
      message: line.message,
    })
  }

  try {
    core.bridge.push(giveawaysBridge.onGiveawayWinner, notice)
  } catch {
    // The window is being closed; the chats hear of the winner all the same.
  }
  if (enabled()) celebrate()
  if (!notice.claimless && !claim) return
  note(sentences.checking)
  announce().catch(() => scope.current() && note(sentences.failed))
}

const prizeOf = (state: UnknownRecord, notice: GiveawayWinnerNotice) =>
  text(record(state.giveaway).prizeName, LONGEST_PRIZE) || notice.prizeName

function lineWithoutClaim(state: UnknownRecord, notice: GiveawayWinnerNotice, name: string): WinnerLine {
  const { winner, drawId, soleSurvivor } = notice
  const draw = record(state.latestDraw)
  const isThisDraw = draw.displayName === winner && (drawId === undefined || draw.id === drawId)
  if (!isThisDraw) return sentences.unmatched
  const message = soleSurvivor ? soleSurvivorWinnerMessage : noClaimWinnerMessage
  return { drawId: Number(draw.id), message: message(name, prizeOf(state, notice)), until: Infinity }
}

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
  if (!isThisDraw || !(deadline > now)) return sentences.unverified
  const message = giveawayWinnerMessage(name, prizeOf(state, notice))
  return { drawId: Number(draw.id), message, until: deadline }
}

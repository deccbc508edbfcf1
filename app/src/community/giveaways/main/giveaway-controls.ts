/*
 * Opens a giveaway through the service, reads its state for the controls and hides its wheel. A
 * start checks the keyword first, then asks the service, and only then changes the shared stage,
 * which other giveaway code reads as well. The account scope is taken before the first wait and
 * checked before the stage changes, so an answer for one creator doesn't land on the stage of the
 * next. The chat announcement runs on its own and asks the stage whether it is still wanted.
 */
import { randomUUID } from 'node:crypto'
import { answered, type Core, isTransient } from '../../../base/core/main/index.ts'
import { record, text, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { GiveawayStartRequest } from '../../../base/core/service-contract.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { giveawayEntryMessage } from '../../../chat/chat-readers/announcement-messages.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { commandWord } from '../../../chat/chat-rules/chat-commands.ts'
import type { GiveawayQuickState, GiveawayStart } from '../bridge.ts'
import { LONGEST_KEYWORD, LONGEST_PRIZE, USUAL_KEYWORD } from '../giveaway-answers.ts'
import { isCollecting } from '../giveaway-display-state.ts'
import { spinTimes } from '../giveaway-reveal.ts'
import type { ClaimWindows } from './claim-windows.ts'
import { type GiveawayStage, STATE_LIMIT } from './giveaway-stage.ts'

/** The commands of the game queue, while viewers can use them. */
export interface QueueCommands {
  enabled: boolean
  settings: { join: string; leave: string; position: string }
}

export interface ControlOptions {
  core: Core
  modules: Pick<WidgetModules, 'moduleEnabledLocal'>
  announcements: ChatReaders['announcements']
  stage: GiveawayStage
  claims: Pick<ClaimWindows, 'hear'>
  /**
   * Undefined counts as a queue without commands.
   */
  queue(creatorId: string): Promise<QueueCommands | undefined>
  commands: Pick<ChatReaders['commands'], 'requireFree'>
}

const claimTimes = [15, 30, 45, 60] as const

/** Numbers may come as text. What the service doesn't offer is left to the creator's saved setup. */
const offered = <const Seconds extends number>(value: unknown, seconds: readonly Seconds[]) =>
  seconds.find((each) => each === Number(value))

/**
 * Works on unchecked input: "3" for `maximumWins` is sent as 3, while 0, 2.5 or "abc" leave the
 * field out. Likewise "30" claim seconds are sent as 30, and 20 are left out.
 */
function startRequest(asked: GiveawayStart): GiveawayStartRequest {
  const wins = Number(asked.maximumWins)
  const claimSeconds = offered(asked.claimSeconds, claimTimes)
  const spinDurationSeconds = offered(asked.spinDurationSeconds, spinTimes)
  return {
    prizeName: text(asked.prizeName, LONGEST_PRIZE),
    keyword: text(asked.keyword, LONGEST_KEYWORD) || USUAL_KEYWORD,
    useSavedSetup: true,
    ...(Number.isInteger(wins) && wins > 0 && { maximumWins: wins }),
    ...(claimSeconds && { claimSeconds }),
    ...(spinDurationSeconds && { spinDurationSeconds }),
  }
}

/** Opens entries, tells how the giveaway stands, and takes it off the stream. */
export class GiveawayControls {
  readonly #parts: ControlOptions

  constructor(parts: ControlOptions) {
    this.#parts = parts
  }

  /** `signal`: aborted when the wheel was taken off the stream meanwhile, where it then stays away. */
  async start(input: GiveawayStart, signal: AbortSignal): Promise<{ message: string }> {
    const { core, stage } = this.#parts
    const asked: GiveawayStart = record(input)
    const scope = core.account.scope()
    // Comes before the request, so a refused keyword opens nothing. An empty one is checked as the
    // usual keyword, which the request then sends.
    await this.#refuseTaken(core.account.creatorId, (text(asked.keyword, Infinity) || USUAL_KEYWORD).trim())
    if (!scope.current()) throw new Error('The creator changed. Reopen giveaway controls.')
    const opened = await this.#open(startRequest(asked))
    // Unlike at the check above, the giveaway is open by now, for the creator before. The stage
    // isn't told of it.
    if (!scope.current()) {
      throw new Error('The creator changed. Review the giveaway in the original account before starting another.')
    }
    const keyword = text(opened.keyword, Infinity) || USUAL_KEYWORD
    const prizeName = text(opened.prizeName, Infinity)
    const open = `The giveaway for ${prizeName || 'the prize'} is open.`
    // Has to come before `hide()`, which marks the giveaway the stage knows as hidden. With the
    // earlier id marked, the new wheel would come back into the picture.
    stage.hear({ giveaway: opened })
    // An abort doesn't undo the start: viewers can enter, only the wheel stays away.
    if (signal.aborted) stage.hide()
    else stage.show()
    if (opened.entryMode === 'manual') {
      // `show()` leaves the banner alone, so one from an earlier giveaway would still call viewers
      // to enter.
      stage.banner = undefined
      return { message: `${open} Only names you add take part.` }
    }
    const banner = {
      prizeName: text(prizeName.trim(), LONGEST_PRIZE),
      keyword: text(keyword.trim(), LONGEST_KEYWORD),
    }
    // Set after `hide()`, which clears the banner. A hidden giveaway needs it too, as the stage
    // takes the entry word from it.
    stage.banner = banner
    const id = text(opened.id, Infinity) || randomUUID()
    // Compares the object, not its text: a later giveaway with the same prize and keyword has
    // another banner, which ends this announcement.
    this.#announce(id, giveawayEntryMessage(prizeName, keyword), () => stage.banner === banner)
    return { message: `${open} Viewers can type ${keyword} as one word to enter.` }
  }

  /** The service may have opened it although its answer got lost. */
  async #open(request: GiveawayStartRequest): Promise<UnknownRecord> {
    const { core, stage } = this.#parts
    // Read before the request, to tell a new giveaway from the one already known.
    const before = stage.giveaway
    let lost: unknown
    try {
      return record(answered(await core.api('giveaways/start', request), 'giveaway').giveaway)
    } catch (error) {
      if (!isTransient(error)) throw error
      lost = error
    }
    // If this fails too, nothing is found and the first error is thrown.
    const state = await core.api('giveaways/state', {}, { limit: STATE_LIMIT }).catch(() => undefined)
    const opened = record(record(state).giveaway)
    // With "a" known before, an open giveaway "b" with the requested prize is taken as this one;
    // "a" itself is not, and the start fails.
    const isOurs = opened.id !== before && opened.prizeName === request.prizeName
    if (isCollecting(state) && isOurs) return opened
    throw lost
  }

  async quickState(): Promise<GiveawayQuickState> {
    const { core, announcements, stage, claims } = this.#parts
    const scope = core.account.scope()
    const state = answered(await core.api('giveaways/state', {}, { limit: STATE_LIMIT }), 'giveaway')
    if (!scope.current()) throw new Error('Your creator profile changed.')
    // Comes before `hidden` is worked out, since hearing of another giveaway than the hidden one
    // brings the wheel back.
    stage.hear(state)
    claims.hear(state)
    return {
      ...(state as Partial<GiveawayQuickState>),
      chatStatus: announcements.status('giveaways'),
      hidden: isCollecting(state) && stage.isHidden,
    }
  }

  /** Entries, the draw and a winner's claim stay as they are. */
  hide(): { hiddenThrough: number } {
    if (!this.#parts.core.account.creatorId) throw new Error('Reconnect your creator profile.')
    return this.#parts.stage.hide()
  }

  /** Nobody waits for it; its outcome is the status line of the chats. */
  #announce(id: string, message: string, stillOpen: () => boolean): void {
    const { core, modules, announcements, stage } = this.#parts
    // A function, so that a switched-off feature, a hidden wheel or a replaced banner counts at
    // the moment it is called.
    const allowed = () => modules.moduleEnabledLocal('giveaways') && !stage.isHidden && stillOpen()
    const creator = core.account.creatorId
    const opening = { creator, id: `giveaway-open:${id}`, feature: 'giveaways', evenOnStandby: true, allowed, message }
    announcements.publish(opening).catch(() => {})
  }

  /** Whoever enters with another feature's command would be answered by that one as well. */
  async #refuseTaken(creatorId: string, keyword: string): Promise<void> {
    const queue = creatorId ? await this.#parts.queue(creatorId) : undefined
    const { join, leave, position } = queue?.settings ?? {}
    // Words of a queue that is switched off are free to use.
    if (queue?.enabled && [join, leave, position].includes(commandWord(keyword))) {
      throw new Error(
        'This keyword is used by the game queue. Choose another giveaway keyword or stop queue commands first.',
      )
    }
    this.#parts.commands.requireFree('giveaways', [keyword])
  }
}

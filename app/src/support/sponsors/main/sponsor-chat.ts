/*
 * Decides what a chat line asks of the sponsors and does it through the host. `line` first drops
 * lines that are old or already seen, then tries the moderators' goal command, and only then looks
 * for a sponsor's own command. Lines are aged by the service's clock, while the pause between
 * replies is measured with the host's other clock. Failures in sending end as a sentence to
 * `trouble`.
 */
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { canWriteTo } from '../../../chat/chat-readers/chat-platforms.ts'
import { commandWord } from '../../../chat/chat-rules/chat-commands.ts'
import { chatAudienceAllows } from '../../../voice/speech/chat-audience.ts'
import { parseSponsorGoalAmount, sponsorCommandReply } from '../sponsor-details.ts'
import type { Sponsor } from './sponsor.ts'

const OLDEST_LINE = 120_000
/**
 * Holds for each sponsor on each platform separately, so one sponsor's reply doesn't silence
 * another's.
 */
const BETWEEN_REPLIES = 30_000
const MOST_SEEN = 300

export interface SponsorChatHost {
  sponsors(): readonly Sponsor[]
  count(sponsor: string, platform: PlatformId): void
  send(platform: PlatformId, message: string, replyTo: string): Promise<void>
  changeGoal(sponsor: Sponsor, change: 'add' | 'set', amount: number): Promise<unknown>
  trouble(sentence: string): void
  /** The service's time, by which lines are dated. */
  serviceNow(): number
  now(): number
}

export interface SponsorGoalLine {
  change: 'add' | 'set'
  /**
   * Kept as text, because reading it takes the goal it is meant for, which is not known yet.
   */
  amount: string
  /** The command of the sponsor that is meant; empty when none was named. */
  target: string
}

/** What a moderator wants of a sponsor's goal, such as "!sponsorgoal add 25 !code". */
export function parseSponsorGoalChat(line: string): SponsorGoalLine | undefined {
  // "!SponsorGoal ADD 25 !Code" gives "add", "25" and "code". A line that lacks the amount doesn't
  // match, and is then treated like any other command.
  const found = /^!sponsorgoal\s+(add|set)\s+(\S+)(?:\s+!?([a-z0-9_]{2,24}))?$/i.exec(line.trim())
  const [, change, amount, target = ''] = found ?? []
  if (!change || !amount) return undefined
  return { change: change.toLowerCase() as 'add' | 'set', amount, target: target.toLowerCase() }
}

/** Answers the sponsors' commands, and lets moderators move their goals. */
export class SponsorChat {
  readonly #host: SponsorChatHost
  readonly #seen = new Set<string>()
  /** Until when a sponsor says nothing more in a chat. */
  readonly #quiet = new Map<string, number>()

  constructor(host: SponsorChatHost) {
    this.#host = host
  }

  async line(message: TavrinChatMessage): Promise<void> {
    if (message.catchUp || !this.#isNew(message)) return
    const goal = parseSponsorGoalChat(message.message)
    if (goal) return this.#moveGoal(message, goal)
    const word = commandWord(message.message)
    const sponsor = this.#host.sponsors().find(({ details }) => word === `!${details.chat.command}`)
    if (sponsor) await this.#answer(message, sponsor)
  }

  #isNew({ platform, id, authorId, publishedAt, message }: TavrinChatMessage): boolean {
    // A missing or unreadable date gives NaN, for which this comparison is false, so such a line
    // goes on to the check for repeats.
    if (this.#host.serviceNow() - Date.parse(publishedAt ?? '') > OLDEST_LINE) return false
    // Lines without an id are told apart by author, date and text together.
    const key = `${platform}:${id || [authorId, publishedAt, message].join(':')}`
    if (this.#seen.has(key)) return false
    this.#seen.add(key)
    forgetOldest(this.#seen, MOST_SEEN)
    return true
  }

  async #answer({ platform, id }: TavrinChatMessage, sponsor: Sponsor): Promise<void> {
    // Counted before the checks below, so a command also counts where no reply can be written or
    // during the quiet time.
    this.#host.count(sponsor.id, platform)
    if (!canWriteTo(platform)) return
    const reply = sponsorCommandReply(sponsor.details, sponsor.banner)
    const key = `${platform} ${sponsor.id}`
    const now = this.#host.now()
    if (!reply || now < (this.#quiet.get(key) ?? 0)) return
    // Set before sending, or a second command arriving during the wait would be answered too. A
    // reply at 10,000 keeps the sponsor quiet until 40,000, even if sending fails.
    this.#quiet.set(key, now + BETWEEN_REPLIES)
    try {
      await this.#host.send(platform, reply, id)
    } catch {
      this.#host.trouble(
        `A sponsor command reply could not be sent on ${platform}. Check that chat replies are connected there.`,
      )
    }
  }

  async #moveGoal(message: TavrinChatMessage, { change, amount, target }: SponsorGoalLine): Promise<void> {
    if (!chatAudienceAllows({ mode: 'moderators', names: [] }, message)) return
    const running = this.#host.sponsors().filter(({ details: { goal } }) => goal.enabled && goal.target > 0)
    const named = target ? running.find(({ details }) => details.chat.command === target) : undefined
    // A named sponsor must match a running goal, even if just one is running. Without a name, the
    // goal is taken only when it is the only one; otherwise nobody is chosen and the creator is
    // told why.
    const sponsor = target || running.length !== 1 ? named : running[0]
    if (!sponsor) {
      this.#host.trouble(
        running.length > 1
          ? 'A moderator used !sponsorgoal without naming the sponsor. With several goals running, add the sponsor’s command, for example !sponsorgoal add 25 !code.'
          : 'A moderator used !sponsorgoal, but no sponsor goal is running.',
      )
      return
    }
    const value = parseSponsorGoalAmount(sponsor.details.goal, amount)
    // An amount that can't be read changes nothing, and a failed change doesn't make `line`
    // reject.
    if (value !== undefined) await this.#host.changeGoal(sponsor, change, value).catch(() => {})
  }
}

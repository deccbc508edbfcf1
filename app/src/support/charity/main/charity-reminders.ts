/*
 * Posts the creator's donation reminder to the chats where they are live, and tells the gate how
 * the schedule stands. Each poll passes the guards, loads the project, finds the shown fundraiser
 * and asks the clock which platforms are due; the message is then filled with the donation link
 * and published. The clock's start time is the only state of the schedule: reminders turned off, a
 * hidden fundraiser or charity switched off clear it, and the wait begins anew.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { text } from '../../../base/core/normalize.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { nowhereToPost, type WritablePlatform } from '../../../chat/chat-readers/chat-platforms.ts'
import { type ChatReaders, LONGEST_LINE, LONGEST_SHORT_LINE } from '../../../chat/chat-readers/main/index.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import { projectOf } from '../../../stream/overlay-projects/project-layout.ts'
import type { CharityReminder } from '../../fundraiser/charity-automation.ts'
import { donationLinkOf } from '../../fundraiser/charity-donation-link.ts'
import { charitySettings } from '../charity-settings.ts'
import { shownFundraiser } from '../charity-state.ts'
import type { CharityGate } from './charity-gate.ts'

const MINUTE = 60_000
const FEATURE = 'charity'

/** When the next reminder is due. One that nobody could read is never made up for. */
export class CharityReminderClock {
  #since: number | undefined

  /** Where to post now; mostly nowhere. */
  due(
    { enabled, message, intervalMinutes, platforms }: CharityReminder,
    live: readonly PlatformId[],
    now: number,
  ): WritablePlatform[] {
    if (!enabled || !message.trim()) {
      this.reset()
      return []
    }
    // The first look only starts the interval: with 15 minutes, nothing is due until 900,000 ms
    // have passed.
    this.#since ??= now
    if (now - this.#since < intervalMinutes * MINUTE) return []
    // The interval restarts before the platforms are filtered, so a turn in which no chosen chat
    // is live is used up.
    this.#since = now
    return platforms.filter((platform) => live.includes(platform))
  }

  /** The next reminder waits for a whole interval again. */
  reset(): void {
    this.#since = undefined
  }
}

export interface CharityRemindersOptions {
  core: Pick<Core, 'account' | 'quit' | 'status'>
  account: Pick<AccountSession, 'livePlatforms'>
  gate: CharityGate
  projects: Pick<OverlayProjectStore, 'load'>
  announcements: Pick<ChatReaders['announcements'], 'publish' | 'note' | 'status'>
}

const texts = {
  off: 'Enable reminders and go live to start the schedule.',
  waiting: 'Reminders are on. They are posted while you are live.',
  hidden: 'Reminders wait until your open project shows the fundraiser.',
  noMessage: 'Write a message: without one, nothing is posted.',
  noChat: 'Choose a chat: without one, nothing is posted.',
  noLink: 'The reminder was not posted: this fundraiser has no public donation link yet.',
  failed: 'The reminder could not be posted. The next one is tried in its turn.',
} as const

/** The message as it is posted. What is too long for a chat loses its last words, and never a part of the link. */
function postedLine(message: string, link: string, longest: number = LONGEST_LINE): string {
  // A function as the replacement keeps `$&` and the like in a link as they are; a string would
  // have them expanded.
  const line = message.replaceAll('{link}', () => link)
  if (line.length <= longest || line === message) return line
  const [words = ''] = message.split('{link}')
  // Only the words before the first `{link}` stay. With a limit of 500 and a link of 100
  // characters they get 399, as one goes to the space.
  return `${text(words, Math.max(0, longest - link.length - 1))} ${link}`.trim()
}

/** Why nothing can be posted; empty when all is set up. */
function missing({ enabled, message, platforms }: CharityReminder): string {
  if (!enabled) return texts.off
  if (!message.trim()) return texts.noMessage
  return platforms.length === 0 ? texts.noChat : ''
}

/** Tells the chats now and then where to donate, while the creator is live. */
export class CharityReminders {
  readonly #parts: CharityRemindersOptions
  readonly #clock = new CharityReminderClock()
  #busy = false

  constructor(parts: CharityRemindersOptions) {
    this.#parts = parts
  }

  forget(): void {
    this.#clock.reset()
  }

  /** Looks whether a reminder is due, and posts it. */
  async poll(): Promise<void> {
    const { core, gate } = this.#parts
    // Loading and posting are awaited, so a second poll could start meanwhile and work on the same
    // schedule.
    if (this.#busy || core.quit.quitting || !gate.connected) return
    if (gate.revision === undefined) return this.forget()
    this.#busy = true
    try {
      await this.#remind()
    } catch {
      gate.say({ reminders: texts.failed })
    } finally {
      this.#busy = false
    }
  }

  async #remind(): Promise<void> {
    const { core, account, gate, projects, announcements } = this.#parts
    const creator = core.account.creatorId
    // Taken before the first await, so that another creator or a switched-off charity is noticed
    // after the load. The same check goes to `publish` as `allowed`.
    const isHeld = gate.hold()
    const config = await projects.load()
    const project = projectOf(config, config.activeScene)
    const fundraiser = shownFundraiser(project)
    if (!isHeld()) return
    if (!fundraiser) {
      this.forget()
      return this.#say(charitySettings(project).reminds ? texts.hidden : texts.off)
    }
    const { reminder } = fundraiser.automation
    // `performance.now()` doesn't jump when the computer's clock is set, so the interval stays
    // true.
    const platforms = this.#clock.due(reminder, account.livePlatforms, performance.now())
    if (platforms.length > 0) {
      const link = donationLinkOf(fundraiser.goal)
      const message = postedLine(reminder.message, link)
      const shortMessage = postedLine(reminder.message, link, LONGEST_SHORT_LINE)
      const line = { creator, id: 'reminder', feature: FEATURE, message, shortMessage, platforms, allowed: isHeld }
      // Without a link, a message that changed had a `{link}` that is now a gap, so it is
      // withheld. One without the placeholder is posted as it is.
      if (!link && message !== reminder.message) announcements.note(FEATURE, texts.noLink)
      else await announcements.publish(line)
    }
    const nowhere = nowhereToPost(core.status.status(), reminder.platforms)
    // The first text that isn't empty wins, so a gap in the settings hides what the last post came
    // to.
    this.#say(missing(reminder) || nowhere || announcements.status(FEATURE) || texts.waiting)
  }

  #say(reminders: string): void {
    this.#parts.gate.say({ reminders })
  }
}

/*
 * Joins the sponsors to chat along two paths that share one list of them. A chat line that belongs
 * to a sponsor command goes to `SponsorChat`, which counts, replies or moves a goal through the
 * callbacks given here. A timer that runs during a stream refreshes the list and steps the
 * reminders, which post to chat or tell the creator's window. The timer starts from `follow` and
 * ends itself at the first tick without a stream.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { steadyNow } from '../../../base/core/steady-time.ts'
import type { TavrinChatMessage } from '../../../chat/chat-readers/chat-message.ts'
import { writtenAt } from '../../../chat/chat-readers/written-at.ts'
import { sponsorsBridge } from '../bridge.ts'
import type { SponsorsOptions } from './options.ts'
import type { Sponsor } from './sponsor.ts'
import { SponsorChat } from './sponsor-chat.ts'
import type { SponsorCounts, SponsorLiveStream } from './sponsor-counts.ts'
import type { SponsorGoals } from './sponsor-goals.ts'
import { SponsorReminders } from './sponsor-reminders.ts'

/**
 * In milliseconds. A reminder that falls due between two ticks waits for the next one.
 */
const TICK = 30_000

/**
 * The last three are functions because their answers change during a stream; they are asked again
 * for each line or tick.
 */
export interface JoinChatOptions extends SponsorsOptions {
  counts: SponsorCounts
  goals: SponsorGoals
  sponsors(): Promise<Sponsor[]>
  live(): SponsorLiveStream | undefined
  isOn(): boolean
}

/** Answers sponsors' commands, and reminds viewers and the creator of them. */
export function joinChat(core: Core, options: JoinChatOptions): void {
  const { account, chat, projects, session, counts, goals, live, isOn } = options
  /** Commands are asked for in the middle of a line, when nothing can be waited for. */
  let known: Sponsor[] = []
  // Whose sponsors `known` holds, so that `follow` can tell when the list belongs to another
  // account.
  let knownOf = ''
  async function look(): Promise<void> {
    const { creatorId } = core.account
    const found = creatorId ? await options.sponsors() : []
    // The account may have changed during the load. Without this, one creator's sponsors could end
    // up answering in another's chat.
    if (creatorId !== core.account.creatorId) return
    known = found
    knownOf = creatorId
  }

  // Gives back the platforms where the message was not sent, so an empty list means success. With
  // "sent" on one of two platforms, only the other is returned.
  async function post(message: string, platforms: readonly PlatformId[], replyTo = ''): Promise<PlatformId[]> {
    const creator = core.account.creatorId
    const outcomes = await chat.announcements.publish({ creator, id: 'sponsor', message, platforms, replyTo })
    return outcomes.filter(({ status }) => status !== 'sent').map(({ platform }) => platform)
  }
  const trouble = (sentence: string) => goals.trouble(core.account.creatorId, sentence)

  const lines = new SponsorChat({
    sponsors: () => known,
    count(sponsor, platform) {
      // Outside a stream a command can still be answered, but is not counted.
      const stream = live()
      if (stream) counts.countCommand(stream, sponsor, platform)
    },
    async send(platform, message, replyTo) {
      const failed = await post(message, [platform], replyTo)
      // `SponsorChat` learns of a failure only by a rejection, so the returned list is turned into
      // one.
      if (failed.length > 0) throw new Error('The reply was not confirmed.')
    },
    changeGoal: ({ id }, change, amount) =>
      goals.control(core.account.creatorId, { action: 'goal', sponsorId: id, change, amount }),
    trouble,
    serviceNow: () => core.serviceClock.now(),
    now: steadyNow,
  })
  // Sponsors without a command are dropped, or a bare "!" would be among the words.
  const commands = () => known.flatMap(({ details }) => details.chat.command || [])
  const words = () => ['sponsorgoal', ...commands()].map((command) => `!${command}`)
  // While the feature is off or there are no sponsors, not even `!sponsorgoal` is claimed.
  chat.commands.provide('sponsors', () => (isOn() && known.length > 0 ? words() : []))
  // Two bots that answer each other would talk all night.
  const owns = ({ message, authorName }: TavrinChatMessage) =>
    chat.commands.ownerOf(message) === 'sponsors' && !chat.isBot(authorName)
  chat.listen('sponsors', {
    owns,
    // The date is replaced because `SponsorChat` measures a line's age by the service's clock.
    line: (line) => (owns(line) ? lines.line({ ...line, publishedAt: writtenAt(line, core.serviceClock) }) : undefined),
  })

  const reminders = new SponsorReminders({
    async post(message) {
      const failed = await post(message, chat.announcements.open)
      for (const platform of failed) trouble(`A timed sponsor reminder could not be sent on ${platform}.`)
    },
    remind({ id, name, banner, details }) {
      if (!core.bridge.open) return
      core.bridge.push(sponsorsBridge.onSponsorReminder, {
        sponsorId: id,
        name: banner.name || name || 'Sponsor',
        script: details.chat.script,
        reason: 'scheduled',
      })
    },
  })
  let timer: ReturnType<typeof setInterval> | undefined
  async function tick(): Promise<void> {
    const stream = live()
    if (!stream) {
      // Clearing `timer` as well lets `follow` start a new one for the next stream.
      clearInterval(timer)
      timer = undefined
      await counts.flush()
      return
    }
    await look()
    // The stream may have ended or been followed by another while the sponsors were loading; its
    // start time would then be the wrong one.
    if (!isOn() || live()?.id !== stream.id) return
    // Minutes on the service's clock: a start at 18:00:00 and a tick at 18:20:30 give 20.5.
    await reminders.tick(stream.id, (core.serviceClock.now() - Date.parse(stream.startedAt)) / 60_000, known)
  }
  function follow(): void {
    if (knownOf !== core.account.creatorId) void look().catch(() => {})
    // Runs at every status change, so this check is what keeps it to a single timer.
    if (timer || !live()) return
    // A failed tick is dropped, and the next one tries again.
    timer = setInterval(() => void tick().catch(() => {}), TICK)
    timer.unref?.()
  }

  projects.saved.add(look)
  account.changed.add(look)
  core.status.changed.add(follow)
  session.atStart('sponsors', follow)
}

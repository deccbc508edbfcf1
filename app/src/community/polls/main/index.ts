/*
 * Connects one shared poll to chat, announcements, pages and window. Chat lines go in as votes,
 * lines about the poll go out to the chats whose viewers may vote, and the end of a stream, a
 * switched-off feature or a changed account reaches the poll through listeners. The module holds
 * the poll itself; kept here are `asked`, where its last line arrived, and `evening`, the report
 * opened last. Times are steady inside and are converted on their way out.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import { onTheClock, steadyNow } from '../../../base/core/steady-time.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { isSwitchedOff } from '../../../base/feature-switches/widget-modules.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import { writtenAt } from '../../../chat/chat-readers/written-at.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import type { Rounds } from '../../rounds/main/index.ts'
import { pollsBridge } from '../bridge.ts'
import { STREAM_POLL } from '../poll-on-stream.ts'
import { type PollView, voteWords } from '../shared-poll.ts'
import { SharedPollModule } from './shared-poll-module.ts'

export interface PollsOptions {
  account: Pick<AccountSession, 'changed'>
  modules: Pick<WidgetModules, 'changing' | 'isSwitchedOff'>
  chat: Pick<
    ChatReaders,
    'listen' | 'commands' | 'announcements' | 'hasRead' | 'lostSince' | 'readPlatforms' | 'invitedPlatforms'
  >
  widgets: Pick<OverlayWidgets, 'provideLive'>
  rounds: Pick<Rounds, 'provide'>
  session: Pick<StreamSessionHost, 'atEnd'>
  reports: Pick<StreamReportsHost, 'opened'>
}

const FEATURE = 'poll'
const othersHeard = 'No chat whose viewers may vote is being read.'

/** Pages and window count down by the computer's clock. */
function onClock<View extends PollView | null>(view: View): View {
  if (!view) return view
  const { endsAt, hidesAt } = view
  // Without `hidesAt` the key is left out rather than set to undefined.
  return { ...view, endsAt: onTheClock(endsAt), ...(hidesAt !== undefined && { hidesAt: onTheClock(hidesAt) }) }
}

/** Asks the viewers of all platforms one question at a time. */
export function startPolls(
  core: Core,
  { account, modules, chat, widgets, rounds, session, reports }: PollsOptions,
): void {
  const { announcements, commands } = chat
  // The callbacks use `asked`, `concerned` and `round`, which are declared further down, so the
  // module must not call them while it is being constructed.
  const poll = new SharedPollModule({
    creatorId: () => core.account.creatorId,
    enabled: () => !modules.isSwitchedOff(FEATURE),
    canAnnounce: () => concerned().length > 0,
    async announce(announcement) {
      const platforms = voting(concerned())
      const line = { creator: core.account.creatorId, feature: FEATURE, platforms, ...announcement }
      const outcomes = await announcements.publish(line).catch(() => [])
      // A failed publish leaves this empty. Otherwise it holds the platforms whose outcome isn't
      // 'unconfirmed', which `concerned` needs to tell whether a lost chat ever got the question.
      asked = outcomes.flatMap(({ platform, status }) => (status === 'unconfirmed' ? [] : platform))
    },
    chatStatus() {
      // While a poll for youtube alone is open and only twitch is read, the status says that no
      // voting chat is being read. If no chat is read at all, the status of the announcements
      // stands.
      const hearsOthers = isUnheard() && chat.readPlatforms.length > 0
      return hearsOthers ? othersHeard : announcements.status(FEATURE)
    },
    hasRead: chat.hasRead,
    hasLost: (since) => voting(chat.lostSince(since)).length > 0,
    changed: () => round.changed(),
  })
  /** Where the last line about a poll arrived. */
  let asked: PlatformId[] = []
  /** The chats that this computer reads, and those that it lost since it had asked there. */
  const concerned = () => {
    // A lost chat stays concerned only if the last line got there: viewers who never saw the
    // question get no result.
    const lost = chat.lostSince(poll.startedAt).filter((platform) => asked.includes(platform))
    return [...new Set([...chat.readPlatforms, ...lost])]
  }
  /** Those of the chats whose viewers may vote. */
  const voting = (chats: readonly PlatformId[]) => chats.filter((platform) => poll.platforms.includes(platform))
  const isUnheard = () => poll.view()?.status === 'open' && voting(chat.readPlatforms).length === 0
  const round = rounds.provide(FEATURE, () => {
    const view = poll.view()
    if (!view?.visible) return undefined
    return { title: 'Poll', until: onTheClock(view.hidesAt ?? view.endsAt) }
  })

  // Also while nothing is asked: a late vote is no talk, and the word stays the poll's.
  commands.provide('shared poll', () => (modules.isSwitchedOff(FEATURE) ? [] : voteWords))
  chat.listen('shared poll', {
    owns: ({ message }) => commands.ownerOf(message) === 'shared poll',
    line(line) {
      if (commands.ownerOf(line.message) !== 'shared poll') return
      // Moves the time of writing from the service's clock to the steady one: a line written 2000
      // ms before the service's now gets `steadyNow() - 2000`. A time that can't be read gives NaN
      // and is passed on as undefined.
      const written = Date.parse(writtenAt(line, core.serviceClock)) - core.serviceClock.now() + steadyNow()
      poll.chat({ ...line, writtenAt: Number.isNaN(written) ? undefined : written })
    },
  })
  widgets.provideLive(STREAM_POLL, () => {
    const view = poll.view()
    return view?.visible ? { ...onClock(view), heard: voting(chat.invitedPlatforms).length > 0 } : null
  })
  modules.changing.add(({ to }) => {
    if (isSwitchedOff(to, FEATURE)) poll.disable()
  })
  session.atEnd('games', () => poll.streamEnded())
  let evening = ''
  reports.opened.add(({ id }) => {
    // The same report opened again keeps the result; another id begins a new evening without it.
    if (id !== evening) poll.forgetResult()
    evening = id
  })
  account.changed.add(() => poll.forget())
  core.quit.onEnd('polls', () => poll.dispose())
  core.bridge.handle(pollsBridge.sharedPoll, (creatorId) => onClock(poll.get(creatorId)))
  core.bridge.handle(pollsBridge.sharedPollAction, (action) => onClock(poll.action(action)))
}

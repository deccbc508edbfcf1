/*
 * Starts the goals and the support feed on a fake core, and puts whatever surrounds them into a
 * test's hands. startGoals registers its callbacks for the stream's end, the subathon's timer and
 * the stream's pages; these are kept in arrays, and the returned helpers call the first of each.
 * The other helpers ask over the bridge, as a window would. Everything is done for the one creator
 * "ada".
 */
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore } from '../../../base/core/main/fake-core.ts'
import type { SupportRequest, WidgetModulePreference } from '../../../base/core/service-contract.ts'
import type { StreamRecap } from '../../../evening/stream-reports/stream-recap.ts'
import type { GoalHandOver } from '../../subathon/main/index.ts'
import { startSupportFeed } from '../../support-feed/main/index.ts'
import type { SubValues } from '../../support-feed/support-value.ts'
import type { CompletedGift, TikTokGifts } from '../../tiktok-gifts/main/index.ts'
import { type GoalSetControl, goalsBridge, type SubscriptionGoalControl } from '../bridge.ts'
import { normalizeStreamGoals } from '../stream-goals.ts'
import { startGoals } from './index.ts'

export interface FakeGoalsOptions {
  answer(asked: SupportRequest): Promise<object>
  /** What an earlier run has left. */
  files?: ReadonlyMap<string, string>
  values: SubValues
  /** The service's time, which it tells with its first answer; else this computer's, which it has told. */
  serviceTime?: () => number
}

const FILES = /(?:goal-set|subscription-goal)/

/** The goals of a creator whose subathon, stream and TikTok are in the test's hands. */
export async function createFakeGoals({ answer, files = new Map(), values, serviceTime }: FakeGoalsOptions) {
  const core = await createFakeCore({
    saved: { creatorId: 'ada', tiktokSource: 'direct' },
    service: (path, request) => (path === 'support-events' ? answer(request as SupportRequest) : {}),
    ...(serviceTime && { serviceTime }),
  })
  // Without this the service clock would not yet have told a time, and the goals put off new
  // streams and new months until it has.
  if (!serviceTime) core.serviceClock.hear(new Date().toUTCString())
  // Only the files of the goals are taken over from an earlier run, and they must lie there before
  // the goals start and read them.
  for (const [path, body] of files) if (FILES.test(path)) core.files.texts.set(path, body)
  const modules: { list: WidgetModulePreference[] } = {
    list: [{ id: 'goal', enabled: true, revision: '1', changedAt: null }],
  }
  const gifts: TikTokGifts = { completed: new Listeners<CompletedGift>(), shown: new Listeners() }
  const opened = new Listeners<StreamRecap>()
  const over: ((creatorId: string) => unknown)[] = []
  const timer: GoalHandOver[] = []
  // Read anew at every call of saved() below, so a test can change the values or make them
  // unreadable while the goals run.
  const saved = { values, readable: true }
  const live: (() => unknown)[] = []
  const feed = startSupportFeed(core, { modules, gifts })
  startGoals(core, {
    feed,
    modules,
    widgets: { provideLive: (_name, read) => void live.push(read as () => unknown) },
    session: { atEnd: (_step, part) => void over.push(part) },
    reports: { opened },
    subathon: {
      provideGoal: (handOver) => void timer.push(handOver),
      async saved() {
        if (!saved.readable) throw new Error('The timer could not be read.')
        // Only the values are filled in, hence the cast.
        return { settings: { values: saved.values } } as never
      },
      hasSubathonActivity: async () => false,
      async pauseForStreamEnd() {},
      streamGoesOn() {},
      followReport() {},
      tellObservations() {},
    },
  })
  return {
    core,
    gifts,
    modules,
    saved,
    poll: feed.poll,
    /** As the stream's pages get them. */
    onStream: async () => normalizeStreamGoals(await live[0]!()),
    // Each call without an id is another report. Telling the id of the running stream again
    // changes nothing, as the service takes it for a window that was loaded anew.
    startStream: (id: string = crypto.randomUUID()) => opened.tell({ id, creatorId: 'ada' } as StreamRecap),
    endStream: async () => over[0]!('ada'),
    /** What the subathon hands over. */
    timer: timer[0]!,
    // Hands over the values that the test began with, whatever has since been put into
    // `saved.values`.
    saveValues: () => timer[0]!({ creatorId: 'ada', action: 'settings', settings: { values } }, ''),
    goal: () => core.ask(goalsBridge.subscriptionGoalStatus, 'ada').then(({ state }) => state),
    set: () => core.ask(goalsBridge.goalSetStatus, 'ada').then(({ state }) => state),
    changeGoal: (control: object) =>
      core.ask(goalsBridge.subscriptionGoalControl, { creatorId: 'ada', ...control } as SubscriptionGoalControl),
    changeSet: (control: GoalSetControl) => core.ask(goalsBridge.goalSetControl, 'ada', control),
  }
}

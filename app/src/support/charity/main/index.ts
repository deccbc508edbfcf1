/*
 * Builds the parts of the charity feature and connects them to the app. A page's live question
 * goes through `shownTotal`, which reads the total and, on air, also keeps the donor history
 * reading. New donors found there come back through `donors.found` and go on to the alerts.
 * Changes of account, saved projects, reports and the end of a stream reach the alerts and
 * reminders as listeners, and a timer drives the reminders until the app quits. The gate is shared
 * by alerts, reminders and routes, and is what the caller gets back.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import type { LiveQuestion, OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'
import { type CharityGoal, normalizeCharityGoal } from '../../fundraiser/charity-goal.ts'
import { charityBridge } from '../bridge.ts'
import { type CharityProgress, STREAM_CHARITY } from '../charity-progress.ts'
import { shownDonors } from '../charity-state.ts'
import { CharityAlerts } from './charity-alerts.ts'
import { CharityGate } from './charity-gate.ts'
import { CharityReminders } from './charity-reminders.ts'
import { serveCharity } from './charity-routes.ts'
import { CharityTotals } from './charity-totals.ts'
import { DonationWatch } from './donation-watch.ts'
import { ExtraLifeDonorHistory } from './donor-history.ts'
import { ExtraLifeApi } from './extra-life-api.ts'

export type { CharityGate }

/**
 * In milliseconds. A saved project brings a round sooner.
 */
const REMINDER_TICK = 15_000

/**
 * Each host is narrowed to the members used here, so a test can hand in small plain objects.
 */
export interface CharityOptions {
  account: Pick<AccountSession, 'paired' | 'changed' | 'livePlatforms'>
  modules: Pick<WidgetModules, 'list' | 'moduleOutputAllowed'>
  projects: Pick<OverlayProjectStore, 'load' | 'saved'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
  chat: Pick<ChatReaders, 'announcements'>
  reports: Pick<StreamReportsHost, 'record' | 'opened' | 'asksForLast'>
  session: Pick<StreamSessionHost, 'atEnd'>
  words: StreamWords
}

/**
 * What comes over the bridge is of unknown shape, so `totals.check` gets only a normalized goal.
 * Without one the call fails with this message.
 */
function askedGoal(input: unknown): CharityGoal {
  const goal = normalizeCharityGoal(input)
  if (!goal) throw new Error('Choose a fundraiser first.')
  return goal
}

/** Shows what the creator's fundraiser has raised, thanks its donors on stream, and reminds the chats of it. */
export function startCharity(core: Core, options: CharityOptions): CharityGate {
  const { account, modules, projects, widgets, chat, reports, session, words } = options
  // Only development asks another site than Extra Life's own.
  const origin = core.host.packaged ? undefined : process.env.QIV_EXTRA_LIFE_ORIGIN || undefined
  // Totals, donation watch and donor history must share this one client. The pause between
  // requests is kept by the queue inside it, so a second client would have a line of its own and
  // the two together would ask too often.
  const extraLife = new ExtraLifeApi(new URL(core.apiBase).host, origin)
  const gate = new CharityGate({ core, account, modules })
  const totals = new CharityTotals(core, extraLife)
  const alerts = new CharityAlerts({
    gate,
    modules,
    projects,
    totals,
    reports,
    words,
    watch: new DonationWatch(extraLife),
  })
  const reminders = new CharityReminders({ core, account, gate, projects, announcements: chat.announcements })

  const donors = new ExtraLifeDonorHistory(extraLife, words)
  // Answers null when there is nothing to show: no fundraiser, one kept by hand, or neither the
  // card nor the donor scroller switched on. The scroller alone is enough to get a total. A
  // preview is answered even while the gate has no revision; a page on air isn't.
  function shownTotal({ layout, query }: LiveQuestion): CharityProgress | null {
    const goal = normalizeCharityGoal(layout.charityGoal)
    const isPreview = query.get('preview') === '1'
    const isShown = layout.charityEnabled || goal?.display?.donorScroller?.enabled
    if (!goal || goal.kind === 'manual' || !isShown) return null
    if (!isPreview && gate.revision === undefined) return null
    const total = totals.read(goal)
    // A broadcast's pages ask for this while they wait for their scene, and for the donors themselves only on air.
    const named = isPreview ? undefined : shownDonors(layout)
    // Starts reading the next page of donors if it is due, and doesn't wait for it. The total is
    // answered without delay, and the names are in memory by the time they are shown.
    if (named) donors.follow(core.account.creatorId, named.goal)
    return total
  }
  widgets.provideLive(STREAM_CHARITY, shownTotal)
  donors.found.add(({ owner, goal, reading }) => {
    // A page asked for under one creator may arrive after a switch to another. Its donors must not
    // be thanked on the new creator's stream.
    if (owner === core.account.creatorId) alerts.noteDonors(goal, reading)
  })
  serveCharity(core, { gate, alerts, totals, donors })

  reports.opened.add(() => alerts.tellReport())
  reports.asksForLast.add(() => alerts.readLast())
  // Alerts and reminders hold what belongs to the previous creator. The donor histories can stay,
  // since their keys contain the creator.
  account.changed.add(() => {
    alerts.forget()
    reminders.forget()
  })
  // Platforms call a creator live for a while after the end, when nobody is to be asked for a donation any more.
  session.atEnd('charity', () => reminders.forget())
  const ticking = setInterval(() => void reminders.poll(), REMINDER_TICK)
  // The page says at once what the reminders do from now on.
  projects.saved.add(() => void reminders.poll())
  // Otherwise the timer would go on asking for reminders while the app shuts down.
  core.quit.onQuit('charity', () => clearInterval(ticking))

  core.bridge.handle(charityBridge.charityAutomationStatus, () => gate.health())
  core.bridge.handle(charityBridge.confirmCharityDonation, (donation) => alerts.confirm(donation))
  core.bridge.handle(charityBridge.checkCharityGoal, (goal) => totals.check(askedGoal(goal)))
  return gate
}

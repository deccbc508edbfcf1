/*
 * Runs the real `startCharity` for tests, on a studio in memory and with the global `fetch`
 * replaced by the test's own answers. What charity sends out collects in `asked`, `posted` and
 * `reported`, which the test reads afterwards. The returned functions play the part of the
 * surroundings: they save a fundraiser, ask for the events as a stream's page does, open a report,
 * end the stream or start charity again on the same core.
 */
import { vi } from 'vitest'
import type { CreatorChange } from '../../../base/account/main/index.ts'
import { normalizeProfile } from '../../../base/account/tavrin-profile.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { PlatformId } from '../../../base/core/platforms.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { happenedSinceSwitch } from '../../../base/feature-switches/widget-modules.ts'
import type { Announcement } from '../../../chat/chat-readers/main/stream-chat-announcements.ts'
import { streamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { RecapEvent, StreamRecap } from '../../../evening/stream-reports/stream-recap.ts'
import { createFakeStudio } from '../../../stream/overlay-projects/main/fake-studio.ts'
import { withLayoutFields } from '../../../stream/overlay-projects/project-layout.ts'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import { normalizeLocalAlertConfig } from '../../alerts/local-alert-config.ts'
import { alertGraphics } from '../../alerts/main/index.ts'
import type { CharityGoal } from '../../fundraiser/charity-goal.ts'
import { type CharityOptions, startCharity } from './index.ts'

export interface FakeCharityOptions {
  /** Answers Extra Life's addresses. */
  extraLife?(address: URL): Response | Promise<Response>
  /** Instead of those that only note what they are told. */
  reports?: CharityOptions['reports']
}

/** Charity on a studio whose records are in memory, with an Extra Life of its own. */
export async function createFakeCharity({ extraLife, reports: others }: FakeCharityOptions = {}) {
  const asked: URL[] = []
  // This has to come before `start()`: the request queue takes the global `fetch` when it is
  // created and keeps it, so a later replacement would never be called.
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(new URL(address))
    // Without a handler each address gets a 404, which `ExtraLifeApi` reports as a campaign that
    // wasn't found.
    return extraLife?.(asked.at(-1)!) ?? new Response('', { status: 404 })
  })
  const studio = await createFakeStudio()
  // The studio's `fetch` gets another name here because it asks the studio's server, while the
  // global one stands for Extra Life.
  const { core, projects, widgets, fetch: answer } = studio
  const module: WidgetModulePreference = { id: 'charity', enabled: true, revision: 'first', changedAt: null }
  // Charity and the test hold this same object, so the test can tell `changed` directly.
  const account = { paired: true, changed: new Listeners<CreatorChange>(), livePlatforms: [] as PlatformId[] }
  const posted: Announcement[] = []
  const reported: RecapEvent[] = []
  // `openReport` and `reported` belong to this object. A test that passes its own `reports` has to
  // open and read those itself.
  const reports = {
    record: (event: RecapEvent) => void reported.push(event),
    opened: new Listeners<StreamRecap>(),
    asksForLast: new Listeners(),
  }
  core.server.provide(alertGraphics, () => ({
    config: normalizeLocalAlertConfig({}),
    assetFolder: '/nowhere',
  }))
  const announcements = {
    async publish(announcement: Announcement) {
      posted.push(announcement)
      return []
    },
    note() {},
    status: () => '',
  }
  // Each call builds new totals, alerts and reminders on the same core and projects, so what was
  // saved outlives the restart and what was only in memory doesn't.
  const start = () =>
    startCharity(core, {
      account,
      modules: {
        list: [module],
        // The module asked about is ignored, as the list holds only this one. What counts is when
        // something was created, compared with the module's last switch.
        moduleOutputAllowed: (_, { createdAt }) => happenedSinceSwitch(module, createdAt),
      },
      projects,
      widgets,
      chat: { announcements } as never,
      reports: others ?? reports,
      words: streamWords({ inForce: normalizeProfile({}) }),
      session: {
        // Keeps the callback instead of waiting for a real end. After a restart it is the new
        // run's callback that is kept.
        atEnd(_, part) {
          endStream = () => void part(core.account.creatorId)
        },
      },
    })
  // Must stand before `start()`, which assigns to it at once through `atEnd`: an assignment before
  // the declaration has run would throw.
  let endStream = () => {}
  start()

  async function json(address: string, source = core.server.live) {
    return JSON.parse(String((await answer(address, source)).body))
  }
  return {
    core,
    studio,
    module,
    account,
    posted,
    openReport: () => reports.opened.tell({} as StreamRecap),
    /** What the open stream report was told. */
    reported,
    asked,
    json,
    answer,
    // Wrapped, so that it looks up the callback at the time of the call. Passing the variable
    // itself would hand out the one from the first start, even after a restart.
    endStream: () => endStream(),
    /** The next run of the app. */
    restart: start,
    // `more` is spread last, so it can override the fields before it, for example with
    // `charityEnabled: false`.
    async show(charityGoal: CharityGoal, format: OverlayStudioCanvasFormat = 'landscape', more: object = {}) {
      const fields = { charityGoal, charityEnabled: true, ...more }
      await projects.update(core.account.scope(), (saved) => withLayoutFields(saved, 'live', format, fields))
    },
    /** What the stream's page gets that has heard so much before. */
    events: (
      { feed = '', cursor = 0, at = 0 }: { feed?: string; cursor?: number; at?: number } = {},
      format: OverlayStudioCanvasFormat = 'landscape',
      source = core.server.live,
    ) => json(`/charity-events?project=live&format=${format}&feed=${feed}&after=${cursor}&at=${at}`, source),
  }
}

import type { CreatorChange } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import { createFakeCore, type ScriptedService } from '../../../base/core/main/fake-core.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import type { ModulesChange, WidgetModules } from '../../../base/feature-switches/main/index.ts'
import { createFakeTikTokLive } from '../../../chat/tiktok/fake-tiktok-live.ts'
import type { LiveQuestion } from '../../../stream/overlay-widgets/main/index.ts'
import { startSupportFeed } from '../../support-feed/main/index.ts'
import type { TikTokGifts } from '../../tiktok-gifts/main/index.ts'
import { type SubathonControl, type SubathonSnapshot, subathonBridge } from '../bridge.ts'
import type { SubathonState } from '../subathon-timer.ts'
import { normalizeTimerDisplay } from '../timer-display.ts'
import { startSubathon } from './index.ts'

const FILE = /subathon\.json$/

/** The subathon and its feed on a core that is not there. `files` are those that an earlier run has left. */
export async function createFakeSubathon(service: ScriptedService, files: ReadonlyMap<string, string> = new Map()) {
  const core = await createFakeCore({
    saved: { creatorId: 'ada', tiktokSource: 'direct', tiktokDirectHandle: 'ada' },
    service,
  })
  core.serviceClock.hear(new Date().toUTCString())
  // Has to happen before the timer starts, so that it finds the earlier state. Other files of that
  // run are left behind.
  for (const [path, body] of files) if (FILE.test(path)) core.files.texts.set(path, body)

  let list: readonly WidgetModulePreference[] = [{ id: 'subathon', enabled: true, revision: '1', changedAt: null }]
  const changing = new Listeners<ModulesChange>()
  const modules = {
    // A getter, because switching the module puts a new list in place of this one.
    get list() {
      return list
    },
    moduleEnabledLocal: () => list[0]!.enabled,
    changing,
  } as unknown as WidgetModules
  const live = createFakeTikTokLive()
  const gifts: TikTokGifts = { completed: new Listeners(), shown: new Listeners() }
  const leaving = new Listeners<CreatorChange>()
  let display = (): unknown => undefined
  let endStream = (_creatorId: string): unknown => undefined
  const feed = startSupportFeed(core, { modules, gifts })
  const subathon = startSubathon(core, {
    feed,
    modules,
    widgets: {
      provideLive(_name, read) {
        // Keeps the reader instead of an answer, so each call shows the timer as it is then.
        display = () =>
          read({ project: 'live', format: 'landscape', query: new URLSearchParams(), run: '' } as LiveQuestion)
      },
    },
    session: {
      atEnd(_step, part) {
        endStream = part
      },
    },
    live,
    account: { checkedIn: new Listeners(), livePlatforms: [], leaving, stays: new Listeners() },
    chat: { activePlatforms: [] },
  })

  return {
    core,
    gifts,
    live,
    feed,
    /** As the stream's pages get it. */
    display: async () => normalizeTimerDisplay(JSON.parse(JSON.stringify((await display()) ?? null))),
    /** What the next run would find. */
    saved(): SubathonState {
      // Without a saved file the path is missing, the text falls back to "null", and the answer is
      // null.
      const path = [...core.files.texts.keys()].find((known) => FILE.test(known))
      return JSON.parse(core.files.texts.get(path ?? '') ?? 'null')
    },
    // The given fields come last, so a caller can also name another creator than "ada".
    control: (action: SubathonControl['action'], fields: Partial<SubathonControl> = {}): Promise<SubathonSnapshot> =>
      core.ask(subathonBridge.subathonControl, { creatorId: 'ada', action, ...fields }),
    endStream: () => endStream('ada'),
    subathon,
    /** Another creator takes over, or the earlier one comes back. */
    async signIn(to: string): Promise<void> {
      // Told before the settings change: the timer notes its state under the creator in force, who
      // must still be the one leaving.
      await leaving.tell({ from: core.account.creatorId, to })
      await core.settings.change({ creatorId: to })
    },
    /** `changedAt`: when that was done, on whichever computer. */
    async switchModule(enabled: boolean, changedAt: string | null = null): Promise<void> {
      // Counts on from the last revision, kept as text: "1" becomes "2".
      const revision = String(Number(list[0]!.revision) + 1)
      const to = [{ ...list[0]!, enabled, revision, changedAt }]
      // While the listeners run, the list still answers with the old preference; the new one takes
      // its place once they are done.
      await changing.tell({ creatorId: 'ada', from: list, to })
      list = to
    },
    end: () => core.quit.end(),
  }
}

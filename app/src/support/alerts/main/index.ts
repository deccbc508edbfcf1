/*
 * Wires up the alerts of the running app around one service feed, one rule store and one event
 * reader. What the service answers goes through `heard` to the shared rules, team control, the
 * module switches and outside listeners. Browser sources reach the reader through the overlay
 * routes, while the main window polls over the bridge; both draw on the same feed and the same
 * memory of shop orders. Other features plug in through the returned object. A change of account
 * clears test alerts and silenced rewards, and starts the feed when somebody is signed in.
 */
import { randomUUID } from 'node:crypto'
import type { AccountSession } from '../../../base/account/main/index.ts'
import { Listeners } from '../../../base/core/listeners.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { listed, type UnknownRecord } from '../../../base/core/normalize.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { TeamControlNews } from '../../../chat/chat-readers/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { ReliabilityRecord } from '../../reliability-center/main/index.ts'
import { type AlertConfigAnswer, alertsBridge } from '../bridge.ts'
import { followRepeatWindows } from '../follow-repeat.ts'
import type { LocalAlertAsset, LocalAlertConfig } from '../local-alert-config.ts'
import { testAlertEvent } from '../local-test-alerts.ts'
import { RecentEvents } from '../recent-events.ts'
import { chooseLocalAlertAsset, type MediaChoice } from './alert-media.ts'
import { AlertPoll, type AlertPollNews, alertPollNews, type MissedEvents } from './alert-poll.ts'
import { AlertRules } from './alert-rules.ts'
import { EventAdditions } from './event-additions.ts'
import { FollowSeenStore } from './follow-seen-store.ts'
import { LocalAlertStore } from './local-alert-store.ts'
import { type AlertGraphics, OverlayEventReader } from './overlay-event-feed.ts'
import { serveAlerts } from './overlay-routes.ts'
import { SeenOrders } from './seen-orders.ts'
import { ServiceAlertFeed } from './service-alert-feed.ts'
import { SharedAlertRegistry } from './shared-alert-registry.ts'
import { SilencedRewards } from './silenced-rewards.ts'
import { soundLibrary } from './sound-library.ts'
import { noTikTokAlerts, type TikTokAlerts } from './tiktok-alerts.ts'

export { availableMedia } from './alert-media.ts'
export { GivenAlerts } from './given-alerts.ts'
export { type AlertGraphics, alertGraphics } from './overlay-event-feed.ts'
export { SilencedRewards } from './silenced-rewards.ts'

export interface Alerts {
  /** The creator's rules and media. Others change them in the same queue. */
  readonly store: LocalAlertStore
  /** Moderators skip and pause speech through every answer of the alert feed. */
  readonly teamControl: Listeners<TeamControlNews>
  /** Who takes part in what the main window hears. */
  readonly polled: AlertPollNews
  /** Support and raids after an event, for a stream report that was opened before the feed was heard. */
  reportedSince(eventId: number): Promise<MissedEvents>
  /** What the service answered to the browser sources, while its creator is in force. */
  readonly heard: Listeners<{ creatorId: string; answer: UnknownRecord }>
  chooseLocalAlertAsset(choice: MediaChoice): Promise<LocalAlertAsset | undefined>
  /** The alerts that are in force now, with their media. */
  graphics(): Promise<AlertGraphics>
  readonly silencedRewards: SilencedRewards
  /** What later features add to the stream's "Alerts & Giveaways" page. */
  readonly onStream: EventAdditions
  /** Direct TikTok adds its notices and gift pictures. */
  provideTikTok(tiktok: TikTokAlerts): void
}

export interface AlertsOptions {
  account: AccountSession
  modules: WidgetModules
  session: Pick<StreamSessionHost, 'atStart'>
  words: StreamWords
  reliability: ReliabilityRecord
}

export function startAlerts(core: Core, options: AlertsOptions): Alerts {
  const { account, modules, session, words, reliability } = options
  // Replaced once Direct TikTok registers. The reader and the poll get `() => tiktok` instead of
  // the value, or they would keep this empty stand-by for good.
  let tiktok = noTikTokAlerts
  const teamControl = new Listeners<TeamControlNews>()
  const polled = alertPollNews()
  const heard: Alerts['heard'] = new Listeners()
  const localTestAlerts = new RecentEvents()
  // Test alerts belong to the creator who tried them out, so the sources of the next one mustn't
  // find them waiting.
  account.changed.add(() => localTestAlerts.clear())
  const onStream = new EventAdditions()
  onStream.provideField('modules', () => modules.list)
  const silencedRewards = new SilencedRewards()
  // The gate answers false or nothing, never true, so an event that isn't silenced is still left
  // to later gates and its switch. Its ground is one joined text: as soon as the list of silenced
  // rewards reads differently, alerts that still wait are judged anew.
  onStream.provideGate(
    (event) => (silencedRewards.has(event) ? false : undefined),
    () => silencedRewards.latest().join(),
  )
  account.changed.add(() => silencedRewards.clear())
  const store = new LocalAlertStore(core)
  const registry = new SharedAlertRegistry(core, () => account.paired)
  const rules = new AlertRules(store, registry)
  const service = new ServiceAlertFeed({
    core,
    heard({ creatorId }, answer) {
      // The rules take in the settings before anybody else is told. The three calls below aren't
      // awaited, so a slow listener doesn't hold up the answer to a browser source.
      registry.registryUpdate(creatorId, answer.settings)
      void teamControl.tell({ teamControl: answer.teamControl, creatorId })
      void modules.applyWidgetModules(creatorId, answer.modules)
      void heard.tell({ creatorId, answer })
    },
  })
  onStream.provideField('muted', () => service.muted)
  // Signing out gives no `to`, and then there is no creator whose feed could begin.
  account.changed.add(({ to }) => {
    if (to) service.begin()
  })
  // Shared by the reader and the poll, so that both judge by one memory whether a shop has
  // reported an order before.
  const orders = new SeenOrders(core)
  const events = new OverlayEventReader({
    core,
    connected: () => account.paired,
    modules,
    tests: localTestAlerts,
    additions: onStream,
    service,
    orders,
    tiktok: () => tiktok,
    follows: new FollowSeenStore(core),
    store,
    registry,
    reliability,
    words,
  })
  const poll = new AlertPoll({ core, service, orders, modules, tiktok: () => tiktok, news: polled })
  session.atStart('alerts', () => poll.sessionBegins())
  serveAlerts(core, { store, events })

  const stateTrouble = core.status.trouble('alertsTrouble')
  const lookForTrouble = async () => stateTrouble(await store.trouble())
  account.changed.add(lookForTrouble)
  account.checkedIn.add(lookForTrouble)
  // Also while the service is away, from the start on.
  core.bridge.pageListens.add(lookForTrouble)

  // `changed` is already under way when this is called, but the scope is taken before the first
  // wait. The check at the end therefore compares with the creator who asked, and a configuration
  // that comes back after a change of account isn't handed to the page. The trouble is looked up
  // after the change, because a save may have ended it.
  async function answer(changed: Promise<LocalAlertConfig>): Promise<AlertConfigAnswer> {
    const scope = store.scope()
    const config = await changed
    await lookForTrouble()
    scope.check()
    return { ...config, overlayUrl: core.overlayOrigin }
  }
  const { bridge } = core
  bridge.handle(alertsBridge.pollAlerts, (after, initialize) => poll.poll(after, initialize))
  // Goes no further than the local list: neither the service nor its numbering takes part. The
  // random id keeps two tests of the same kind apart.
  bridge.handle(alertsBridge.testAlert, (test) => {
    localTestAlerts.publish(testAlertEvent(test, randomUUID(), Date.now()))
    return { message: 'Test alert queued for your local Alerts & Giveaways browser sources.' }
  })
  // Rules that come in after the page had its answer are pushed to it, with the creator's id
  // beside them so that the page can tell whose they are.
  rules.heardLate.add((config) =>
    bridge.push(alertsBridge.onLocalAlertConfig, {
      creatorId: core.account.creatorId,
      config: { ...config, overlayUrl: core.overlayOrigin },
    }),
  )
  bridge.handle(alertsBridge.localAlertConfig, () => answer(rules.list()))
  bridge.handle(alertsBridge.saveAlertRule, (rule) => answer(rules.save(rule)))
  bridge.handle(alertsBridge.editAlertRule, (start, edits) => answer(rules.edit(start, edits)))
  bridge.handle(alertsBridge.deleteAlertRule, (id) => answer(rules.delete(String(id))))
  // The value is settled before the change is queued. The edit then replaces this one field of
  // whatever configuration the changes before it have left.
  bridge.handle(alertsBridge.setFollowRepeatWindow, (window) => {
    const followRepeatWindow = listed(window, followRepeatWindows, 'always')
    return answer(store.change((config) => ({ ...config, followRepeatWindow })))
  })
  // Anything but 'sound' counts as a picture, so the page can't bring in a third kind.
  bridge.handle(alertsBridge.chooseAlertAsset, (kind) =>
    chooseLocalAlertAsset(core, store, { kind: kind === 'sound' ? 'sound' : 'visual' }),
  )
  bridge.handle(alertsBridge.browseAlertSounds, async (target) => {
    // An own key is required, since a plain lookup of a name such as 'toString' would find what
    // each object inherits. The page names a library and never hands over an address itself.
    const address = Object.hasOwn(soundLibrary, String(target)) ? soundLibrary[target] : undefined
    if (!address) throw new Error('This sound library page is not supported.')
    await core.openInBrowser(address)
  })

  return {
    store,
    teamControl,
    polled,
    reportedSince: (eventId) => poll.reportedSince(eventId),
    heard,
    chooseLocalAlertAsset: (choice) => chooseLocalAlertAsset(core, store, choice),
    // Saved settings and media come from the store, but the rules are swapped for those that the
    // registry holds to be active. The file is asked at each call, so a caller that wants a steady
    // look has to keep the result.
    async graphics() {
      const config = await store.loadLocalAlertConfig()
      const rules = registry.activeRules(config.rules)
      return { config: { ...config, rules }, assetFolder: store.folders().assets }
    },
    silencedRewards,
    onStream,
    provideTikTok(reader) {
      tiktok = reader
    },
  }
}

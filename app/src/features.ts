/*
 * Builds the app's main process by starting each feature once, in a fixed sequence, and handing
 * the results on as local constants. The sequence is the dependency order: a feature can take only
 * what an earlier line has returned, so moving a line up can break it. Links that run the other
 * way, from a later feature back to an earlier one, are made afterwards through hooks and
 * callbacks. What comes back brings the app up in two steps: load restores saved state and lets a
 * waiting update take over, and open shows the window and starts the local overlay server.
 */
import { type AccountSession, startAccount } from './base/account/main/index.ts'
import { installApplicationMenu, startAppWindow } from './base/app-window/main/index.ts'
import type { Core } from './base/core/main/index.ts'
import { startWidgetModules } from './base/feature-switches/main/index.ts'
import { prepareHostedPages } from './base/hosted-pages/main/index.ts'
import { startLocalOverlayServer } from './base/overlay-server/main/index.ts'
import { startUpdates } from './base/updates/main/index.ts'
import { startDestinations } from './broadcast/destinations/main/index.ts'
import { startDevices } from './broadcast/devices/main/index.ts'
import { startEncoding } from './broadcast/encoding/main/index.ts'
import { startLive } from './broadcast/live/main/index.ts'
import { startOutput } from './broadcast/output/main/index.ts'
import { startRecording } from './broadcast/recording/main/index.ts'
import { startBroadcaster } from './broadcast/shared/main/index.ts'
import { startChatWidget } from './chat/chat-feed/main/index.ts'
import { wordsByServiceTime } from './chat/chat-readers/chat-viewer.ts'
import { startChatReaders } from './chat/chat-readers/main/index.ts'
import { streamWords } from './chat/chat-rules/stream-words.ts'
import { startLiveViewers } from './chat/live-viewers/main/index.ts'
import { startTikTokLive } from './chat/tiktok-live/main/index.ts'
import { startArcade } from './community/arcade/main/index.ts'
import { startGameQueue } from './community/game-queue/main/index.ts'
import { startGiveaways } from './community/giveaways/main/index.ts'
import { startMonthlyPoints } from './community/monthly-points/main/index.ts'
import { startPolls } from './community/polls/main/index.ts'
import { startRaids } from './community/raids/main/index.ts'
import { startRounds } from './community/rounds/main/index.ts'
import { startViewerCrowd } from './community/viewer-crowd/main/index.ts'
import { startControlDeck } from './evening/control-deck/main/index.ts'
import { startCredits } from './evening/credits/main/index.ts'
import { startStreamReports } from './evening/stream-reports/main/index.ts'
import { startStreamSession } from './evening/stream-session/main/index.ts'
import { startStreamingSoftware } from './evening/streaming-software/main/index.ts'
import { startCountdowns } from './stream/countdown/main/index.ts'
import { startDesignPacks } from './stream/design-packs/main/index.ts'
import { startDesignRequests } from './stream/design-requests/main/index.ts'
import { LOCAL_DESIGN_RELEASE_ENABLED } from './stream/frame-designer/release-switch.ts'
import { startOverlayProjects } from './stream/overlay-projects/main/index.ts'
import { startOverlayWidgets } from './stream/overlay-widgets/main/index.ts'
import { startRecentSupporters } from './stream/recent-supporters/main/index.ts'
import { serveDesignMaterial } from './stream/stream-design/main/index.ts'
import { startAlerts } from './support/alerts/main/index.ts'
import { startCharity } from './support/charity/main/index.ts'
import { startExtraLife } from './support/extra-life/main/index.ts'
import { startGoals } from './support/goals/main/index.ts'
import { startReliabilityCenter } from './support/reliability-center/main/index.ts'
import { startRewards } from './support/rewards/main/index.ts'
import { startSponsors } from './support/sponsors/main/index.ts'
import { startSubathon } from './support/subathon/main/index.ts'
import { startSupportFeed } from './support/support-feed/main/index.ts'
import { startTikTokGifts } from './support/tiktok-gifts/main/index.ts'
import { startListening } from './voice/listening/main/index.ts'
import { startOwnerPreview } from './voice/local-ai/main/index.ts'
import { startLocalConversation } from './voice/local-conversation/main/index.ts'
import { startSpeech } from './voice/speech/main/index.ts'
import { startVoiceCommands } from './voice/voice-commands/main/index.ts'
import { startVoices } from './voice/voices/main/index.ts'

export interface Features {
  readonly account: AccountSession
  /** Reads what the last run left, once the shell is ready. False when the app must not open: something else takes over. */
  load(): Promise<boolean>
  /** The one road on which the app opens, however late. Later calls bring its window back. */
  open(): Promise<void>
}

/** Every feature's main side, in order: each is given the earlier ones that it needs. */
export function startFeatures(core: Core): Features {
  // The window needs the navigation rules of the hosted pages when it is created, so these are
  // prepared first. The pages themselves start only in open(), once the chat readers that they are
  // given exist.
  const hostedPages = prepareHostedPages(core)
  const appWindow = startAppWindow(core, { navigationRules: hostedPages.rules })
  const account = startAccount(core)
  // Modules, projects and widgets are passed to most of the features below, which is why they come
  // directly after the account.
  const modules = startWidgetModules(core, account)
  const projects = startOverlayProjects(core, account)
  const widgets = startOverlayWidgets(core, projects, modules)
  serveDesignMaterial(core)
  startCountdowns(core, { projects, modules, widgets })
  startDesignPacks(core, projects, widgets)
  // The owner preview is started here as an argument, so it runs before the design requests that
  // receive it.
  startDesignRequests(core, projects, startOwnerPreview(core))
  const chat = startChatReaders(core, account)
  const session = startStreamSession(core, account, chat)
  const tiktok = startTikTokLive(core, account, chat, session)
  const viewers = startLiveViewers(core, tiktok)
  // One word filter, built from the account's profile and the removed chat, is shared by alerts,
  // reports, giveaways, the arcade and others. The chat widget gets it wrapped with the service
  // clock.
  const words = streamWords(account.profile, chat.removed)
  startChatWidget(widgets, chat, modules, wordsByServiceTime(words, core.serviceClock))
  startVoices(core, account)
  // The reliability center has no constant of its own: it starts while this argument is being
  // built, and only alerts hold on to it.
  const alerts = startAlerts(core, {
    account,
    modules,
    session,
    words,
    reliability: startReliabilityCenter(core),
  })
  const gifts = startTikTokGifts(core, { live: tiktok, modules, alerts })
  startRewards(core, alerts)
  startRecentSupporters(core, widgets, { alerts, live: tiktok, words })
  const feed = startSupportFeed(core, { modules, gifts })
  // The subathon is given the support feed, and both reports and goals are given the subathon, so
  // these have to stay in this order.
  const subathon = startSubathon(core, { feed, modules, widgets, session, live: tiktok, account, chat })
  const reports = startStreamReports(core, {
    account,
    chat,
    session,
    subathon,
    live: tiktok,
    gifts,
    alerts,
    words,
  })
  // Charity returns a gate that nothing but Extra Life takes, so charity has to start first.
  const gate = startCharity(core, { account, modules, projects, widgets, chat, reports, session, words })
  startExtraLife(core, { projects, alerts, widgets, gate })
  startSponsors(core, { account, chat, projects, modules, widgets, session, reports })
  startCredits(core, { projects, modules, reports, session, words })
  const goals = startGoals(core, { feed, modules, widgets, session, reports, subathon })
  // Giveaways, the game queue and polls receive the same rounds object, so whatever it keeps is
  // common to all three.
  const rounds = startRounds(core)
  const giveaways = startGiveaways(core, {
    account,
    modules,
    chat,
    live: tiktok,
    alerts,
    rounds,
    session,
    reports,
    words,
  })
  startViewerCrowd(core, { account, modules, chat, widgets, reports, alerts, gifts, goals, giveaways, words })
  startRaids(core, account)
  startMonthlyPoints(projects, widgets)
  startArcade({ modules, alerts, words })
  startGameQueue(core, { account, modules, chat, widgets, giveaways, rounds, session, words })
  startPolls(core, { account, modules, chat, widgets, rounds, session, reports })
  const software = startStreamingSoftware(core, { reports })
  startControlDeck(core, account)
  startSpeech(core, account, chat, alerts)
  startListening(core, account)
  startVoiceCommands(core, software)
  startLocalConversation(core, reports)
  // Encoding, destinations, devices, live, output and recording all work on this one broadcaster.
  // Its activity is also what tells the rest of the app whether a broadcast is going on.
  const broadcaster = startBroadcaster(core, account)
  const encoding = startEncoding(core, broadcaster)
  const destinations = startDestinations(core, broadcaster)
  const devices = startDevices(core, broadcaster)
  const live = startLive(core, broadcaster, { encoding, destinations })
  // Closes a loop that the start order can't: the TikTok reader was started long before the live
  // broadcast, so it is told through this hook to look for the live stream whenever a connection
  // is reported.
  live.connected.add(() => tiktok.lookForLive())
  const { activity } = broadcaster
  // Asks the activity anew at each call. A preview or a recording counts as a broadcast just as
  // going live does, and so does the time of setting one up.
  const broadcasts = () => activity.settingUp || activity.runs('preview', 'live', 'recording')
  // The session started before there was a broadcaster, so it gets the question now instead of as
  // an argument. Updates ask the same function, and the two can't disagree.
  session.provideBroadcast(broadcasts)
  const output = startOutput(core, broadcaster, { devices, encoding, destinations, live, projects, alerts })
  startRecording(core, broadcaster, { encoding, live, outputs: output })
  // The module is loaded only when the switch is on, so a build with the switch off never runs its
  // code. The import isn't awaited: startFeatures returns before the frame designer has started.
  if (LOCAL_DESIGN_RELEASE_ENABLED) {
    void import('./stream/frame-designer/main/index.ts').then(({ startFrameDesigner }) =>
      startFrameDesigner(core, { account, projects, activity }),
    )
  }
  // Comes after the features whose work an update could interrupt, because it has to ask them.
  const updates = startUpdates(core, {
    account,
    work: {
      // These are functions and not values, so that an answer describes the moment of asking and
      // not the moment of starting.
      readers: () => chat.wantedPlatforms,
      broadcasts,
      subathon: () => subathon.hasSubathonActivity(),
      settleSession: (update) => reports.settleLeftoverStreamSession(update),
    },
  })
  // Updates listen to viewers and reports from here on. Both were started earlier, so neither
  // could be given the updates object directly.
  viewers.observed.add(updates.recordUpdateLiveEvidence)
  reports.ended.add(updates.sessionEnded)

  // Shared by all calls of open(): it separates the one real opening from the later calls that
  // only bring the window back.
  let opened = false
  return {
    account,
    async load() {
      // The account is read to the end before the two restores begin; these then run side by side.
      // If one of the three fails, load() fails with it and no update is installed.
      await account.loadSaved()
      await Promise.all([modules.restore(), chat.removed.restore()])
      // An update that is being installed at launch answers true, which turns into false here: the
      // app must not open.
      return !(await updates.installAtLaunch())
    },
    async open() {
      // A quit was called off, and the update that it was for.
      updates.stays()
      // A later call ends here, so the menu, the hosted pages, the account checks and the overlay
      // server aren't started twice.
      if (opened) return appWindow.reopenWindowAfterCancelledQuit()
      // Set before the first await, so that a second call during the slow start of the server
      // already takes the branch above.
      opened = true
      installApplicationMenu(core, updates)
      hostedPages.start(chat)
      appWindow.open()
      account.startChecks()
      // The window is open by now and doesn't wait for the server. Updates hear that the app has
      // opened only after the server has started.
      await startLocalOverlayServer(core, {
        // Wrapped so that it is called on the projects object; the two below are handed over as
        // they are.
        projectBrowserRedirect: (address) => projects.projectBrowserRedirect(address),
        frozenSource: output.frozenSource,
        preparedPage: output.preparedPage,
      })
      updates.opened()
    },
  }
}

/*
 * Puts the window together by mounting its features one after the other on a shared shell and
 * bridge. What one mount returns, such as the live screen, alerts, speech or chat, is handed to
 * later ones as an option, so the order of the calls is the order of their dependencies. A few
 * objects are made here and shared instead: the editing state, the registry of studio widgets, the
 * on-stream view and the interactions. Where a feature needs something that is mounted after it,
 * the gap is closed by a later call or by a function that reads the value when it is run.
 */
import type { WindowAccount } from './base/account/window/index.ts'
import { mountAppearance } from './base/appearance/window/index.ts'
import type { ModuleId } from './base/core/service-contract.ts'
import { isSwitchedOff } from './base/feature-switches/widget-modules.ts'
import { mountHostedPages } from './base/hosted-pages/window/index.ts'
import type { StatusLine } from './base/page-tools/window/index.ts'
import type { Shell } from './base/window-shell/window/index.ts'
import type { QivBridge } from './bridge-tables.ts'
import { mountCaptureChoices } from './broadcast/devices/window/index.ts'
import { mountBroadcastStudio } from './broadcast/studio/window/index.ts'
import { mountChat, mountChatWidget } from './chat/chat-feed/window/index.ts'
import { mountReaderSettings } from './chat/chat-readers/window/index.ts'
import { mountLiveViewers } from './chat/live-viewers/window/index.ts'
import { mountTikTokLive } from './chat/tiktok-live/window/index.ts'
import { mountArcade } from './community/arcade/window/index.ts'
import { mountGameQueue, queueStudioWidget } from './community/game-queue/window/index.ts'
import { mountGiveawayLook } from './community/giveaways/window/giveaway-look.ts'
import { mountGiveaways } from './community/giveaways/window/index.ts'
import { monthlyStudioWidget } from './community/monthly-points/window/index.ts'
import { mountPolls, pollStudioWidget } from './community/polls/window/index.ts'
import { mountRaids } from './community/raids/window/index.ts'
import { mountViewerCrowd } from './community/viewer-crowd/window/index.ts'
import { mountControlDeck } from './evening/control-deck/window/index.ts'
import { creditsStudioWidget } from './evening/credits/window/index.ts'
import { mountLiveActivity } from './evening/live-activity/window/index.ts'
import { mountLiveAttention } from './evening/live-attention/window/index.ts'
import { mountLiveScreen } from './evening/live-screen/window/index.ts'
import { mountPinnedWidgets } from './evening/pinned-widgets/window/index.ts'
import { mountStreamReports } from './evening/stream-reports/window/index.ts'
import { mountStreamSession } from './evening/stream-session/window/index.ts'
import { mountStreamTools } from './evening/stream-tools/window/index.ts'
import { mountStreamingSoftware } from './evening/streaming-software/window/index.ts'
import { lostPlatforms } from './guide/connections/platform-connection.ts'
import { mountConnections } from './guide/connections/window/index.ts'
import { widgetOfRoute } from './guide/feature-library/library-cards.ts'
import { followFeatures, mountFeatureLibrary } from './guide/feature-library/window/index.ts'
import type { SetupRecord } from './guide/first-setup/setup-record.ts'
import { mountFirstSetup } from './guide/first-setup/window/index.ts'
import { mountUnseenAlerts } from './guide/home/window/index.ts'
import { mountMissionGuide } from './guide/mission-guide/window/index.ts'
import { countdownStudioWidget } from './stream/countdown/window/index.ts'
import { mountDesignPacks } from './stream/design-packs/window/index.ts'
import { DesignDesk } from './stream/design-requests/window/index.ts'
import { LOCAL_DESIGN_RELEASE_ENABLED } from './stream/frame-designer/release-switch.ts'
import { createEditing, saveBeforeQuit } from './stream/overlay-projects/window/index.ts'
import { mountCreatorBrand, mountStudio } from './stream/overlay-studio/window/index.ts'
import { OnStream, StudioWidgets } from './stream/overlay-widgets/window/index.ts'
import { mountProjectEditor } from './stream/project-editor/window/index.ts'
import { supportersStudioWidget } from './stream/recent-supporters/window/index.ts'
import { createWheelSound, mountAlertSwitch, mountAlerts, mountWebAlertSource } from './support/alerts/window/index.ts'
import { mountCharity } from './support/charity/window/index.ts'
import { mountExtraLife } from './support/extra-life/window/index.ts'
import { mountGoals } from './support/goals/window/index.ts'
import { mountReliabilityCenter } from './support/reliability-center/window/index.ts'
import { mountRewards } from './support/rewards/window/index.ts'
import { mountSponsors } from './support/sponsors/window/index.ts'
import { mountSubathon } from './support/subathon/window/index.ts'
import { mountCounterTroubles } from './support/support-feed/window/index.ts'
import { mountTikTokGifts } from './support/tiktok-gifts/window/index.ts'
import { Interactions, mountInteractions } from './voice/interactions/window/index.ts'
import { mountListening } from './voice/listening/window/index.ts'
import { mountOwnerPreview } from './voice/local-ai/window/index.ts'
import { mountLocalConversation } from './voice/local-conversation/window/index.ts'
import { mountSpeech } from './voice/speech/window/index.ts'
import { mountViewerQuestions } from './voice/viewer-questions/window/index.ts'
import { mountVoiceCommands } from './voice/voice-commands/window/index.ts'
import { mountVoices } from './voice/voice-page/window/index.ts'

/**
 * What the first page has already made and the other features go on using: the same account and
 * setup record, not new ones.
 */
export interface FirstPage {
  account: WindowAccount
  setup: SetupRecord
  /** Says on Home when the service asks for a newer version. */
  requiredUpdate: HTMLElement
}

/** Mounts everything but the first page, in order: each feature is given the earlier ones that it needs. */
export function mountFeatures(shell: Shell, bridge: QivBridge, { account, setup, requiredUpdate }: FirstPage): void {
  // Comes first because it needs only the account, while the reports, connections, brand, chat and
  // others below are given it.
  const hostedPages = mountHostedPages(shell, bridge, account)
  // The stream session goes to most of the features that follow, starting with the live screen on
  // the next line.
  const streamSession = mountStreamSession(shell, bridge, setup)
  const live = mountLiveScreen(shell, { bridge, stream: streamSession })
  const tools = mountStreamTools(shell, bridge, live)
  const attention = mountLiveAttention(shell, live)
  const details = mountStreamReports(shell, bridge, { stream: streamSession, hosted: hostedPages })
  // Waits for the live screen and the attention made just above. Alerts, chat, listening and raids
  // are given the result.
  const connections = mountConnections(shell, bridge, {
    setup,
    hosted: hostedPages,
    live,
    attention,
    stream: streamSession,
  })
  // One editing state for everything that changes an overlay. A second one would have its own idea
  // of what is unsaved, and the hook for quitting below knows only this one.
  const editing = createEditing(shell, bridge)
  saveBeforeQuit(editing, bridge)
  // A registry filled step by step: the same object goes to the studio, goals, charity and others,
  // so what is provided here reaches them without being passed along.
  const studioWidgets = new StudioWidgets()
  // Holds the registry itself, not a copy of its contents, so it can be made while that is still
  // empty.
  const onStream = new OnStream({ status: shell.status, editing, widgets: studioWidgets })
  // Reads the status on each call, so a feature switched on or off later is noticed. Before the
  // first status there is no list, and an empty one is asked instead.
  const isOff = (feature: ModuleId) => isSwitchedOff(shell.status.current?.widgetModules ?? [], feature)
  studioWidgets.provide('countdown', countdownStudioWidget(bridge, { isOff, onStream }))
  studioWidgets.provide('events', supportersStudioWidget)
  studioWidgets.provide(
    'credits',
    creditsStudioWidget(bridge, { overlayOrigin: shell.settings.overlayOrigin, isOff, onStream }),
  )
  // The poll and queue widgets get only the shell's navigation; their pages are mounted much
  // further down.
  studioWidgets.provide('poll', pollStudioWidget(shell.navigation))
  studioWidgets.provide('monthly', monthlyStudioWidget)
  studioWidgets.provide('queue', queueStudioWidget(shell.navigation))
  const brand = mountCreatorBrand(shell, bridge, { editing, hostedPages })
  // Made empty and given to speech, chat, gifts and viewer questions. Its own feature is mounted
  // after all of these, near the end.
  const interactions = new Interactions()
  const alerts = mountAlerts(shell, bridge, { editing, onStream, connections })
  // Can't stand with the other widgets above, since it belongs to the alerts that have only now
  // been mounted.
  studioWidgets.provide('alert', alerts.studioWidget)
  mountReliabilityCenter(shell, bridge)
  // Needs the alerts, and is needed in turn by the reader settings and chat right below, so it has
  // to stay between them.
  const speech = mountSpeech(shell, bridge, { live, alerts, stream: streamSession, attention, interactions })
  mountReaderSettings(shell, bridge, speech)
  const chat = mountChat(shell, bridge, {
    live,
    speech,
    attention,
    stream: streamSession,
    hosted: hostedPages,
    connections,
    interactions,
  })
  mountTikTokLive(shell, bridge, { connections, hosted: hostedPages, stream: streamSession, chat })
  mountLiveViewers(shell, bridge, { live })
  mountLiveActivity(shell, bridge, { live, alerts, chat })
  mountTikTokGifts(shell, bridge, { speech, attention, interactions })
  mountChatWidget(shell, bridge, { editing, onStream, widgets: studioWidgets })
  mountOwnerPreview(shell, bridge, { available: bridge.internalDesignAvailable })
  /** Answers whether viewers see it. */
  const sendTest = async (say: StatusLine['say']) => (await alerts.sendStudioTest({}, say)) && !alerts.unseen()
  // Mounted before the first setup, which borrows its preview to let the creator hear the voice.
  const voices = mountVoices(shell, bridge, { live, speech, attention, hostedPages })
  // Begins without a microphone, because listening is mounted much later; provideMicrophone hands
  // it over there.
  const firstSetup = mountFirstSetup(shell, bridge, {
    record: setup,
    account,
    editing,
    onStream,
    copy: bridge.copyDiagnostics,
    sendTest,
    connectPlatform: connections.openConnectionControl,
    lostPlatforms,
    speak: voices.previewDesktopVoice,
  })
  // From here on, many features are given the studio, some of them in place of the shell. The same
  // sendTest serves here and in the first setup.
  const studio = mountStudio(shell, bridge, {
    editing,
    widgets: studioWidgets,
    onStream,
    copy: bridge.copyDiagnostics,
    sendTest,
  })
  mountDesignPacks(studio, bridge)
  mountWebAlertSource(shell, hostedPages)
  const giveawayLook = mountGiveawayLook(shell, bridge, { editing, widgets: studioWidgets, brand })
  // Asks for the alert desk when a sound is wanted, not now, so each sound is made from the desk
  // as it is at that moment.
  const createSound = () => createWheelSound(alerts.desk())
  const editor = mountProjectEditor(studio, {
    // A function, because the live screen's view can change while the editor is open.
    besideGame: () => live.view === 'compact',
    widgetOf: widgetOfRoute,
    createDescribe(selection) {
      // Each call makes a desk of its own, and its root is returned at once.
      const { root } = new DesignDesk(studio.tools, bridge)
      // The frame designer's code is loaded only when this switch is on. It arrives later than the
      // desk and is appended to the root that has already been returned, so the editor never waits
      // for it.
      if (LOCAL_DESIGN_RELEASE_ENABLED) {
        void import('./stream/frame-designer/window/index.ts').then(({ FrameDesigner }) =>
          root.append(new FrameDesigner(studio.tools, bridge, selection).root),
        )
      }
      return root
    },
    hosted: {
      showEditorTask: hostedPages.showEditorTask,
      signInAgain: hostedPages.signInAgain,
      beside: { monthly: createSound, 'bonus-games': createSound, entry: giveawayLook.createSetupTabs },
    },
  })
  mountAlertSwitch(studio, editor)
  mountRewards(shell, bridge, { alerts, studio, editor })
  // Kept for the arcade, which is mounted further down.
  const library = mountFeatureLibrary(studio, editor)
  mountCaptureChoices(studio, bridge)
  // Shared by the unseen alerts, subathon, goals and giveaways, and therefore mounted ahead of
  // them.
  const troubles = mountCounterTroubles(shell, live)
  mountUnseenAlerts(shell, { setup, troubles, onStream })
  mountSubathon(shell, bridge, {
    tools,
    troubles,
    studio,
    editor,
    copy: bridge.copyDiagnostics,
    // Lets the subathon add to the subscription goal without knowing that feature: 5 subs go out
    // as a quick-add with a total of 5. The caller's operationId is passed on unchanged, so the
    // request keeps the identity that the caller gave it.
    addToGoal: ({ creatorId, operationId, subs }) =>
      bridge.subscriptionGoalControl({ creatorId, action: 'quick-add', total: subs, operationId }),
  })
  // Before the giveaways, which are given the goals.
  const goals = mountGoals(shell, bridge, {
    live,
    tools,
    widgets: studioWidgets,
    editing,
    onStream,
    editor,
    speech,
    stream: streamSession,
    troubles,
  })
  mountGiveaways(shell, bridge, { tools, editor, chat, speech, stream: streamSession, goals, troubles })
  // The result is used only by the voice commands near the end.
  const raids = mountRaids(shell, bridge, { tools, connections, alerts })
  mountArcade(shell, studio, library)
  mountGameQueue(shell, bridge, { tools, studio, editor, copy: bridge.copyDiagnostics })
  // Extra Life builds on the charity feature and takes it as an option, so these two can't change
  // places.
  const charity = mountCharity(bridge, {
    studio,
    editor,
    widgets: studioWidgets,
    alerts,
    copy: bridge.copyDiagnostics,
  })
  mountExtraLife(bridge, { studio, alerts, charity, editor })
  mountSponsors(bridge, { studio, editor, widgets: studioWidgets, stream: streamSession })
  mountViewerCrowd(bridge, { studio, editor, widgets: studioWidgets })
  mountPolls(shell, bridge, { tools, studio, editor })
  // The same clip function goes to listening and to the voice commands, so a clip can be asked for
  // from either.
  const { createUniversalClip } = mountStreamingSoftware(shell, bridge, { live })
  // Its whole result is spread into the options of the questions, the conversation and the
  // commands. Options written after the spread win over parts of the same name.
  const listening = mountListening(shell, bridge, {
    setup,
    live,
    speech,
    chat,
    stream: streamSession,
    connections,
    createUniversalClip,
  })
  // Closes the gap left when the first setup was mounted without a microphone.
  firstSetup.provideMicrophone(listening.microphone)
  // Only suggestAnswer is kept, for the voice commands.
  const { suggestAnswer } = mountViewerQuestions(shell, bridge, {
    ...listening,
    chat,
    interactions,
    stream: streamSession,
    speech,
  })
  // Stands after the features that were given the interactions object, so that they have had their
  // chance to use it before this one starts.
  mountInteractions(shell, { interactions, speech, stream: streamSession, chat })
  const talk = mountLocalConversation(shell, bridge, { ...listening, speech, chat, alerts })
  const deck = mountControlDeck(shell, bridge, { stream: streamSession, speech, alerts })
  // Mounted after the features that it commands: the deck, raids, clips, suggested answers and the
  // conversation all have to exist by now.
  mountVoiceCommands(shell, bridge, {
    ...listening,
    setup,
    speech,
    chat,
    attention,
    stream: streamSession,
    deck,
    onStream,
    alerts,
    raids,
    createUniversalClip,
    suggestAnswer,
    // Wrapped in a function so that endAloud is called on the conversation itself and keeps its
    // this.
    end: () => talk.endAloud(),
  })
  // The one place that uses the details returned by the stream reports at the start.
  mountBroadcastStudio(shell, bridge, {
    live,
    editing,
    onStream,
    stream: streamSession,
    details,
    hosted: hostedPages,
  })
  mountPinnedWidgets(shell, { live, tools, editing, onStream, widgets: studioWidgets, editor })
  mountAppearance(shell)
  mountMissionGuide(shell, bridge, { setup, speech })
  followFeatures(studio, tools)
  // Hands the first page's notice about a required version to the live screen. The element itself
  // is passed, so its text stays under the control of whoever made it.
  live.borrow('required-update', requiredUpdate)
}

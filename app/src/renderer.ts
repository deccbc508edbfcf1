import './window-shell/window/tavrin-brand.css'
import './page-tools/window/live-console.css'
import './window-shell/window/workspace-polish.css'
import { restoreAppAppearance } from '@qiv/events/app-appearance'
import { mountAccount } from './account/window/index.ts'
import { createWheelSound, mountAlertSwitch, mountAlerts, mountWebAlertSource } from './alerts/window/index.ts'
import { mountAppearance } from './appearance/window/index.ts'
import type { QivBridge } from './bridge-tables.ts'
import { chatStudioWidget, mountChat, mountChatWidget } from './chat/window/index.ts'
import { mountReaderSettings } from './chat-readers/window/index.ts'
import { mountConnections } from './connections/window/index.ts'
import { readPageSettings } from './core/page-settings.ts'
import { countdownStudioWidget } from './countdown/window/index.ts'
import { creditsStudioWidget } from './credits/window/index.ts'
import { mountDesignPacks } from './design-packs/window/index.ts'
import { widgetOfRoute } from './feature-library/library-cards.ts'
import { followFeatures } from './feature-library/window/index.ts'
import { mountGiveawayLook } from './giveaways/window/giveaway-look.ts'
import { mountGiveaways } from './giveaways/window/index.ts'
import { mountGoals } from './goals/window/index.ts'
import { mountHome } from './home/window/index.ts'
import { mountHostedPages } from './hosted-pages/window/index.ts'
import { createInteractions } from './interactions/window/index.ts'
import { mountLiveAttention } from './live-attention/window/index.ts'
import { mountLiveViewers } from './live-viewers/window/index.ts'
import {
  createEditing,
  mountCreatorBrand,
  mountStudio,
  StudioWidgets,
  saveBeforeQuit,
} from './overlay-studio/window/index.ts'
import { mountProjectEditor } from './project-editor/window/index.ts'
import { supportersStudioWidget } from './recent-supporters/window/index.ts'
import { mountRewards } from './rewards/window/index.ts'
import { mountSpeech } from './speech/window/index.ts'
import { mountStreamReports } from './stream-reports/window/index.ts'
import { mountStreamSession } from './stream-session/window/index.ts'
import { mountStreamingSoftware } from './streaming-software/window/index.ts'
import { mountSubathon, subathonStudioWidget } from './subathon/window/index.ts'
import { mountTikTokGifts } from './tiktok-gifts/window/index.ts'
import { mountTikTokLive } from './tiktok-live/window/index.ts'
import { mountUpdates } from './updates/window/index.ts'
import { mountVoices } from './voice-page/window/index.ts'
import { createShell } from './window-shell/window/index.ts'

declare global {
  interface Window {
    readonly qivBridge: QivBridge
  }
}

restoreAppAppearance()
const bridge = window.qivBridge
const shell = createShell(readPageSettings(location.search), bridge)

const account = mountAccount(shell, bridge)
mountHome(shell, account)
const hostedPages = mountHostedPages(shell, bridge, account)
const attention = mountLiveAttention(shell)
const streamSession = mountStreamSession(shell, bridge)
mountStreamReports(shell, bridge, { stream: streamSession, hosted: hostedPages })
const connections = mountConnections(shell, bridge, { hosted: hostedPages, attention, stream: streamSession })
mountReaderSettings(shell, bridge)
const editing = createEditing(shell, bridge)
saveBeforeQuit(editing, bridge)
const studioWidgets = new StudioWidgets()
studioWidgets.provide('chat', chatStudioWidget)
studioWidgets.provide('countdown', countdownStudioWidget(bridge))
studioWidgets.provide('events', supportersStudioWidget)
studioWidgets.provide('credits', creditsStudioWidget(bridge))
studioWidgets.provide('subathon', subathonStudioWidget)
const brand = mountCreatorBrand(shell, bridge, { editing, hostedPages })
const interactions = createInteractions()
const alerts = mountAlerts(shell, bridge, { editing, connections })
studioWidgets.provide('alert', alerts.studioWidget)
mountRewards(shell, bridge, { alerts, editing })
const speech = mountSpeech(shell, bridge, { alerts, stream: streamSession, attention, interactions })
const chat = mountChat(shell, bridge, {
  speech,
  attention,
  stream: streamSession,
  hosted: hostedPages,
  connections,
  interactions,
})
mountTikTokLive(shell, bridge, { connections, hosted: hostedPages, stream: streamSession, chat })
mountLiveViewers(shell, bridge)
mountTikTokGifts(shell, bridge, { speech, attention, interactions })
mountChatWidget(shell, bridge, editing)
mountVoices(shell, bridge, { speech, attention, hostedPages })
const studio = mountStudio(shell, bridge, {
  editing,
  widgets: studioWidgets,
  copy: bridge.copyDiagnostics,
  sendTest: (say) => alerts.sendStudioTest({}, say),
})
mountAlertSwitch(studio)
mountDesignPacks(studio, bridge)
mountWebAlertSource(shell, hostedPages)
const giveawayLook = mountGiveawayLook(shell, bridge, { editing, widgets: studioWidgets, brand })
const editor = mountProjectEditor(studio, {
  widgetOf: widgetOfRoute,
  hosted: {
    showEditorTask: hostedPages.showEditorTask,
    beside: { 'bonus-games': () => createWheelSound(alerts.desk()), entry: giveawayLook.createSetupTabs },
  },
})
mountSubathon(shell, bridge, {
  studio,
  editor,
  copy: bridge.copyDiagnostics,
  addToGoal: ({ creatorId, operationId, subs }) =>
    bridge.subscriptionGoalControl({ creatorId, action: 'quick-add', total: subs, operationId }),
})
const goals = mountGoals(shell, bridge, { widgets: studioWidgets, editing, editor, speech, stream: streamSession })
mountGiveaways(shell, bridge, { chat, speech, stream: streamSession, goals })
mountStreamingSoftware(shell, bridge, { stream: streamSession })
mountAppearance(shell)
followFeatures(studio)
mountUpdates(shell, bridge)

shell.start()

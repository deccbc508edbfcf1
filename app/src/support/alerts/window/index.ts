/*
 * Assembles the alerts feature for one window and hands back the parts that other features use.
 * The status in the shell is the shared source: the sentence, the headline and the platform of a
 * test are worked out from it at each call, and trouble with alerts themselves comes before a
 * missing place on stream. The page, the search and the canvas widget share one desk, which is
 * built when first asked for. The feed loop starts last, because it reports to the updates mounted
 * before it.
 */
import './alerts.css'
import type { Listeners } from '../../../base/core/listeners.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { samplePlatform } from '../../../chat/chat-readers/chat-platforms.ts'
import type { Connections } from '../../../guide/connections/window/index.ts'
import type { Editing } from '../../../stream/overlay-projects/editing.ts'
import type { OnStream, StudioWidget } from '../../../stream/overlay-widgets/window/index.ts'
import { alertTrouble } from '../alert-trouble.ts'
import { type AlertDesk, createAlertDesk } from './alert-desk.ts'
import { type AlertFeedNews, startAlertFeedLoop } from './alert-feed-loop.ts'
import { findableAlerts } from './alert-search.ts'
import { createAlertStudioWidget } from './alert-studio-widget.ts'
import { type AlertInteraction, mountAlertUpdates } from './alert-updates.ts'
import type { AlertsBridge } from './alerts-bridge.ts'
import { mountAlertsPage } from './alerts-page.ts'
import { type SendStudioTest, studioTests } from './studio-test.ts'

export type { AlertDesk } from './alert-desk.ts'
export type { AlertFeedAnswer } from './alert-feed-loop.ts'
export { createMediaField } from './alert-media-field.ts'
export { type AlertPreview, createAlertPreview } from './alert-preview.ts'
export { mountAlertSwitch } from './alert-switch.ts'
export { createAlertTroubleNotice } from './alert-trouble-notice.ts'
export { createSoundSample, createVisualSample } from './media-samples.ts'
export { createUnseenNotice } from './unseen-notice.ts'
export { mountWebAlertSource } from './web-alert-source.ts'
export { createWheelSound } from './wheel-sound.ts'

export interface MountedAlerts extends AlertFeedNews {
  /** For the creator's list of interactions. */
  readonly interaction: Listeners<AlertInteraction>
  readonly sendStudioTest: SendStudioTest
  /** Why viewers see no alerts now, in a sentence; empty while they do. */
  unseen(): string
  /** The same above a page that is about alerts. */
  headline(): string
  /** What alerts are changed with, wherever that is offered. */
  desk(): AlertDesk
  /** The alerts' box on the canvas of a project. */
  readonly studioWidget: StudioWidget
}

export interface AlertsOptions {
  editing: Editing
  onStream: OnStream
  connections: Pick<Connections, 'openConnectionControl'>
}

export function mountAlerts(
  shell: Shell,
  bridge: AlertsBridge,
  { editing, onStream, connections }: AlertsOptions,
): MountedAlerts {
  // Reads the status anew at each call. Before the first status there is nothing to report, so
  // callers go on to what the stream says.
  const trouble = () => shell.status.current && alertTrouble(shell.status.current)
  const unseen = () => trouble()?.sentence || onStream.missed('alert')
  // A lost connection comes first, whatever the last status said. After that the order is the same
  // as in `unseen`.
  function headline(): string {
    if (!shell.status.connected) return 'Connect this computer to show alerts'
    return trouble()?.headline ?? onStream.headline('alert', 'your alerts')
  }
  // `unseen` is passed as a function because the test asks it after sending, when the answer may
  // have changed.
  const sendStudioTest = studioTests(bridge, unseen, () => samplePlatform(shell.status.current))
  // Kept between calls so that everyone edits through the same desk; a second one would have its
  // own state.
  let made: AlertDesk | undefined
  const desk = () => {
    const setUpTikTok = () => connections.openConnectionControl('tiktok')
    made ??= createAlertDesk(shell, bridge, { editing, onStream, setUpTikTok, sendStudioTest })
    return made
  }
  mountAlertsPage(shell, bridge, { desk, headline, onStream, sendStudioTest, editing })
  // Looking for controls calls `desk()`, so a search can be what first builds it.
  shell.navigation.provideControls(() => findableAlerts(shell.navigation, desk()))
  const updates = mountAlertUpdates(shell)
  const { navigation, provideTrouble } = shell
  // The page says it itself.
  const tellHeader = provideTrouble(({ alertsTrouble }) => ({
    sentence: alertsTrouble,
    loses: 'looks',
    mend: { action: 'Open Alerts', mend: () => navigation.openSidebarRoute('alert-studio') },
    onPage: navigation.route === 'alert-studio',
  }))
  // `onPage` depends on the route, which can change without a new status, so the header is told
  // again at each route change.
  navigation.onRoute(tellHeader)
  // The loop's members are spread first, so a member named below would win over one of the same
  // name.
  return {
    ...startAlertFeedLoop(bridge.pollAlerts, updates),
    interaction: updates.interaction,
    sendStudioTest,
    unseen,
    headline,
    desk,
    studioWidget: createAlertStudioWidget(desk),
  }
}

/*
 * Lists what the sponsors feature needs from other features. All but the project store are
 * narrowed to the members named, so a caller has to supply no more than those.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { ChatReaders } from '../../../chat/chat-readers/main/index.ts'
import type { StreamReportsHost } from '../../../evening/stream-reports/main/index.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { OverlayProjectStore } from '../../../stream/overlay-projects/main/index.ts'
import type { OverlayWidgets } from '../../../stream/overlay-widgets/main/index.ts'

export interface SponsorsOptions {
  account: Pick<AccountSession, 'changed'>
  chat: Pick<ChatReaders, 'listen' | 'commands' | 'announcements' | 'isBot'>
  projects: OverlayProjectStore
  modules: Pick<WidgetModules, 'isSwitchedOff'>
  widgets: Pick<OverlayWidgets, 'provideLive'>
  session: Pick<StreamSessionHost, 'atStart' | 'atEnd'>
  /**
   * `open` is the running stream's report, and tells whether there is one; `streams` supplies the
   * streams for a sponsor's report.
   */
  reports: Pick<StreamReportsHost, 'open' | 'streams'>
}

/*
 * Gives the chat card a view of the open project in one chosen format, and a way to change it.
 * Each reading is assembled anew from the project, the status and the format held here, so callers
 * see changes by asking again.
 */
import { browserSource, FOREGROUND_PAGE } from '../../../overlay-studio/browser-source.ts'
import { normalizeOverlayStudioConfig } from '../../../overlay-studio/overlay-studio-config.ts'
import { projectLayout } from '../../../overlay-studio/project-layout.ts'
import type { CanvasFormat } from '../../../overlay-studio/widget-placement.ts'
import type { OpenProject } from '../../../overlay-studio/window/index.ts'
import type { Shell } from '../../../window-shell/window/index.ts'
import { type ChatWidgetChanges, chatWidgetSettings, withChatWidget } from '../../chat-widget-settings.ts'
import type { ChatWidgetContext } from './chat-widget-ui.ts'

export interface OpenLayout {
  context(): ChatWidgetContext
  change(change: Partial<ChatWidgetChanges>): Promise<void>
  chooseFormat(format: CanvasFormat): void
}

/** The open project in one of its two formats, as far as its chat goes. */
export function createOpenLayout({ settings, status }: Pick<Shell, 'settings' | 'status'>, project: OpenProject) {
  const none = normalizeOverlayStudioConfig(undefined)
  let format: CanvasFormat = 'landscape'

  const layout: OpenLayout = {
    context() {
      // Before a project has loaded, a normalized empty config stands in, so the fields below can
      // be read without checks.
      const config = project.config ?? none
      const projectId = config.activeScene
      const page = `${settings.overlayOrigin}${FOREGROUND_PAGE}`
      return {
        ...chatWidgetSettings(projectLayout(config, projectId, format), format),
        creatorId: status.creator,
        paired: status.creator !== '',
        ready: project.ready,
        loadFailed: project.loadFailed,
        project: config.scenes.find(({ id }) => id === projectId)?.name ?? '',
        projectId,
        format,
        accent: config.accentColor,
        source: browserSource(page, projectId, format, 'QIV Foreground'),
      }
    },
    async change(change) {
      // Project and format are fixed before the save begins. The callback is handed a config of
      // its own and may run later, when another format could already be chosen; the change still
      // lands where it was made.
      const edited = { project: project.config?.activeScene ?? '', format }
      await project.save((config) => withChatWidget(config, edited.project, edited.format, change))
    },
    chooseFormat(chosen) {
      format = chosen
    },
  }
  return layout
}

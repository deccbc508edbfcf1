import { browserSource, FOREGROUND_PAGE } from '../../../overlay-studio/browser-source.ts'
import { normalizeOverlayStudioConfig } from '../../../overlay-studio/overlay-studio-config.ts'
import { projectLayout } from '../../../overlay-studio/project-layout.ts'
import type { CanvasFormat } from '../../../overlay-studio/widget-placement.ts'
import type { CreatorBrand } from '../../../overlay-studio/window/index.ts'
import type { Shell } from '../../../window-shell/window/index.ts'
import { type ChatWidgetChanges, chatWidgetSettings, withChatWidget } from '../../chat-widget-settings.ts'
import type { ChatWidgetContext } from './chat-widget-ui.ts'

export interface OpenLayout {
  context(): ChatWidgetContext
  change(change: Partial<ChatWidgetChanges>): Promise<void>
  chooseFormat(format: CanvasFormat): void
}

/** The open project in one of its two formats, as far as its chat goes. */
export function createOpenLayout({ settings, status }: Pick<Shell, 'settings' | 'status'>, brand: CreatorBrand) {
  const none = normalizeOverlayStudioConfig(undefined)
  let format: CanvasFormat = 'landscape'

  const layout: OpenLayout = {
    context() {
      const config = brand.config ?? none
      const projectId = config.activeScene
      const page = `${settings.overlayOrigin}${FOREGROUND_PAGE}`
      return {
        ...chatWidgetSettings(projectLayout(config, projectId, format), format),
        creatorId: status.creator,
        paired: status.creator !== '',
        ready: brand.config !== undefined && brand.configCreator === status.creator,
        loadFailed: brand.loadFailed,
        project: config.scenes.find(({ id }) => id === projectId)?.name ?? '',
        projectId,
        format,
        accent: config.accentColor,
        source: browserSource(page, projectId, format, 'QIV Foreground'),
      }
    },
    async change(change) {
      if (brand.config) await brand.save(withChatWidget(brand.config, brand.config.activeScene, format, change))
    },
    chooseFormat(chosen) {
      format = chosen
    },
  }
  return layout
}

import { withWidgetShown } from '../../stream/overlay-projects/layout-items.ts'
import type { OverlayStudioConfig, OverlayStudioTheme } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../stream/overlay-projects/present-widgets.ts'
import { type ProjectLayout, projectLayout, withLayoutFields } from '../../stream/overlay-projects/project-layout.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../../stream/overlay-projects/widget-placement.ts'
import { withTheme } from '../../stream/overlay-projects/with-theme.ts'

/** How one layout of a project shows chat. */
export interface ChatWidgetSettings {
  enabled: boolean
  theme: OverlayStudioTheme
  placement: OverlayStudioWidgetPlacement
}

/** What a creator can change of it, each with the values that it takes. */
export interface ChatWidgetChanges extends Pick<ChatWidgetSettings, 'enabled' | 'theme'> {
  /** 0 to 1. */
  opacity: number
  widthPercent: number
  xPercent: number
  yPercent: number
}

/** Chat is shown from the start, in its usual place. */
export function chatWidgetSettings(layout: ProjectLayout, format: OverlayStudioCanvasFormat): ChatWidgetSettings {
  return {
    enabled: showsWidget(layout, 'chat'),
    theme: layout.theme,
    placement: layout.widgets.find(({ id }) => id === 'chat') ?? defaultOverlayWidgetPlacement('chat', format),
  }
}

/** What to save so that the open project shows chat with these changes, in one of its formats. Both wear its theme. */
export function withChatWidget(
  config: OverlayStudioConfig,
  format: OverlayStudioCanvasFormat,
  { enabled, theme, ...box }: Partial<ChatWidgetChanges>,
): Partial<OverlayStudioConfig> {
  const { activeScene } = config
  const themed = theme && withTheme(config, theme)
  const before = projectLayout(config, activeScene, format)
  const shown = enabled === undefined ? {} : withWidgetShown(before, 'chat', enabled)
  const { widgets = before.widgets } = shown
  const others = widgets.filter(({ id }) => id !== 'chat')
  const { placement } = chatWidgetSettings({ ...before, widgets }, format)
  const placed = Object.keys(box).length > 0 && { widgets: [...others, { ...placement, ...box }] }
  return { ...themed, ...withLayoutFields({ ...config, ...themed }, activeScene, format, { ...shown, ...placed }) }
}

import { withWidgetShown } from '../../stream/overlay-projects/layout-items.ts'
import type { OverlayStudioFormatLayout } from '../../stream/overlay-projects/overlay-project.ts'
import type { OverlayStudioConfig, OverlayStudioTheme } from '../../stream/overlay-projects/overlay-studio-config.ts'
import { showsWidget } from '../../stream/overlay-projects/present-widgets.ts'
import { type ProjectLayout, projectLayout, withLayoutFields } from '../../stream/overlay-projects/project-layout.ts'
import {
  defaultOverlayWidgetPlacement,
  type OverlayStudioCanvasFormat,
  type OverlayStudioWidgetPlacement,
} from '../../stream/overlay-projects/widget-placement.ts'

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

/** The layout's fields with which chat is shown with these changes. */
export function chatWidgetFields(
  layout: OverlayStudioFormatLayout,
  format: OverlayStudioCanvasFormat,
  { enabled, theme, ...box }: Partial<ChatWidgetChanges>,
): Partial<OverlayStudioFormatLayout> {
  const shown = enabled === undefined ? {} : withWidgetShown(layout, 'chat', enabled)
  const { widgets = layout.widgets } = shown
  const others = widgets.filter(({ id }) => id !== 'chat')
  const { placement } = chatWidgetSettings({ ...layout, widgets }, format)
  return {
    ...shown,
    ...(theme && { theme }),
    ...(Object.keys(box).length > 0 && { widgets: [...others, { ...placement, ...box }] }),
  }
}

/** What to save so that one layout of a project shows chat with these changes. */
export function withChatWidget(
  config: OverlayStudioConfig,
  project: string,
  format: OverlayStudioCanvasFormat,
  changes: Partial<ChatWidgetChanges>,
): Partial<OverlayStudioConfig> {
  const layout = projectLayout(config, project, format)
  return withLayoutFields(config, project, format, chatWidgetFields(layout, format, changes))
}

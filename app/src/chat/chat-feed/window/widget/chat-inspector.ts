/*
 * Lets a creator adjust the theme and opacity of the chat widget from the project editor. The form
 * reads both from the layout that is open for editing, and hands edits back as changes to the
 * configuration, made for that layout's canvas format. Opacity is a percentage in the form and a
 * fraction in the placement.
 */
import { createSliderField, element } from '../../../../base/page-tools/window/index.ts'
import type { Editing } from '../../../../stream/overlay-projects/editing.ts'
import { createEditingForm } from '../../../../stream/overlay-projects/window/index.ts'
import type { StudioWidget, WidgetInspector } from '../../../../stream/overlay-widgets/window/index.ts'
import { type ChatWidgetSettings, chatWidgetSettings, withChatWidget } from '../../chat-widget-settings.ts'
import { createThemeField } from './theme-field.ts'

interface ChatLook extends Pick<ChatWidgetSettings, 'theme'> {
  /** In percent. */
  opacity: number
}

function createChatInspector(editing: Editing): WidgetInspector {
  const fields = {
    theme: createThemeField('chatInspectorTheme'),
    opacity: createSliderField('Opacity', { least: 0, most: 100, step: 5, unit: '%' }),
  }
  const update = createEditingForm<ChatLook>(editing, {
    fields,
    read() {
      const { theme, placement } = chatWidgetSettings(editing.layout, editing.layout.canvasFormat)
      // Rounding clears what floating point leaves behind: 0.29 times 100 gives
      // 28.999999999999996, which the slider should show as 29.
      return { theme, opacity: Math.round(placement.opacity * 100) }
    },
    edit({ theme, opacity }, gesture) {
      // Zero is a valid opacity, so it is compared with undefined; a plain truth test would lose a
      // slider pulled down to 0.
      const changes = { ...(theme && { theme }), ...(opacity !== undefined && { opacity: opacity / 100 }) }
      editing.changeAll((config) => withChatWidget(config, editing.layout.canvasFormat, changes), undefined, gesture)
    },
  })
  return { root: element('div', {}, fields.theme.root, fields.opacity.root), update }
}

export const chatStudioWidget: StudioWidget = {
  label: 'Live chat',
  help: 'What viewers write, from every platform you stream on.',
  modules: ['chat'],
  inspector: createChatInspector,
}

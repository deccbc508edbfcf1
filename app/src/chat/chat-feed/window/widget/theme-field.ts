/*
 * Builds the field for choosing the project's theme: every entry of `overlayStudioThemes` becomes
 * a choice in that list's order, labelled from `themeNames`, with the theme itself as value.
 */
import { createChoiceField, type SettingsField } from '../../../../base/page-tools/window/index.ts'
import {
  type OverlayStudioTheme,
  overlayStudioThemes,
} from '../../../../stream/overlay-projects/overlay-studio-config.ts'
import { themeNames } from '../../../../stream/overlay-projects/theme-names.ts'

export function createThemeField(id: string): SettingsField<OverlayStudioTheme> {
  const themes = overlayStudioThemes.map((value) => ({ value, label: themeNames[value] }))
  return createChoiceField('Look', themes, { id, help: 'Changes every widget of the project.' })
}

/*
 * Builds a choice field for the overlay theme, pairing each theme with its display name under the
 * id that the caller gives.
 */
import { type OverlayStudioTheme, overlayStudioThemes } from '../../../overlay-studio/overlay-studio-config.ts'
import { themeNames } from '../../../overlay-studio/theme-names.ts'
import { createChoiceField, type SettingsField } from '../../../page-tools/window/index.ts'

export function createThemeField(id: string): SettingsField<OverlayStudioTheme> {
  const themes = overlayStudioThemes.map((value) => ({ value, label: themeNames[value] }))
  return createChoiceField('Look', themes, { id })
}

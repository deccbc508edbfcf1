import { type OverlayStudioTheme, overlayStudioThemes } from '../../../overlay-studio/overlay-studio-config.ts'
import { createChoiceField, type SettingsField } from '../../../page-tools/window/index.ts'

const themeNames: Readonly<Record<OverlayStudioTheme, string>> = {
  'brand-match': 'Match my brand',
  'qiv-purple': 'QIV Purple',
  'clean-dark': 'Clean dark',
  neon: 'Neon',
  glass: 'Glass',
  'bold-broadcast': 'Bold broadcast',
  'soft-gradient': 'Soft gradient',
}

export function createThemeField(id: string): SettingsField<OverlayStudioTheme> {
  const themes = overlayStudioThemes.map((value) => ({ value, label: themeNames[value] }))
  return createChoiceField('Look', themes, { id })
}

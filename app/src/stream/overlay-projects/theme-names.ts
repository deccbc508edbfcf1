/*
 * Gives the overlay themes their display names; the Record type makes the compiler demand one for
 * every theme.
 */
import type { OverlayStudioTheme } from './layout-record.ts'

export const themeNames: Readonly<Record<OverlayStudioTheme, string>> = {
  'brand-match': 'Brand Match · from your logo',
  'qiv-purple': 'QIV Purple',
  'clean-dark': 'Clean & minimal',
  neon: 'Neon',
  glass: 'Glass',
  'bold-broadcast': 'Bold Broadcast',
  'soft-gradient': 'Soft Gradient',
}

import { contrastTextColor } from '@qiv/events/colour-contrast'
import { colour } from '../../../base/core/normalize.ts'
import { pageStorage } from '../../../base/page-tools/window/index.ts'

const LAST_ACCENT = 'qiv-creator-accent'

export function paintAccent(accent: string): void {
  const { style } = document.documentElement
  style.setProperty('--creator-accent', accent)
  style.setProperty('--creator-accent-text', contrastTextColor(accent))
}

/** The configuration comes a moment after the window, which has its last colour until then. */
export function restoreAccent(): void {
  const last = colour(pageStorage().read(LAST_ACCENT), '')
  if (last) paintAccent(last)
}

export function keepAccent(accent: string): void {
  paintAccent(accent)
  pageStorage().write(LAST_ACCENT, accent)
}

import './project-look.css'
import { contrastTextColor } from '@qiv/events/colour-contrast'
import { setAccent } from '../../overlay-server/overlay/accent-properties.ts'
import { type OverlayBorder, type OverlayTypography, overlayFontOptions } from '../overlay-item-style.ts'
import type { StudioState } from '../studio-state.ts'

type Look = Pick<StudioState, 'theme' | 'accentColor'>

/** Dresses all that stands on the element in the project's look, through the properties of `project-look.css`. */
export function wearLook(element: HTMLElement, { theme, accentColor }: Look): void {
  element.dataset.look = theme
  setAccent(element, accentColor)
}

/** Some typefaces come with the app, under a name of their own; the others are there if the computer has them. */
export function ownTypeface({ fontPreset }: OverlayTypography): string {
  if (!fontPreset) return ''
  const { label, stack } = overlayFontOptions[fontPreset]
  return `"${label} Variable", ${stack}`
}

function setProperty({ style }: HTMLElement, name: string, value: string | undefined): void {
  if (value) style.setProperty(name, value)
  else style.removeProperty(name)
}

/** What one widget has of its own goes before the project's look. Letters stay legible on a panel of any colour. */
export function wearOwnStyle(element: HTMLElement, own: OverlayTypography, { theme, accentColor }: Look): void {
  wearLook(element, { theme, accentColor: own.accentColor ?? accentColor })
  const text = own.textColor ?? (own.panelColor && contrastTextColor(own.panelColor))
  const font = ownTypeface(own)
  setProperty(element, '--text', text)
  setProperty(element, '--name', text)
  setProperty(element, '--panel', own.panelColor)
  setProperty(element, '--font', font)
  setProperty(element, '--name-font', font)
}

/** Goes on what is seen of an item, not on the place that holds it. */
export function drawBorder(element: HTMLElement, border: OverlayBorder, accentColor: string): void {
  const { borderStyle, borderUseAccent, borderColor, borderWidth } = border
  if (borderStyle === 'off') delete element.dataset.qivBorder
  else element.dataset.qivBorder = borderStyle
  element.style.setProperty('--qiv-border-color', borderUseAccent ? accentColor : borderColor)
  element.style.setProperty('--qiv-border-width', `${borderWidth}px`)
}

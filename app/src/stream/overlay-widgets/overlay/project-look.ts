import './project-look.css'
import '../../stream-design/stream-design.css'
import { contrastTextColor } from '@qiv/events/colour-contrast'
import { readable } from '@qiv/events/stream-looks/paint'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import { setAccent } from '../../../base/overlay-server/overlay/accent-properties.ts'
import {
  type OverlayBorder,
  type OverlayTypography,
  overlayFontOptions,
} from '../../overlay-projects/overlay-item-style.ts'
import { applyStreamDesign } from '../../stream-design/apply-stream-design.ts'
import { streamDesignModules } from '../../stream-design/stream-design-modules.ts'
import { widgetDesign } from '../../stream-design/widget-design.ts'
import type { StudioState } from '../studio-state.ts'

type Look = Pick<StudioState, 'theme' | 'accentColor'> & UnknownRecord

/** Dresses all that stands on the element in the project's look, through the properties of `project-look.css`. */
export function wearLook(element: HTMLElement, look: Look, design = widgetDesign(look), decorations = false): void {
  element.dataset.look = look.theme
  setAccent(element, design?.primary ?? look.accentColor)
  applyStreamDesign(element, design, decorations)
}

/**
 * Some typefaces come with the app, under a name of their own; the others are there if the computer has them. The last has
 * the letters of more scripts than most.
 */
export function ownTypeface({ fontPreset }: OverlayTypography): string {
  if (!fontPreset) return ''
  const { label, stack } = overlayFontOptions[fontPreset]
  return `"${label} Variable", ${stack}, "Rubik Variable"`
}

function setProperty({ style }: HTMLElement, name: string, value: string | undefined): void {
  if (value) style.setProperty(name, value)
  else style.removeProperty(name)
}

type OwnStyle = OverlayTypography & { id?: string }

/** The design of a widget, in the colours that it has of its own. */
export function ownDesign({ id, accentColor, panelColor }: OwnStyle, look: UnknownRecord) {
  const design = widgetDesign(look, id)
  return (
    design && {
      ...design,
      ...(accentColor && { primary: accentColor }),
      ...(panelColor && { backgroundColor: panelColor }),
    }
  )
}

/** What one widget has of its own goes before the project's look. Letters stay legible on a panel of any colour. */
export function wearOwnStyle(element: HTMLElement, own: OwnStyle, look: Look): void {
  const { panelColor, accentColor } = own
  const design = ownDesign(own, look)
  const decorated = streamDesignModules[own.id ?? '']?.mode !== 'palette'
  wearLook(element, accentColor ? { ...look, accentColor } : look, design, decorated)
  // A design paints its material in the panel's colour, with letters to match.
  const plain = design ? undefined : panelColor
  const chosen = own.textColor && panelColor ? readable(own.textColor, panelColor, 4.5) : own.textColor
  const text = chosen ?? (plain && contrastTextColor(plain))
  const font = ownTypeface(own)
  setProperty(element, '--text', text)
  setProperty(element, '--name', text)
  setProperty(element, '--cut', text && 'currentcolor')
  setProperty(element, '--panel', plain)
  // Some looks edge their letters in dark, for panels that let the game through.
  setProperty(element, '--text-edge', plain && 'none')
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

import { colour, listed, record, withoutAbsent } from '../../base/core/normalize.ts'
import { defaultAccent } from './suggested-accent.ts'
import { widgetLimits } from './widget-limits.ts'

export const overlayBorderStyles = ['off', 'solid', 'neon', 'pulse'] as const

/** The line around a widget, a picture or a video. */
export interface OverlayBorder {
  borderStyle: (typeof overlayBorderStyles)[number]
  /** The line has the project's accent; else `borderColor`. */
  borderUseAccent: boolean
  borderColor: string
  /** In whole pixels. */
  borderWidth: number
}

const USUAL_WIDTH = 4

export function normalizeOverlayBorder(value?: unknown): OverlayBorder {
  const { borderStyle, borderUseAccent, borderColor, borderWidth } = record(value)
  const width = Number(borderWidth)
  const { least, most } = widgetLimits.border
  return {
    borderStyle: listed(borderStyle, overlayBorderStyles, 'off'),
    borderUseAccent: borderUseAccent !== false,
    borderColor: colour(borderColor, defaultAccent),
    borderWidth: Number.isFinite(width) ? Math.round(Math.min(most, Math.max(least, width))) : USUAL_WIDTH,
  }
}

/** Every typeface that a project can ask for, with what the page's style is given. */
export const overlayFontOptions = {
  inherit: { label: 'Use project font', stack: 'inherit' },
  segoe: { label: 'Segoe UI', stack: '"Segoe UI", Arial, sans-serif' },
  aptos: { label: 'Aptos', stack: 'Aptos, Calibri, sans-serif' },
  inter: { label: 'Inter', stack: 'Inter, "Segoe UI", sans-serif' },
  montserrat: { label: 'Montserrat', stack: 'Montserrat, Arial, sans-serif' },
  poppins: { label: 'Poppins', stack: 'Poppins, Arial, sans-serif' },
  nunito: { label: 'Nunito', stack: 'Nunito, Arial, sans-serif' },
  lato: { label: 'Lato', stack: 'Lato, Arial, sans-serif' },
  calibri: { label: 'Calibri', stack: 'Calibri, Arial, sans-serif' },
  trebuchet: { label: 'Trebuchet MS', stack: '"Trebuchet MS", Arial, sans-serif' },
  verdana: { label: 'Verdana', stack: 'Verdana, sans-serif' },
  oswald: { label: 'Oswald', stack: 'Oswald, Arial, sans-serif' },
  playfair: { label: 'Playfair Display', stack: '"Playfair Display", Georgia, serif' },
  georgia: { label: 'Georgia', stack: 'Georgia, serif' },
  mono: { label: 'Monospace', stack: 'Consolas, "Courier New", monospace' },
} as const

export type OverlayFont = keyof typeof overlayFontOptions

/** What one widget or picture has of its own; what is absent follows the project. */
export interface OverlayTypography {
  fontPreset?: Exclude<OverlayFont, 'inherit'>
  textColor?: string
  panelColor?: string
  accentColor?: string
}

/** The colors that an item has on stream. */
export type ItemColours = Required<Pick<OverlayTypography, 'textColor' | 'panelColor' | 'accentColor'>>

const ownFonts = Object.keys(overlayFontOptions).filter((font) => font !== 'inherit')

/** Keeps only what is valid, so that no text can bring a style of its own onto the page. */
export function normalizeOverlayTypography(value: unknown): OverlayTypography {
  const { fontPreset, textColor, panelColor, accentColor } = record(value)
  const font = ownFonts.find((known) => known === fontPreset) as OverlayTypography['fontPreset']
  return withoutAbsent({
    fontPreset: font,
    textColor: colour(textColor, undefined),
    panelColor: colour(panelColor, undefined),
    accentColor: colour(accentColor, undefined),
  })
}

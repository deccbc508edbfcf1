/*
 * Keeps the look of the whole app: a theme, and over it the creator's own font and colours. The
 * root element holds the state in force, in data attributes and inline variables, and a style
 * sheet added once per document turns these into the tokens that pages draw with. Changes travel
 * as events on the document; the listeners check them, apply them and write them to local storage.
 * Installing applies a look directly and stores nothing, and it has to come first, because without
 * its listeners a style event changes nothing here.
 */
import { colour } from './colour.ts'
import { contrastTextColor, relativeLuminance } from './colour-contrast.ts'
import { readable } from './stream-looks/paint.ts'

/** The creator's own colours and font for the whole app. */
export interface AppStyle {
  font: AppFont
  customColors: boolean
  background: string
  /**
   * Also decides whether the window counts as light or dark.
   */
  panel: string
  accent: string
  /**
   * Stays as chosen even while black or white is drawn in its place for being readable on the
   * panel.
   */
  text: string
}

/**
 * The keys are what is stored, so a kept choice whose key is gone falls back to 'system'.
 */
export const appFonts = {
  system: { label: 'System font', stack: 'system-ui, sans-serif' },
  segoe: { label: 'Segoe UI', stack: '"Segoe UI", system-ui, sans-serif' },
  verdana: { label: 'Verdana', stack: 'Verdana, sans-serif' },
  trebuchet: { label: 'Trebuchet MS', stack: '"Trebuchet MS", sans-serif' },
  georgia: { label: 'Georgia', stack: 'Georgia, serif' },
  mono: { label: 'Monospace', stack: 'Consolas, "Courier New", monospace' },
} as const
export type AppFont = keyof typeof appFonts

/** What a theme puts in the place of the tokens that every page draws with; what it leaves out stays as it is. */
export interface ThemeTokens {
  label: string
  ground: string
  panel: string
  raised: string
  line: string
  edge: string
  /**
   * This and faint need a contrast of at least 4.5 on ground, panel and raised; a test checks it
   * for each theme.
   */
  muted: string
  faint: string
}

/**
 * The keys end up in storage and in the root's attribute. A kept key that is no longer here reads
 * as 'purple'.
 */
export const appThemes = {
  purple: {
    label: 'QIV purple',
    ground: '#0e1016',
    panel: '#151822',
    raised: '#1d2130',
    line: '#2c3246',
    edge: '#5d6786',
    muted: '#a5aec4',
    faint: '#7f89a3',
  },
  midnight: {
    label: 'Midnight',
    ground: '#000000',
    panel: '#0c0e14',
    raised: '#171a24',
    line: '#2a2f40',
    edge: '#5a6482',
    muted: '#9fa9c0',
    faint: '#7b86a0',
  },
  forest: {
    label: 'Forest',
    ground: '#0b1210',
    panel: '#121b18',
    raised: '#1a2622',
    line: '#2b3d36',
    edge: '#5d7a6d',
    muted: '#a3b8af',
    faint: '#7c9488',
  },
  halloween: {
    label: 'Halloween',
    ground: '#130c12',
    panel: '#1d1219',
    raised: '#2a1a22',
    line: '#47303a',
    edge: '#84666f',
    muted: '#c2a9ac',
    faint: '#a08689',
  },
  harvest: {
    label: 'Harvest',
    ground: '#14100b',
    panel: '#1e1810',
    raised: '#2a2217',
    line: '#463a28',
    edge: '#80704f',
    muted: '#c0b097',
    faint: '#9d8d74',
  },
  winter: {
    label: 'Winter',
    ground: '#0a1119',
    panel: '#111b27',
    raised: '#1a2736',
    line: '#2c4056',
    edge: '#587793',
    muted: '#a4b9cd',
    faint: '#7e95ab',
  },
  newyear: {
    label: 'New Year',
    ground: '#0b0c1a',
    panel: '#131527',
    raised: '#1d2038',
    line: '#333759',
    edge: '#656c9c',
    muted: '#abb0d0',
    faint: '#868cb0',
  },
} as const satisfies Record<string, ThemeTokens>
export type AppTheme = keyof typeof appThemes

/**
 * Changing a control for one of these fields also turns custom colours on.
 */
const appStyleColours = ['background', 'panel', 'accent', 'text'] as const
export type AppStyleColour = (typeof appStyleColours)[number]

const defaultColours: Readonly<Record<AppStyleColour, string>> = {
  background: '#0e1016',
  panel: '#151822',
  accent: '#8b3dff',
  text: '#eceef5',
}

export const appStyleChanged = 'qiv-app-style-changed'
export const appearanceChanged = 'qiv-appearance-changed'

const STYLE_KEY = 'qiv-app-style'
const THEME_KEY = 'qiv-app-appearance'
const STYLE_ELEMENT = 'qivAppAppearance'

/** Above this luminance of a ground, the shades made for dark grounds can't be read any more. */
const LIGHT_GROUND = 0.179

/**
 * Each key but the label becomes a variable of the same name, so winter's ground turns into
 * "--ground: #0a1119;". The rule for custom colours has the same specificity as these and wins
 * only by standing after them in the sheet.
 */
function themeRule([name, { label: _, ...tokens }]: [string, ThemeTokens]): string {
  const values = Object.entries(tokens).map(([token, colour]) => `--${token}: ${colour};`)
  return `:root[data-app-appearance='${name}'] { ${values.join(' ')} }`
}

/** The states keep their colours on dark grounds, and all that is accented keeps the creator's one accent. */
const rules = `
${Object.entries(appThemes).map(themeRule).join('\n')}
:root[data-app-custom-colors='on'] {
  --ground: var(--qiv-custom-background); --panel: var(--qiv-custom-panel); --text: var(--qiv-custom-text);
  --accent: oklch(from var(--qiv-custom-accent) max(l, 0.51) c h); --accent-text: var(--qiv-custom-accent-ink);
  --accent-soft: oklch(from var(--qiv-custom-accent) max(l, 0.76) c h);
  --raised: color-mix(in oklab, var(--panel) 93%, var(--text));
  --line: color-mix(in oklab, var(--panel) 80%, var(--text));
  --edge: color-mix(in oklab, var(--panel) 54%, var(--text));
  --muted: color-mix(in oklab, var(--panel) 28%, var(--text));
  --faint: color-mix(in oklab, var(--panel) 33%, var(--text));
}
:root[data-app-custom-colors='on'][data-app-ground='light'] {
  color-scheme: light;
  --accent: oklch(from var(--qiv-custom-accent) min(l, 0.62) c h);
  --accent-soft: oklch(from var(--qiv-custom-accent) min(l, 0.45) c h);
  --edge: color-mix(in oklab, var(--panel) 48%, var(--text));
  --good: #075a38; --waiting: #6b4700; --bad: #a01f18; --info: #094f9a;
}
@property --ground { syntax: '<color>'; inherits: true; initial-value: #0e1016; }
@property --panel { syntax: '<color>'; inherits: true; initial-value: #151822; }
@property --raised { syntax: '<color>'; inherits: true; initial-value: #1d2130; }
@media (prefers-reduced-motion: no-preference) {
  :root[data-app-seasonal-motion='on'] { transition: --ground 180ms, --panel 180ms, --raised 180ms; }
}
`

/**
 * Asking for own keys refuses inherited names such as 'toString', which a plain lookup would find.
 */
function isTheme(value: unknown): value is AppTheme {
  return typeof value === 'string' && Object.hasOwn(appThemes, value)
}

/**
 * Makes a complete style of anything, null included, so stored text and event details can be
 * handed in unchecked. Each field falls back by itself: one bad colour doesn't cost the others.
 * Only a real true turns custom colours on.
 */
export function normalizeAppStyle(value: unknown): AppStyle {
  const given = (typeof value === 'object' && value !== null ? value : {}) as Record<string, unknown>
  const colourOf = (field: AppStyleColour) => colour(given[field], defaultColours[field])
  const { font } = given
  return {
    font: typeof font === 'string' && Object.hasOwn(appFonts, font) ? (font as AppFont) : 'system',
    customColors: given.customColors === true,
    background: colourOf('background'),
    panel: colourOf('panel'),
    accent: colourOf('accent'),
    text: colourOf('text'),
  }
}

/** The style in force; a page without one has the default. */
export function currentAppStyle(page: Document = document): AppStyle {
  return normalizeAppStyle(JSON.parse(page.documentElement.dataset.appStyle ?? '{}'))
}

export function currentTheme(page: Document = document): AppTheme {
  const { appAppearance } = page.documentElement.dataset
  return isTheme(appAppearance) ? appAppearance : 'purple'
}

/**
 * Listeners run before this returns, so on an installed page currentAppStyle already gives the new
 * style on the next line.
 */
export function changeAppStyle(style: AppStyle, page: Document = document): void {
  page.dispatchEvent(new CustomEvent(appStyleChanged, { detail: style }))
}

/** Puts a theme in force. Custom colours make way for it, so that the theme is seen as it is. */
export function setAppearance(theme: AppTheme, page: Document = document): void {
  // Set before the events go out, so that whoever hears of the style change already finds the new
  // theme.
  page.documentElement.dataset.appAppearance = theme
  const style = currentAppStyle(page)
  // The whole style is sent with only the switch turned off, so the font and the chosen colours
  // are kept for later.
  if (style.customColors) changeAppStyle({ ...style, customColors: false }, page)
  page.dispatchEvent(new CustomEvent(appearanceChanged, { detail: theme }))
}

/**
 * Writes a checked style to the root element and to the page's controls. It neither stores nor
 * sends an event, which lets installing and the listener share it.
 */
function applyAppStyle(page: Document, style: AppStyle): void {
  const root = page.documentElement
  const { customColors, background, panel, accent, text, font } = style
  // Black and white contrast equally at a luminance of about 0.179. The default accent #8b3dff has
  // about 0.16 and gets white ink.
  const ink = (relativeLuminance(accent) ?? 0) > 0.179 ? '#000000' : '#ffffff'
  root.dataset.appFont = font
  root.dataset.appCustomColors = customColors ? 'on' : 'off'
  root.dataset.appStyle = JSON.stringify(style)
  // The panel counts, not the background: #ffffff has luminance 1 and is light, #151822 has about
  // 0.01 and is dark. The sheet looks at this only while custom colours are on.
  root.dataset.appGround = (relativeLuminance(panel) ?? 0) > LIGHT_GROUND ? 'light' : 'dark'
  // The custom variables are written even when custom colours are off; the sheet reads them only
  // under the 'on' attribute.
  const properties = {
    '--qiv-app-font': appFonts[font].stack,
    '--qiv-custom-background': background,
    '--qiv-custom-panel': panel,
    '--qiv-custom-accent': accent,
    // Colours are chosen one after the other: on the way to a light window, nothing on it must vanish.
    '--qiv-custom-text': readable(text, panel) === text ? text : contrastTextColor(panel),
    '--qiv-custom-accent-ink': ink,
    '--qiv-navigation-accent': customColors ? accent : 'var(--creator-accent, #8b3dff)',
    '--qiv-navigation-ink': customColors ? ink : 'var(--creator-accent-text, #fff)',
  }
  // Custom properties can't be set as plain fields of the style object, so setProperty is needed.
  for (const [name, value] of Object.entries(properties)) root.style.setProperty(name, value)
  // Setting a control from code fires no change event, so this can't set off the change listener
  // again.
  for (const control of styleControls(page)) {
    const field = control.dataset.qivAppStyle as keyof AppStyle
    if (field === 'customColors') (control as HTMLInputElement).checked = customColors
    else control.value = style[field]
  }
}

type StyleControl = HTMLInputElement | HTMLSelectElement

function styleControls(page: Document): NodeListOf<StyleControl> {
  return page.querySelectorAll<StyleControl>('[data-qiv-app-style]')
}

/**
 * Stores one choice, or shows the trouble in the page's status notes. Merely reading localStorage
 * can throw, so that stands inside the try as well. The look is already applied by then and stays
 * for the session.
 */
function keep(page: Document, key: string, value: string, trouble: string): void {
  try {
    page.defaultView?.localStorage.setItem(key, value)
  } catch {
    for (const note of page.querySelectorAll('.qivAppStyleStatus')) note.textContent = trouble
  }
}

/**
 * May run only once per document; a second run would apply and store each change twice.
 */
function listen(page: Document): void {
  page.addEventListener(appStyleChanged, (event) => {
    const style = normalizeAppStyle((event as CustomEvent).detail)
    applyAppStyle(page, style)
    keep(page, STYLE_KEY, JSON.stringify(style), 'Applied for this session. Device storage is unavailable.')
  })
  page.addEventListener(appearanceChanged, (event) => {
    const { detail } = event as CustomEvent
    const theme = isTheme(detail) ? detail : 'purple'
    // The event can also be sent without setAppearance, so the attribute is set here too, with the
    // checked name.
    page.documentElement.dataset.appAppearance = theme
    keep(page, THEME_KEY, theme, 'Theme applied for this session. Device storage is unavailable.')
  })
  page.addEventListener('change', (event) => {
    const control = event.target as StyleControl
    // One listener serves controls that are added later as well. The target of a change event may
    // be something without a dataset, hence the question mark.
    const field = control.dataset?.qivAppStyle
    if (!field) return
    const value = field === 'customColors' ? (control as HTMLInputElement).checked : control.value
    const isColour = (appStyleColours as readonly string[]).includes(field)
    // Starts from the style in force and replaces one field. A new font leaves the switch for
    // custom colours as it is, while a new panel colour turns it on. The listener checks the raw
    // value.
    changeAppStyle({ ...currentAppStyle(page), ...(isColour && { customColors: true }), [field]: value }, page)
  })
}

/**
 * Gives a document the app's look. It is also run as a script inside the embedded control-center page, so it stands on
 * its own; running it again only changes the look.
 */
export function installAppAppearance(
  host?: Document | Element,
  theme?: string,
  seasonalMotion?: boolean,
  style?: unknown,
): void {
  const page = host instanceof Element ? host.ownerDocument : (host ?? document)
  // The style element marks a document as installed, so the sheet and the listeners come only
  // once.
  if (!page.getElementById(STYLE_ELEMENT)) {
    const sheet = page.createElement('style')
    sheet.id = STYLE_ELEMENT
    sheet.textContent = rules
    page.head.append(sheet)
    listen(page)
  }
  const root = page.documentElement
  // What is left out goes back to its default, not to the look in force: running this without
  // arguments gives purple and the default style.
  root.dataset.appAppearance = isTheme(theme) ? theme : 'purple'
  root.dataset.appSeasonalMotion = seasonalMotion ? 'on' : 'off'
  applyAppStyle(page, normalizeAppStyle(style))
}

/** Installs the look that was kept on this computer. */
export function restoreAppAppearance(): void {
  let theme: string | null = null
  let style: unknown
  try {
    // Read before the style, so that a stored style that doesn't parse still leaves the kept theme
    // in force.
    theme = localStorage.getItem(THEME_KEY)
    style = JSON.parse(localStorage.getItem(STYLE_KEY) ?? '{}')
  } catch {
    // Storage that can't be read holds no choice: the default look is a fine start.
  }
  installAppAppearance(undefined, theme ?? undefined, true, style)
}

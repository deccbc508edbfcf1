/*
 * Builds the cards for theme, colours and font and places them on one route of one panel. The
 * theme buttons and the screen match change the appearance themselves, while the colour inputs,
 * the switch and the font list only carry a mark that names their style field. The theme buttons
 * also follow events on the document, so they stay right when the appearance is changed elsewhere.
 */
import './appearance.css'
import {
  type AppStyle,
  type AppStyleColour,
  type AppTheme,
  appearanceChanged,
  appFonts,
  appStyleChanged,
  appThemes,
  changeAppStyle,
  currentAppStyle,
  currentTheme,
  setAppearance,
  type ThemeTokens,
} from '@qiv/events/app-appearance'
import {
  type Choice,
  createButton,
  createCard,
  createField,
  createSelect,
  createSwitch,
  element,
  setText,
} from '../../page-tools/window/index.ts'
import type { Shell } from '../../window-shell/window/index.ts'

interface EyeDropper {
  open(): Promise<{ sRGBHex: string }>
}

declare global {
  interface Window {
    /** Missing where the page may not look at the screen. */
    readonly EyeDropper?: new () => EyeDropper
  }
}

const colourChoices: readonly Choice<AppStyleColour>[] = [
  { value: 'background', label: 'Background' },
  { value: 'panel', label: 'Cards' },
  { value: 'accent', label: 'Accent' },
  { value: 'text', label: 'Text' },
]

/**
 * `keyof AppStyle` lets the type checker refuse a mark for a field that the style doesn't have.
 */
const mark = (field: keyof AppStyle) => ({ 'data-qiv-app-style': field })

function createThemeChoice(): HTMLElement {
  const themes = Object.entries(appThemes) as [AppTheme, ThemeTokens][]
  const inputs = themes.map(([value]) =>
    element('input', { type: 'radio', name: 'appTheme', value, onchange: () => setAppearance(value) }),
  )
  // Own colours hide the theme, so none is chosen then, and each of them can be.
  const sync = () => {
    const { customColors } = currentAppStyle()
    // A radio button that is already checked fires no change event when clicked. Were the current
    // theme left checked under own colours, the creator could not go back to it with one click.
    for (const input of inputs) input.checked = !customColors && input.value === currentTheme()
  }
  document.addEventListener(appearanceChanged, sync)
  document.addEventListener(appStyleChanged, sync)
  // The events only tell of later changes, so the first state is set by hand.
  sync()

  // `inputs` was made from the same `themes` array, so the same place in both belongs to the same
  // theme.
  const choices = themes.map(([, theme], place) => {
    const swatch = element('span', { class: 'themeSwatch' }, element('span'), element('span'))
    swatch.style.setProperty('--swatch-ground', theme.ground)
    swatch.style.setProperty('--swatch-panel', theme.raised)
    return element('label', { class: 'themeChoice' }, inputs[place], swatch, element('span', { text: theme.label }))
  })
  return element('div', { class: 'themeChoices', role: 'radiogroup', 'aria-label': 'Theme' }, ...choices)
}

/** Takes a colour from anywhere on the screen, such as the creator's own overlay. */
function createScreenMatch(note: HTMLElement): HTMLElement {
  // Choosing here changes nothing yet: the value is read only once a colour has been picked.
  const target = createSelect(colourChoices, () => {}, { 'aria-label': 'Color to match' })

  async function match(): Promise<void> {
    if (!window.EyeDropper) {
      setText(note, 'Screen color matching is unavailable here. Enter a hex color using the color field.')
      return
    }
    // `open` rejects when the creator cancels. That becomes undefined, then an empty text, which
    // fails the pattern below just as a colour in any other notation than six hex digits does.
    const picked = await new window.EyeDropper().open().catch(() => undefined)
    const colour = picked?.sRGBHex ?? ''
    if (!/^#[0-9a-f]{6}$/i.test(colour)) {
      setText(note, 'Color match canceled or unavailable. Existing colors were kept.')
      return
    }
    // The style is read after the wait, so changes made while the picker was open are kept. Only
    // the chosen field and `customColors` are replaced.
    changeAppStyle({ ...currentAppStyle(), [target.value]: colour, customColors: true })
    setText(note, `Matched ${colour} from your screen to ${target.selectedOptions[0]?.text}.`)
  }

  return element('div', { class: 'screenMatch' }, target, createButton('Match from screen', 'secondary', match))
}

/** The appearance itself answers the marked controls of these cards. */
function createColoursCard(): HTMLElement {
  const style = currentAppStyle()
  // Shared with the screen match, which writes its results here; the card shows it below the
  // controls.
  const note = element('p', { class: 'qivAppStyleStatus statusLine', role: 'status' })
  const custom = createSwitch('Use my own colors', () => {}, 'They take the place of the theme.')
  // Sets the same `data-qiv-app-style` attribute that `mark` gives the other controls.
  custom.input.dataset.qivAppStyle = 'customColors' satisfies keyof AppStyle
  custom.input.checked = style.customColors
  const colours = colourChoices.map(({ value, label }) =>
    createField(label, element('input', { type: 'color', ...mark(value), value: style[value] })),
  )
  return createCard(
    { title: 'Colors' },
    custom.root,
    element('div', { class: 'appearanceColours' }, ...colours),
    createScreenMatch(note),
    note,
  )
}

function createFontCard(): HTMLElement {
  const fonts = Object.entries(appFonts).map(([value, { label }]) => ({ value, label }))
  const font = createSelect(fonts, () => {}, {
    ...mark('font'),
    class: 'appFont',
    value: currentAppStyle().font,
    'aria-label': 'Font',
  })
  return createCard({ title: 'Font' }, font)
}

/** Theme, colours and font of the whole app. */
export function mountAppearance({ navigation, frame }: Pick<Shell, 'navigation' | 'frame'>): void {
  const panel = 'customizePanel'
  const route = 'account-appearance'
  const createThemeCard = () => createCard({ title: 'Theme', findBy: 'dark, light' }, createThemeChoice())
  // The place in this list becomes the `order`: theme 0, colours 1, font 2.
  for (const [order, create] of [createThemeCard, createColoursCard, createFontCard].entries()) {
    frame.place(create, { panel, routes: [route], order })
  }
  navigation.provide(route, { panel })
}

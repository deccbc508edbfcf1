/*
 * Checks the app's look through what a page would see: attributes and variables on the root
 * element, form controls, events and storage. All tests share one document, whose listeners
 * outlive each test, so the setup empties storage and body and installs the default look again.
 * Changes then go through the public functions or a control's event, and the listeners apply them
 * before the next line runs.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  appearanceChanged,
  appThemes,
  changeAppStyle,
  currentAppStyle,
  installAppAppearance,
  normalizeAppStyle,
  restoreAppAppearance,
  setAppearance,
} from './app-appearance.ts'
import { relativeLuminance } from './colour-contrast.ts'

const root = document.documentElement
const property = (name: string) => root.style.getPropertyValue(name)

beforeEach(() => {
  localStorage.clear()
  document.body.replaceChildren()
  // Without arguments this puts back the purple theme and the default style, whatever the last
  // test left on the root element.
  installAppAppearance()
})

test('reads a style record from any value', () => {
  // An unknown font and a colour with extra characters fall back to the defaults, the text 'true'
  // doesn't count as true, and capitals in a colour become small.
  expect(normalizeAppStyle({ font: 'comic', customColors: 'true', accent: '#ABCDEF', text: 'red;x' })).toEqual({
    font: 'system',
    customColors: false,
    background: '#0e1016',
    panel: '#151822',
    accent: '#abcdef',
    text: '#eceef5',
  })
})

test("the navigation follows the creator's accent until custom colours are on", () => {
  expect(property('--qiv-navigation-accent')).toBe('var(--creator-accent, #8b3dff)')
  changeAppStyle({ ...currentAppStyle(), customColors: true, accent: '#ffd166' })
  // The accent's luminance is about 0.68, far above 0.179, so the ink on it is black.
  expect([property('--qiv-navigation-accent'), property('--qiv-navigation-ink')]).toEqual(['#ffd166', '#000000'])
})

test('a theme takes the place of custom colours and outlives a restart', () => {
  changeAppStyle({ ...currentAppStyle(), customColors: true, font: 'georgia' })
  const told = vi.fn()
  document.addEventListener(appearanceChanged, told, { once: true })
  setAppearance('winter')
  expect(told.mock.calls[0]?.[0].detail).toBe('winter')
  // Installing resets the page to purple without touching storage, so the winter found below can
  // only come from what was kept.
  installAppAppearance()
  restoreAppAppearance()
  expect(root.dataset.appAppearance).toBe('winter')
  expect(currentAppStyle()).toMatchObject({ customColors: false, font: 'georgia' })
})

test('a colour control turns custom colours on and every control follows', () => {
  document.body.innerHTML = `
    <input type="checkbox" data-qiv-app-style="customColors">
    <input data-qiv-app-style="panel" value="#ffffff">`
  const [custom, panel] = document.querySelectorAll('input')
  // The listener sits on the document, so the event has to bubble up to it.
  panel?.dispatchEvent(new Event('change', { bubbles: true }))
  expect([custom?.checked, currentAppStyle().panel, root.dataset.appGround]).toEqual([true, '#ffffff', 'light'])
})

test('text stays readable while cards change their colour before it does', () => {
  const shown = (style: object) => {
    changeAppStyle({ ...currentAppStyle(), customColors: true, ...style })
    return property('--qiv-custom-text')
  }
  // The order matters, as each call builds on the one before. The default light text gives way to
  // black on white, the chosen blue is readable there, and on the dark panel white stands in for
  // it.
  expect([shown({ panel: '#ffffff' }), shown({ text: '#12355b' }), shown({ panel: '#151822' })]).toEqual([
    '#000000',
    '#12355b',
    '#ffffff',
  ])
  expect(currentAppStyle().text).toBe('#12355b')
})

test('says when a choice could not be kept', () => {
  document.body.innerHTML = '<p class="qivAppStyleStatus"></p>'
  // Even reading the property throws here, as browsers do when storage is blocked.
  const refused = vi.spyOn(window, 'localStorage', 'get').mockImplementation(() => {
    throw new Error('refused')
  })
  setAppearance('forest')
  expect(document.body.textContent).toBe('Theme applied for this session. Device storage is unavailable.')
  expect(root.dataset.appAppearance).toBe('forest')
  // The setup of the next test clears storage and would throw if the getter still refused.
  refused.mockRestore()
})

test.each(Object.entries(appThemes))('%s keeps quiet text readable on every ground', (_, theme) => {
  const text = [theme.muted, theme.faint]
  for (const ground of [theme.ground, theme.panel, theme.raised]) {
    // The WCAG contrast ratio with the text as the lighter colour; 4.5 is the least that level AA
    // asks of normal text, and the weaker of the two shades decides.
    const contrasts = text.map((colour) => (relativeLuminance(colour)! + 0.05) / (relativeLuminance(ground)! + 0.05))
    expect(Math.min(...contrasts)).toBeGreaterThanOrEqual(4.5)
  }
})

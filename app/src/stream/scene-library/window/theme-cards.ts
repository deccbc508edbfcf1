/*
 * Builds the card of a theme with its choice of colours. The chosen palette lives in the card, not
 * in the project, until the theme is used. Preview, trial, saving and "Customize" all go through
 * `chosen`, which puts that palette on the project's current design, so they show and save the
 * same thing. A theme without a collection gets a disabled card instead.
 */
import { createButton, element } from '../../../base/page-tools/window/index.ts'
import { type DesignPalette, designCollection } from '../../stream-design/design-collections.ts'
import { normalizeStreamDesign, type StreamDesignSettings } from '../../stream-design/stream-design.ts'
import { paletteOf } from '../design-settings.ts'
import { designFields, designWithTheme } from '../library-designs.ts'
import { type LibraryTheme, themeMetaLine } from '../library-themes.ts'
import type { LibraryCard } from './library-card.ts'
import type { SceneLibraryOptions } from './library-options.ts'
import { designPreview, wordPreview } from './previews.ts'
import { saveDesign } from './save-design.ts'

function createPalettes(
  name: string,
  palettes: readonly DesignPalette[],
  chosen: number,
  choose: (at: number) => void,
) {
  const choices = palettes.map(({ name: label, primary, secondary }, at) => {
    // Radio inputs with the same name exclude each other. The theme's name is part of it, so
    // choosing colours on one card leaves those on other cards alone.
    const input = element('input', {
      type: 'radio',
      name: `libraryPalette-${name}`,
      checked: at === chosen,
      'aria-label': label,
      onchange: () => choose(at),
    })
    const swatch = element('span')
    swatch.style.background = `linear-gradient(135deg, ${primary} 50%, ${secondary} 50%)`
    return element('label', { title: label }, input, swatch)
  })
  return element('div', { class: 'libraryPalettes', role: 'radiogroup', 'aria-label': `Colors of ${name}` }, ...choices)
}

/** A theme in one of its colourways. `changed` hears of another one. */
export function themeCard(theme: LibraryTheme, options: SceneLibraryOptions, changed: () => void): LibraryCard {
  const { editing, added, customize } = options
  const { id, name, sentence, design: collection } = theme
  const card = { id, view: 'themes', name, meta: themeMetaLine(theme), sentence } as const
  // Leaves early, so everything below can count on a collection. The `!` marks are needed because
  // the type check doesn't carry this over into the inner functions.
  if (!collection) {
    const disabled = 'Coming soon. Not available yet.'
    return { ...card, badges: [], preview: wordPreview(name), action: 'Use theme', disabled, run: () => false }
  }
  const current = () => normalizeStreamDesign(editing.layout.design)
  const worn = current()
  const inUse = worn?.collection === collection
  // Starts with the colours the project wears. A theme that isn't worn starts at the first
  // palette, and so does a worn one for which `paletteOf` gives a number below 0.
  let palette = inUse ? Math.max(0, paletteOf(worn)) : 0
  function chosen(): StreamDesignSettings {
    const design = designWithTheme(current(), collection!, palette)
    if (!design) throw new Error('That design is not available. Your project is unchanged.')
    return design
  }
  const choose = (at: number) => {
    // The palette is set before `changed` is told, because whoever draws the preview again reads
    // it through `chosen`.
    palette = at
    changed()
  }

  async function use(): Promise<boolean> {
    await saveDesign(options, 'project', chosen())
    added(`${name} is your theme now.`)
    return true
  }
  /** When it can't be saved, the reason stands beside the project's name. */
  async function takeOff(): Promise<void> {
    // Saving `undefined` as the design is what takes the theme off. If it fails, `added` isn't
    // reached and the button below swallows the error.
    await saveDesign(options, 'project', undefined)
    added(`${name} is off. Your project wears its plain look again.`)
  }

  return {
    ...card,
    badges: inUse ? [{ label: 'Your theme', tip: 'This project wears it now.', tone: 'on' }] : [],
    choice: createPalettes(name, designCollection(collection)!.palettes, palette, choose),
    // Asks `chosen` at each drawing. With `designPreview(chosen())` alone, the preview would keep
    // the colours from when the card was made.
    preview: (host) => designPreview(chosen())(host),
    trial: () => ({ edit: () => designFields('project', chosen()) }),
    action: inUse ? 'Use colors' : 'Use theme',
    run: use,
    others: [
      createButton('Customize', 'quiet', () => customize(chosen()), { 'aria-label': `Customize ${name}` }),
      ...(inUse
        ? [
            createButton('Take off', 'quiet', () => void takeOff().catch(() => {}), {
              'aria-label': `Take ${name} off`,
            }),
          ]
        : []),
    ],
  }
}

/*
 * Builds the page for a project's theme and colors, beside a private preview. A press on a theme
 * goes to `editing` as a change of the configuration, and `update` reads the layout back to mark
 * the theme or name the design that covers it. Trying on a look and restoring an earlier design
 * are made by helpers that share the same tools and bridge.
 */
import { createCard, element, setText } from '../../../base/page-tools/window/index.ts'
import type { OverlayProjectsBridge } from '../../overlay-projects/bridge.ts'
import { type OverlayStudioTheme, overlayStudioThemes } from '../../overlay-projects/overlay-studio-config.ts'
import { themeNames } from '../../overlay-projects/theme-names.ts'
import { withTheme } from '../../overlay-projects/with-theme.ts'
import { createProjectPreview } from '../../overlay-widgets/window/index.ts'
import { designCollection } from '../../stream-design/design-collections.ts'
import { normalizeStreamDesign } from '../../stream-design/stream-design.ts'
import { createBrandColours } from './brand-kit.ts'
import { createLookTryOn } from './look-try-on.ts'
import { createRestoreCard } from './restore-card.ts'
import type { StudioCard, StudioTools } from './studio-card.ts'

/** How the project looks in the open format: its theme and its accent, seen at once in a private preview. */
export function createLookPage(
  tools: StudioTools,
  bridge: Pick<OverlayProjectsBridge, 'overlayRestorePoint'>,
): StudioCard {
  const { editing, shell } = tools
  const restore = createRestoreCard(tools, bridge)
  // The shared `name` makes the browser treat these as one group with a single choice. They have
  // no checked state yet; `update` sets it.
  const inputs = overlayStudioThemes.map((value) =>
    element('input', { type: 'radio', name: 'studioOverlayTheme', value, onchange: () => choose(value) }),
  )
  // The inputs were made from `overlayStudioThemes` in order, so the same index finds the theme of
  // each.
  const themes = inputs.map((input, place) => {
    const theme = overlayStudioThemes[place]!
    // The sample is hidden from screen readers, which get the theme's name from the label instead.
    const sample = element('span', { class: 'lookSample', 'data-theme': theme, 'aria-hidden': 'true', text: 'Aa' })
    return element('label', { class: 'lookChoice' }, input, sample, element('span', { text: themeNames[theme] }))
  })
  /** A design covers the theme that is chosen here. */
  const worn = element('p', { id: 'streamDesignSelection', class: 'help' })
  const colours = createBrandColours(editing)
  const preview = createProjectPreview({
    shell,
    editing,
  })
  const root = element(
    'div',
    { class: 'studioColumns' },
    element('div', { class: 'staysInView' }, createCard({ title: 'Private preview' }, preview.root)),
    element(
      'div',
      { class: 'studioStack' },
      createCard(
        { title: 'Theme', findBy: 'design, style' },
        worn,
        element('div', { class: 'lookChoices', role: 'radiogroup', 'aria-label': 'Theme' }, ...themes),
        ...createLookTryOn(tools, bridge),
      ),
      createCard({ title: 'Colors' }, colours.root, colours.form.foot),
      restore.root,
    ),
  )

  // Nothing is drawn here: the choice goes into the configuration, and the radio buttons follow it
  // at the next `update`.
  function choose(theme: OverlayStudioTheme): void {
    editing.changeAll((config) => withTheme(config, theme))
  }

  return {
    root,
    update() {
      restore.update()
      // Both can be set at once: the theme stays in the layout while a design covers it, which is
      // how the creator can go back to it.
      const { theme, design } = editing.layout
      // The name stays undefined when the layout has no design whose collection is found. The
      // theme then counts as the one in use.
      const name = designCollection(normalizeStreamDesign(design)?.collection)?.name
      // What a design covers isn't chosen: a press on it would do nothing.
      for (const input of inputs) input.checked = !name && input.value === theme
      // With a design on, the line gives its name and the open format, since the radio buttons
      // then show no choice.
      setText(worn, name ? `${name} · ${editing.config.canvasFormat}` : 'Using the existing project theme.')
    },
  }
}

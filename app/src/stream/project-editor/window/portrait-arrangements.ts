/*
 * Offers ready-made arrangements for a portrait layout as tiles, each with a small picture of the
 * result. The pictures and the click use the same preset function, so a tile shows what choosing
 * it would do to the open layout. Updating hides the tiles for other formats and redraws them only
 * for a layout that has not been drawn yet.
 */
import { element, show } from '../../../base/page-tools/window/index.ts'
import { applyPortraitPreset, portraitPresets } from '../../overlay-projects/portrait-presets.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import { createLayoutPicture } from '../../overlay-projects/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import type { EditorTools } from './editor-tools.ts'

/** What comes for a moment would hide the places that the picture is about. */
const momentary = ['alert', 'wheel', 'entry', 'credits']

/** Ready-made arrangements for the open portrait layout, each as it would come out. */
export function createPortraitArrangements({ editing }: Pick<EditorTools, 'editing'>): StudioCard {
  const choices = portraitPresets.map(({ id, name, description }) => {
    const picture = element('div')
    const words = `${name} · locked items stay where they are · saving…`
    // The preset is worked out at the click, from the layout that `change` hands over, and only
    // its widgets are taken.
    const apply = () => editing.change((layout) => ({ widgets: applyPortraitPreset(layout, id).widgets }), words)
    const button = element(
      'button',
      { type: 'button', class: 'projectTile', title: description, onclick: apply },
      picture,
      element('span', { class: 'caption', text: name }),
    )
    return { id, picture, button }
  })
  const root = element(
    'div',
    { class: 'portraitArrangements', hidden: true },
    element('h4', { text: 'Arrange for portrait' }),
    element('ul', {}, ...choices.map(({ button }) => element('li', {}, button))),
  )
  // The layout that the pictures were last made from. It is compared by identity, so a layout
  // altered in place would not be redrawn.
  let drawn: unknown

  return {
    root,
    update() {
      const { layout } = editing
      show(root, layout.canvasFormat === 'portrait')
      if (layout.canvasFormat !== 'portrait' || layout === drawn) return
      drawn = layout
      for (const { id, picture } of choices) {
        // Hidden and momentary widgets are left out of the picture only; `apply` arranges them as
        // well.
        const shown = applyPortraitPreset(layout, id).widgets.filter((widget) => {
          return showsWidget(layout, widget.id) && !momentary.includes(widget.id)
        })
        picture.replaceChildren(createLayoutPicture('portrait', shown))
      }
    },
  }
}

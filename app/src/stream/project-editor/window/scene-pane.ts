/*
 * Builds the two parts of the editor that follow the selection: a way back from the selected item
 * to its scene, and the settings of the scene as a whole. Each redraws itself when the selection
 * changes, and its `update` can also be called from outside. The crumb shows while anything is
 * selected. The pane gives way to a canvas item, an effect or a theme piece.
 */
import { createButton, createCard, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { createPanelSettings } from '../../stream-panels/window/index.ts'
import { hostedEditorIds, hostedEditors } from '../hosted-editors.ts'
import type { EditorTools } from './editor-tools.ts'
import { selectedPiece } from './kit-deeds.ts'
import type { LookPlace } from './look-place.ts'
import { createPortraitArrangements } from './portrait-arrangements.ts'
import { selectedEffect } from './scene-effects.ts'
import { createSceneSettings } from './scene-settings.ts'
import { selectedName } from './selected-name.ts'

/** Whether the key names a thing on the canvas, whose settings the item's panel shows. */
function isItem(key = ''): boolean {
  // `hosted:` isn't among these, so the pane's own buttons, which select such keys, don't count as
  // leaving for an item. No key at all is the empty string and matches none.
  return ['widget:', 'asset:', 'layer:'].some((kind) => key.startsWith(kind))
}

/** Leads back from an item to its scene, however far its settings have been scrolled. */
export function createSelectionCrumb(editor: EditorTools): StudioCard {
  const { selection } = editor
  const name = element('span')
  const back = createButton('Scene', 'quiet', () => selection.select(undefined), { id: 'backToScene' })
  const root = element('nav', { class: 'sceneCrumb', 'aria-label': 'Selected item', hidden: true }, back, ' › ', name)

  function update(): void {
    show(root, selection.key !== undefined)
    setText(name, selectedName(editor))
  }

  selection.onChange(update)
  return { root, update }
}

/** What belongs to the scene as a whole. It stands where an item's settings are while none is selected. */
export function createScenePane(editor: EditorTools, looks: LookPlace): StudioCard {
  const { selection, switches } = editor
  const look = createSceneSettings(editor, looks)
  const arrangements = createPortraitArrangements(editor)
  const panels = createPanelSettings(editor)
  // The module is kept beside its button, since it decides later whether the button shows.
  const settings = hostedEditorIds.map((id) => {
    const { title, module } = hostedEditors[id]
    const open = () => selection.select(`hosted:${id}`)
    return { module, button: createButton(title, 'secondary', open) }
  })
  const community = element(
    'div',
    { class: 'communitySettings' },
    element('h4', { text: 'Community' }),
    ...settings.map(({ button }) => button),
  )
  const root = createCard({ title: 'Scene settings' }, arrangements.root, look.root, panels.root, community)
  root.classList.add('scenePane')

  function update(): void {
    // Only a module that is switched off counts as off. One that the list doesn't have counts as
    // on.
    const isOn = (id: string) => switches.list.find((module) => module.id === id)?.enabled !== false
    for (const { module, button } of settings) show(button, isOn(module))
    show(
      community,
      settings.some(({ module }) => isOn(module)),
    )
    const shown = !isItem(selection.key) && !selectedEffect(editor) && !selectedPiece(editor)
    show(root, shown)
    // A hidden pane leaves its parts as they were. They catch up when the selection changes again,
    // as that runs `update` once more.
    if (!shown) return
    arrangements.update()
    look.update()
    panels.update()
  }

  selection.onChange(update)
  return { root, update }
}

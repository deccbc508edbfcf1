import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { createButton, createCard, element, setText, show } from '../../page-tools/window/index.ts'
import { hostedEditorIds, hostedEditorOf, hostedEditors } from '../hosted-editors.ts'
import type { EditorTools } from './editor-tools.ts'

/** Whether the key names a thing on the canvas, whose settings the item's panel shows. */
function isItem(key = ''): boolean {
  return ['widget:', 'asset:', 'layer:'].some((kind) => key.startsWith(kind))
}

/** Leads back from an item to its scene, however far its settings have been scrolled. */
export function createSelectionCrumb({ selection, widgets, editing }: EditorTools): StudioCard {
  const name = element('span')
  const back = createButton('Scene', 'quiet', () => selection.select(undefined), { id: 'backToScene' })
  const root = element('nav', { class: 'sceneCrumb', 'aria-label': 'Selected item', hidden: true }, back, ' › ', name)

  function update(): void {
    const { key } = selection
    const hosted = hostedEditorOf(key)
    const id = key?.slice(key.indexOf(':') + 1)
    const media = editing.assets.find((asset) => asset.id === id)
    const widget = widgets.find(id as Parameters<typeof widgets.find>[0])
    show(root, key !== undefined)
    setText(name, hosted ? hostedEditors[hosted].title : (media?.name ?? widget?.label ?? 'Selected item'))
  }

  selection.onChange(update)
  return { root, update }
}

/** What belongs to the scene as a whole. It stands where an item's settings are while none is selected. */
export function createScenePane({ selection, switches }: EditorTools): StudioCard {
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
  const root = createCard({ title: 'Scene settings' }, community)
  root.classList.add('scenePane')

  function update(): void {
    const isOn = (id: string) => switches.list.find((module) => module.id === id)?.enabled !== false
    for (const { module, button } of settings) show(button, isOn(module))
    show(
      community,
      settings.some(({ module }) => isOn(module)),
    )
    show(root, !isItem(selection.key))
  }

  selection.onChange(update)
  return { root, update }
}

import { createButton, createCard, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { designCollection } from '../../stream-design/design-collections.ts'
import { normalizeStreamDesign } from '../../stream-design/stream-design.ts'
import type { EditorTools } from './editor-tools.ts'
import type { LookPlace } from './look-place.ts'

/** The widgets that can wear another design than their project. */
const scopes = { 'widget:goal': 'goal', 'widget:charity': 'charity' } as const
const labels = { goal: 'Goal design', charity: 'Charity design' } as const

/** What the selected widget wears, where it can choose. */
export function createOwnDesignCard({ editing, selection }: EditorTools, looks: LookPlace): StudioCard {
  const scope = () => scopes[selection.key as keyof typeof scopes]
  const words = element('p', { class: 'help' })
  const open = createButton('Choose a design', 'secondary', () => looks.design.open(scope()))
  const root = createCard({ title: 'Design' }, words, open)

  function update(): void {
    const own = scope()
    show(root, own !== undefined)
    if (!own) return
    const design = normalizeStreamDesign(editing.layout[`${own}Design`])
    words.id = `${own}DesignSelection`
    const name = designCollection(design?.collection)?.name
    setText(words, name ? `${labels[own]}: ${name}` : 'Uses your project design.')
  }

  selection.onChange(update)
  return { root, update }
}

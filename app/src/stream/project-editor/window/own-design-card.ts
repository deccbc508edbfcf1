/*
 * Offers a choice of design for the selected widget, if it is one of the two in the scope table,
 * and hides itself otherwise. The choice itself happens in the design panel of the look place.
 */
import { createButton, createCard, element, setText, show } from '../../../base/page-tools/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { ownDesignWords } from '../../scene-library/library-designs.ts'
import type { EditorTools } from './editor-tools.ts'
import type { LookPlace } from './look-place.ts'

/** The widgets that can wear another design than their project. */
const scopes = { 'widget:goal': 'goal', 'widget:charity': 'charity' } as const

/** What the selected widget wears, where it can choose. */
export function createOwnDesignCard({ editing, selection }: EditorTools, looks: LookPlace): StudioCard {
  // Worked out anew on each call, so the button opens the scope of the widget selected at that
  // moment. Keys outside the table give undefined.
  const scope = () => scopes[selection.key as keyof typeof scopes]
  const words = element('p', { class: 'help' })
  const open = createButton('Choose a design', 'secondary', () => looks.design.open(scope()))
  const root = createCard({ title: 'Design' }, words, open)

  function update(): void {
    const own = scope()
    show(root, own !== undefined)
    if (!own) return
    words.id = `${own}DesignSelection`
    setText(words, ownDesignWords(editing.layout, own))
  }

  selection.onChange(update)
  return { root, update }
}

/*
 * Offers hiding, locking and removing for a selected theme piece, and hides itself while something
 * else or nothing is selected. `update` looks the piece up anew, after each change of the
 * selection and whenever the owner of the card calls it, then words the buttons to fit.
 */
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import { createButton, createCard, element, setFlag, setText, show } from '../../page-tools/window/index.ts'
import type { SceneListEntry } from '../scene-entries.ts'
import { pieceEntries, sceneEntryActions } from '../scene-of-project.ts'
import type { EditorTools } from './editor-tools.ts'
import { runSceneEntryAction } from './scene-deeds.ts'

/**
 * Searches the pieces of the open layout for the selected key; undefined when the selection isn't
 * a piece of it.
 */
export function selectedPiece({ editing, selection }: Pick<EditorTools, 'editing' | 'selection'>) {
  return pieceEntries(editing.layout).find(({ key }) => key === selection.key)
}

const ids = { hide: 'sceneKitHide', lock: 'sceneKitLock', remove: 'sceneKitRemove' } as const

/** What can be done with the theme piece that is selected. */
export function createPiecePanel(editor: EditorTools): StudioCard {
  const { editing, selection } = editor
  // The buttons are made once and read this when pressed, so they act on the piece found by the
  // last `update`.
  let piece: SceneListEntry | undefined
  const actions = (['hide', 'lock', 'remove'] as const).map((id) => {
    const run = () => piece && runSceneEntryAction(editor, piece, id)
    return { id, button: createButton('', 'secondary', run, { id: ids[id] }) }
  })
  const root = createCard(
    { title: 'Theme piece' },
    element('div', { class: 'actions' }, ...actions.map(({ button }) => button)),
  )
  root.classList.add('scenePane')
  const title = root.querySelector('h3')!

  function update(): void {
    piece = selectedPiece(editor)
    show(root, piece !== undefined)
    // A hidden card keeps its old texts; they are written again before it is next shown with a
    // piece.
    if (!piece) return
    setText(title, piece.label)
    const offered = sceneEntryActions(piece, editing.config.canvasFormat)
    for (const { id, button } of actions) {
      // Matched by id, so the buttons keep their places whatever order the actions are offered in.
      const action = offered.find((each) => each.id === id)
      setText(button, action?.label ?? '')
      setFlag(button, 'disabled', action?.disabled === true)
    }
  }

  selection.onChange(update)
  return { root, update }
}

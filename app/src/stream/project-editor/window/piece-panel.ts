/*
 * Shows the settings of the selected theme piece in tabs, with buttons to hide, lock or remove it.
 * The selection is looked up in two ways: as a scene entry, which gives the title and the actions,
 * and as a piece of the kit, which the tab's form works on. Text pieces and other pieces offer
 * different tabs, so update() also chooses which one to open. It runs on a change of selection and
 * is handed to the tabs as their callback.
 */
import {
  createButton,
  createCard,
  createTabs,
  element,
  setFlag,
  setText,
  show,
} from '../../../base/page-tools/window/index.ts'
import type { StudioCard } from '../../overlay-studio/window/index.ts'
import type { ProjectPreview } from '../../overlay-widgets/window/index.ts'
import { pieceEntries, sceneEntryActions } from '../scene-of-project.ts'
import type { EditorTools } from './editor-tools.ts'
import { selectedPiece } from './kit-deeds.ts'
import { createPieceDecorations } from './piece/piece-decorations.ts'
import type { PiecePart } from './piece/piece-form.ts'
import { createPieceLook } from './piece/piece-look.ts'
import { createPieceMoments } from './piece/piece-moments.ts'
import { createPiecePlacement } from './piece/piece-placement.ts'
import { createPieceWords } from './piece/piece-words.ts'
import { runSceneEntryAction } from './scene-deeds.ts'

const ids = { hide: 'sceneKitHide', lock: 'sceneKitLock', remove: 'sceneKitRemove' } as const
const tabNames = {
  placement: 'Place',
  look: 'Look',
  text: 'Text',
  decorate: 'Decorate',
  interactive: 'Interactive',
} as const
type PieceTab = keyof typeof tabNames
const textTabs: readonly PieceTab[] = ['placement', 'text', 'decorate', 'interactive']
const otherTabs: readonly PieceTab[] = ['placement', 'look', 'interactive']
/** Where the tab that was open has its like on a piece of the other sort. */
const likes: Partial<Record<PieceTab, PieceTab>> = { look: 'text', text: 'look', decorate: 'look' }

/** The settings of the theme piece that is selected. */
export function createPiecePanel(editor: EditorTools, preview: Pick<ProjectPreview, 'tell'>): StudioCard {
  const { editing, selection } = editor
  // Searched anew on each call, because the layout's entries can change between two updates.
  const entry = () => pieceEntries(editing.layout).find(({ key }) => key === selection.key)
  const actions = (['hide', 'lock', 'remove'] as const).map((id) => {
    const run = () => {
      // Looked up at the press, so the action runs on the entry as it is then, or not at all if it
      // is gone.
      const piece = entry()
      if (piece) runSceneEntryAction(editor, piece, id)
    }
    return { id, button: createButton('', 'secondary', run, { id: ids[id] }) }
  })
  const parts: Readonly<Record<PieceTab, PiecePart>> = {
    placement: createPiecePlacement(editor),
    look: createPieceLook(editor),
    text: createPieceWords(editor),
    decorate: createPieceDecorations(editor),
    interactive: createPieceMoments(editor, preview),
  }
  const tabs = createTabs(
    'Selected piece settings',
    'sceneKit',
    (Object.keys(tabNames) as PieceTab[]).map((id) => ({ id, label: tabNames[id], panel: parts[id].root })),
    update,
  )
  const locked = element('p', { class: 'help', role: 'status', text: 'Unlock this piece first.' })
  const root = createCard(
    { title: 'Theme piece' },
    element('div', { class: 'actions' }, ...actions.map(({ button }) => button)),
    locked,
    tabs.root,
    ...Object.values(parts).map((part) => part.root),
  )
  root.classList.add('scenePane', 'piecePanel')
  const title = root.querySelector('h3')!

  function update(): void {
    const selected = selectedPiece(editor)
    const piece = entry()
    show(root, piece !== undefined)
    // Both views of the piece are needed from here on: the entry for title and actions, the kit's
    // piece for lock, kind and form.
    if (!selected || !piece) return
    setText(title, piece.label)
    const offered = sceneEntryActions(piece, editing.config.canvasFormat)
    for (const { id, button } of actions) {
      // The words and the disabled state come from the entry's actions for the open format, so one
      // button can change its label with the piece's state.
      const action = offered.find((each) => each.id === id)
      setText(button, action?.label ?? '')
      setFlag(button, 'disabled', action?.disabled === true)
    }
    show(locked, selected.piece.locked === true)
    const shown = selected.piece.kind === 'text' ? textTabs : otherTabs
    // The tab that was open is read before the offer changes, so that the choice below can start
    // from it.
    const tab = tabs.chosen ?? 'placement'
    tabs.offer(shown)
    // If “look” was open and a text piece is selected, “look” isn't offered, so its like, “text”,
    // opens. From “decorate” to a piece that isn't text, “look” opens. “placement” and
    // “interactive” are in both lists and stay open.
    const open = shown.includes(tab) ? tab : (likes[tab] ?? 'placement')
    tabs.choose(open)
    // Only the open tab's form is refreshed. The others wait until they are opened, which is why
    // the tabs are given update().
    parts[open].update(selected)
  }

  selection.onChange(update)
  return { root, update }
}

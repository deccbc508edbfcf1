/*
 * Carries out what the scene list asks for: a menu action on one entry, or a new order for a run
 * of entries. Theme pieces are changed through `changeKit`, as edits of their kit, while a new
 * lock or order of other entries is written into the config with `editing.changeAll`. Both paths
 * hand over the words that go with the change. A new order also answers with a sentence, which the
 * caller has to show.
 */
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { formatNames } from '../../overlay-widgets/browser-source.ts'
import { type SceneKitPiece, withPiece, withPieceOrder, withPieceShown } from '../../scenes/scene-kit.ts'
import { idOf, type SelectionKey } from '../canvas-item.ts'
import { canvasItems, withCanvasFields } from '../canvas-items.ts'
import type { SceneListEntry, SceneRun } from '../scene-entries.ts'
import type { SceneEntryAction } from '../scene-of-project.ts'
import { removeItem } from './add-item.ts'
import type { EditorTools } from './editor-tools.ts'
import { changeKit } from './kit-deeds.ts'

type Tools = Pick<EditorTools, 'editing' | 'selection'>

function changePiece(
  tools: Tools,
  { key, label, notShown = false, locked = false }: SceneListEntry,
  action: 'hide' | 'lock',
): void {
  const { canvasFormat } = tools.editing.config
  const word = formatNames[canvasFormat]
  // Takes the old flag out first, so that an unlocked piece has no `locked` field at all instead
  // of a false one.
  const lock = ({ locked: _, ...piece }: SceneKitPiece): SceneKitPiece => (locked ? piece : { ...piece, locked: true })
  // `notShown` is the state before the change. Handed on as the new shown value it turns the state
  // round: true for a hidden piece, which is then shown.
  const edits = {
    hide: [
      (piece: SceneKitPiece) => withPieceShown(piece, canvasFormat, notShown),
      notShown ? `Shown in ${word} · saving…` : `Hidden in ${word}. Show it again from this panel or the scene list.`,
    ],
    lock: [lock, `${label} ${locked ? 'unlocked' : 'locked'} · saving…`],
  } as const
  const [edit, words] = edits[action]
  changeKit(tools, (kit) => withPiece(kit, idOf(key), edit), words)
}

/** Does what an entry's menu offers. What is selected stays selected. */
export function runSceneEntryAction(tools: Tools, entry: SceneListEntry, action: SceneEntryAction['id']): void {
  const { key, kind, label, locked = false } = entry
  // An entry that isn't a piece gets its lock turned round by any action but `remove`.
  if (action === 'remove') removeItem(tools, key)
  else if (kind === 'piece') changePiece(tools, entry, action)
  else {
    const words = `${label} ${locked ? 'unlocked' : 'locked'} · saving…`
    tools.editing.changeAll((config) => withCanvasFields(config, key, { locked: !locked }), words)
  }
}

/** From the front: the first of these gets the highest place. */
function withMediaOrder(config: OverlayStudioConfig, keys: readonly SelectionKey[]): Partial<OverlayStudioConfig> {
  let changed = config
  for (const [index, key] of keys.entries()) {
    // Three keys get 3, 2 and 1. No place is higher than 100.
    const zIndex = Math.min(100, keys.length - index)
    // Each step builds on the result of the one before, or the places given earlier would be lost.
    changed = { ...changed, ...withCanvasFields(changed, key, { zIndex }) }
  }
  return { assets: changed.assets, scenes: changed.scenes }
}

/** Gives one run a new order, its front first. Answers what to tell the creator. */
export function reorderSceneRun(
  tools: Tools,
  entries: readonly SceneListEntry[],
  { run, keys, moved }: { run: SceneRun; keys: readonly SelectionKey[]; moved: SelectionKey },
): string {
  const labelOf = (key: SelectionKey | undefined) => entries.find((entry) => entry.key === key)?.label
  const label = labelOf(moved) ?? 'Item'
  const words = `${label} moved · saving…`
  if (run === 'pieces') {
    // The list has its front first and the kit gets its back first: a, b, c goes on as c, b, a.
    const ids = keys.toReversed().map(idOf)
    changeKit(tools, (kit) => withPieceOrder(kit, ids), words)
  } else {
    // One locked item stops the whole run, also when another was moved, because a new order writes
    // a place to each key.
    const locked = canvasItems(tools.editing.config, []).find(({ key, box }) => box.locked && keys.includes(key))
    if (locked) return `Unlock ${locked.name || 'the item'} first to change the order.`
    tools.editing.changeAll((config) => withMediaOrder(config, keys), words)
  }
  // With a, b, c and b moved, `place` is 1 and c is named as behind it. With c moved nothing
  // follows, so b is named instead.
  const place = keys.indexOf(moved)
  const behind = labelOf(keys[place + 1])
  const before = labelOf(keys[place - 1])
  if (behind) return `${label} is now in front of ${behind}. Undo puts it back.`
  return before ? `${label} is now behind ${before}. Undo puts it back.` : `${label} moved.`
}

/*
 * Makes the buttons that align the selected canvas item and those that change its layer. Each
 * click looks the item up again by the selected key and does nothing when it is missing or locked.
 * alignTo writes a new centre; pass weighs the item against the media it overlaps and writes new
 * zIndex values. Nothing here calls update(), so the owner has to do it after a change, or the
 * buttons keep the state of an earlier item.
 */
import { createButton, createStatusLine, element, setFlag, show } from '../../../base/page-tools/window/index.ts'
import { type Alignment, alignments, overlayAlignedCenter } from '../../overlay-projects/overlay-alignment.ts'
import { type CanvasItem, idOf } from '../canvas-item.ts'
import { withCanvasFields } from '../canvas-items.ts'
import { passed } from '../layer-order.ts'
import { edgesOf } from '../smart-guides.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'

const names: Readonly<Record<Alignment, string>> = {
  left: 'Left',
  center: 'Center',
  right: 'Right',
  top: 'Top',
  middle: 'Middle',
  bottom: 'Bottom',
}

/** Aligns the selected item with the canvas, and brings a picture in front of its neighbour or behind it. */
export function createArrangeButtons(
  { editing, selection }: EditorTools,
  view: CanvasView,
): { align: HTMLElement; layers: HTMLElement; update(): void } {
  const status = createStatusLine('overlayLayerStatus')
  const align = alignments.map((alignment) =>
    createButton(names[alignment], 'secondary', () => alignTo(alignment), { 'data-overlay-align': alignment }),
  )
  const order = [
    createButton('Bring forward', 'secondary', () => pass(true), { id: 'overlayBringForward' }),
    createButton('Send backward', 'secondary', () => pass(false), { id: 'overlaySendBackward' }),
  ]
  const layers = element('div', { class: 'itemPart' }, element('div', { class: 'actions' }, ...order), status.root)

  function alignTo(alignment: Alignment): void {
    const item = view.find(selection.key)
    if (!item || item.box.locked) return
    // The height comes from the view, since a box whose height follows from its content has none
    // of its own.
    const centre = overlayAlignedCenter(alignment, item.box.widthPercent, view.height(item))
    editing.changeAll((config) => withCanvasFields(config, item.key, centre))
  }

  const edges = (item: CanvasItem) =>
    edgesOf({ x: item.box.xPercent, y: item.box.yPercent }, item.box.widthPercent, view.height(item))

  // Boxes overlap only when they do so on both axes. The comparisons are strict, so a box that
  // ends at 40 and one that begins at 40 merely touch and don't count.
  function overlap(one: CanvasItem, other: CanvasItem): boolean {
    const [a, b] = [edges(one), edges(other)]
    return a.x[0] < b.x[2] && a.x[2] > b.x[0] && a.y[0] < b.y[2] && a.y[2] > b.y[0]
  }

  function pass(forward: boolean): void {
    const item = view.find(selection.key)
    if (!item || item.box.locked) return
    const others = view.items().filter((other) => other !== item && other.kind === 'asset' && overlap(item, other))
    // The lookup has to find an asset. That holds because the others are filtered by kind and
    // update() shows these buttons for assets only.
    const layerOf = ({ key, name }: CanvasItem) => {
      const { zIndex } = editing.assets.find(({ id }) => id === idOf(key))!
      return { id: key, name, zIndex }
    }
    const result = passed(layerOf(item), others.map(layerOf), forward)
    if (!result) {
      status.say(`${item.name} is already ${forward ? 'in front of' : 'behind'} the media it overlaps.`)
      return
    }
    editing.changeAll((config) => {
      // Each step builds on the config that the step before it left. Starting from the first
      // config each time would lose the zIndex values already set. All of them go into one
      // changeAll.
      let changed = config
      for (const [id, zIndex] of result.order)
        changed = { ...changed, ...withCanvasFields(changed, id as CanvasItem['key'], { zIndex }) }
      return changed
    })
    status.say(`${item.name} moved ${forward ? 'in front of' : 'behind'} ${result.neighbour.name}.`)
  }

  // The words are about the item that was moved, so they go when another one is selected.
  selection.onChange(() => status.say(''))
  return {
    align: element('div', { class: 'alignButtons', role: 'group', 'aria-label': 'Align with the canvas' }, ...align),
    layers,
    update() {
      const item = view.find(selection.key)
      // With nothing selected the buttons are disabled as well.
      for (const button of [...align, ...order]) setFlag(button, 'disabled', !item || item.box.locked)
      show(layers, item?.kind === 'asset')
    },
  }
}

/*
 * Moves and resizes boxes on the canvas with the pointer. A press selects what it hits and keeps a
 * gesture with the box as it was drawn; each move only notes the latest point and asks for one
 * frame, in which apply() works out the new box and writes it to the config. Letting go carries
 * out a frame that is still waiting, then end() clears everything. Escape ends the gesture and
 * undoes it. The owner has to call follow() after changes, so that a gesture doesn't go on with an
 * outdated box.
 */
import { element, show } from '../../../base/page-tools/window/index.ts'
import { designRoom } from '../../overlay-projects/present-widgets.ts'
import { type CanvasBox, movedTo, type Point, resized } from '../canvas-box.ts'
import type { CanvasItem } from '../canvas-item.ts'
import { withCanvasFields } from '../canvas-items.ts'
import { type Edges, edgesOf, type Guided, guided } from '../smart-guides.ts'
import type { CanvasView } from './canvas-view.ts'
import type { EditorTools } from './editor-tools.ts'
import type { SelectionKey } from './selection.ts'

/** In pixels on screen: how far a hand trembles, and how close a box is brought in line. */
const TREMBLE = 3
const REACH = 6

/**
 * At most one exists at a time. item keeps the box of the start, while to, free and box change as
 * the pointer moves.
 */
interface Gesture {
  item: CanvasItem
  resizes: boolean
  pointer: number
  from: Point
  to: Point
  /** Without lines to stand on. */
  free: boolean
  others: readonly Edges[]
  /** What the box became, once it has moved. */
  box?: CanvasBox
}

export interface CanvasGesture {
  /** Lets go when something else has changed the box meanwhile, such as an undo. */
  follow(): void
}

/**
 * The only fields that a gesture writes, and the ones that follow() compares.
 */
const fields = ['xPercent', 'yPercent', 'widthPercent', 'heightPercent'] as const

/** Lets the pointer move boxes, and change their size at the handle. */
export function createCanvasGesture({ editing, selection }: EditorTools, view: CanvasView): CanvasGesture {
  const { root } = view
  const lines = {
    x: element('div', { class: 'smartGuide upright', hidden: true }),
    y: element('div', { class: 'smartGuide', hidden: true }),
  }
  root.append(lines.x, lines.y)
  let gesture: Gesture | undefined
  // The number of the waiting frame, or 0 for none; the browser never gives out 0.
  let frame = 0

  function drawLines({ x, y }: Partial<Point>): void {
    show(lines.x, x !== undefined)
    show(lines.y, y !== undefined)
    if (x !== undefined) lines.x.style.left = `${x}%`
    if (y !== undefined) lines.y.style.top = `${y}%`
  }

  // Can be called at any time, as it does nothing without a gesture.
  function end(): void {
    if (!gesture) return
    cancelAnimationFrame(frame)
    if (root.hasPointerCapture(gesture.pointer)) root.releasePointerCapture(gesture.pointer)
    gesture = undefined
    frame = 0
    delete root.dataset.gesture
    drawLines({})
  }

  function inLine({ item, others, free }: Gesture, centre: Point, { width, height }: DOMRect): Guided {
    if (free) return { centre, lines: {} }
    const size = { x: item.box.widthPercent, y: view.height(item) }
    // Turns pixels into percent, so the pull feels the same at every canvas size: 6 pixels are
    // 0.75 percent of a canvas 800 wide.
    const reach = { x: (100 * REACH) / width, y: (100 * REACH) / height }
    // Only widgets keep room for what the design draws around them. Other items may stand edge to
    // edge.
    return guided(centre, size, others, reach, item.kind === 'widget' ? designRoom(editing.layout) : undefined)
  }

  function apply(): void {
    frame = 0
    if (!gesture) return
    const { item, from, to, resizes } = gesture
    const canvas = root.getBoundingClientRect()
    // Measured from the first point and added to the first box, so the steps of a long drag can't
    // pile up errors. On a canvas 800 pixels wide, 40 pixels to the right are 5 percent.
    const travel = { x: (100 * (to.x - from.x)) / canvas.width, y: (100 * (to.y - from.y)) / canvas.height }
    const { xPercent, yPercent } = item.box
    const rules = view.rules(item)
    const line = inLine(gesture, { x: xPercent + travel.x, y: yPercent + travel.y }, canvas)
    const next = resizes
      ? resized(item.box, travel, rules, editing.config.canvasFormat)
      : movedTo(item.box, line.centre, rules)
    if (!resizes) drawLines(line.lines)
    // Takes over just the fields that the result has. One that is there but undefined is passed on
    // too.
    const changed = Object.fromEntries(
      fields.filter((name) => name in next).map((name) => [name, next[name as 'xPercent']]),
    )
    gesture.box = { ...item.box, ...changed }
    // The list of others is made once for each gesture, so the same array marks all its changes as
    // one. Escape counts on that, since it undoes a single time.
    editing.changeAll((config) => withCanvasFields(config, item.key, changed), undefined, gesture.others)
  }

  root.addEventListener('pointerdown', (event) => {
    if (event.button !== 0 || gesture || !(event.target instanceof HTMLElement)) return
    const { target, clientX: x, clientY: y, pointerId: pointer, ctrlKey: free } = event
    const resizes = target.closest('.overlayCanvasResize') !== null
    // The handle stands for the box that is selected already. A press on empty canvas finds no key
    // and clears the selection.
    const key = resizes ? selection.key : target.closest<HTMLElement>('[data-key]')?.dataset.key
    selection.select(key as SelectionKey | undefined)
    const found = view.find(selection.key)
    if (!found || found.box.locked) return
    // From where the hand took hold of it.
    const item = { ...found, box: view.drawn(found) }
    // Measured once, as the other boxes are taken to stand still during the gesture. The box
    // itself is left out, or it would snap to its own place, and so are passive ones.
    const others = view
      .items()
      .filter((other) => other !== found && !root.querySelector(`[data-key="${CSS.escape(other.key)}"].passive`))
      .map((other) => {
        const { xPercent: left, yPercent: top, widthPercent } = view.drawn(other)
        return edgesOf({ x: left, y: top }, widthPercent, view.height(other))
      })
    gesture = { item, resizes, pointer, from: { x, y }, to: { x, y }, free, others }
    root.setPointerCapture(pointer)
  })
  // The focus stays on what is being resized.
  root.addEventListener('mousedown', (event) => {
    if (event.target instanceof HTMLElement && event.target.closest('.overlayCanvasResize')) event.preventDefault()
  })
  root.addEventListener('pointermove', ({ pointerId, clientX: x, clientY: y, ctrlKey }) => {
    if (!gesture || pointerId !== gesture.pointer) return
    const { from, box } = gesture
    // Holds only until the box has first moved; after that even a return to the start is followed.
    // Going 2 pixels right and 2 down is about 2.8, which is still a tremble.
    if (!box && Math.hypot(x - from.x, y - from.y) < TREMBLE) return
    root.dataset.gesture = gesture.resizes ? 'resize' : 'move'
    Object.assign(gesture, { to: { x, y }, free: ctrlKey })
    // Several moves before the next frame share one request, and apply() uses the last point.
    frame ||= requestAnimationFrame(apply)
  })
  root.addEventListener('pointerup', () => {
    // Without this the box would stop short of where the pointer was let go.
    if (frame) {
      cancelAnimationFrame(frame)
      apply()
    }
    end()
  })
  root.addEventListener('pointercancel', end)
  // Wherever the focus is: the hand is on the canvas.
  addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || !gesture) return
      event.preventDefault()
      event.stopPropagation()
      // Has to be read before end(), which drops the gesture. A press that never moved the box has
      // changed nothing, and an undo would take back something older.
      const moved = gesture.box !== undefined
      end()
      if (moved) editing.undo()
    },
    { capture: true },
  )

  return {
    follow() {
      if (!gesture?.box) return
      const now = view.find(gesture.item.key)?.box
      const { box } = gesture
      // A box that is gone ends the gesture too. A missing height counts as 0, and 0.01 percent
      // leaves room for rounding.
      if (!now || fields.some((name) => Math.abs((now[name] ?? 0) - (box[name] ?? 0)) > 0.01)) end()
    },
  }
}

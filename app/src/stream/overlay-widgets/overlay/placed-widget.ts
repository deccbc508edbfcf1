import './placed-widget.css'
import { element } from '@qiv/events/element'
import type { UnknownRecord } from '../../../base/core/normalize.ts'
import type { ModuleId, WidgetModulePreference } from '../../../base/core/service-contract.ts'
import type { Feed } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { widgetSwitch } from '../../overlay-projects/layout-record.ts'
import type { OverlayBorder, OverlayTypography } from '../../overlay-projects/overlay-item-style.ts'
import { takenAround } from '../../overlay-projects/present-widgets.ts'
import type {
  OverlayStudioCanvasFormat,
  OverlayStudioWidgetId,
  OverlayStudioWidgetPlacement,
} from '../../overlay-projects/widget-placement.ts'
import { areaOf } from '../../widget-places/boxes.ts'
import type { KeptEdge } from '../kept-inside.ts'
import { LIVE_MODULES, type StudioState } from '../studio-state.ts'
import { projectWidgetShown } from '../widget-visibility.ts'
import { fitLetters } from './fit-letters.ts'
import { drawBorder, wearOwnStyle } from './project-look.ts'
import { areaIn, type SharedRoom } from './shared-room.ts'
import { placeBox, type Stage, shiftInside } from './stage.ts'
import type { WidgetEntry } from './widget.ts'

/** As `placed-widget.css` has it. */
const LEAVING = 220
/** In pixels of the canvas; a tall stream is watched on a telephone. */
export const SMALLEST_LETTERS: Readonly<Record<OverlayStudioCanvasFormat, number>> = { landscape: 28, portrait: 34 }

/** A narrow box has smaller letters, before its words stick out of the panel. */
const FEWEST_ACROSS = 11

/** In pixels of the canvas: what a panel that grows beyond its box leaves free at the picture's edge. */
export const EDGE = 24

/** Between a panel that grows and its neighbours, in pixels of the canvas. */
const AIR = 10

/** What the lasting widgets above and below one take of the picture, in pixels, for `keepFree`. */
export function neighboursOf(
  id: OverlayStudioWidgetId,
  layout: Parameters<typeof takenAround>[0],
  { height }: Pick<Stage, 'height'>,
): [above: number, below: number] {
  const [above, below] = takenAround(layout, id).map((taken) => taken && (taken * height) / 100 + AIR)
  return [above!, below!]
}

/**
 * What keeps a panel as low as its place: first it leaves out what it can spare there, then its letters shrink as long as a
 * telephone can show them. After that, it leaves out most of what can be missed or come later. Between neighbours, its
 * letters may become smaller still.
 */
const SHARES = [1, 0.9, 0.82, 0.74, 0.65, 0.55, 0.45]
const READABLE: Readonly<Record<OverlayStudioCanvasFormat, number>> = { landscape: 23, portrait: 27 }
const LEAST_BESIDE = 0.8

type Form = readonly [scarce: '' | 'some' | 'most', share: number]

function formsOf(letters: number, least: number): readonly Form[] {
  const readable = SHARES.filter((share) => letters * share >= least)
  const small = SHARES.filter((share) => letters * share < least && letters * share >= LEAST_BESIDE * least)
  const leavingOut = (['some', 'most'] as const).flatMap((scarce) => readable.map((share): Form => [scarce, share]))
  return [['', 1], ...leavingOut, ...small.map((share): Form => ['most', share])]
}

/** In pixels of the canvas: the usual size of a widget's letters in a box. */
export function lettersIn(
  { width, format }: Pick<Stage, 'width' | 'format'>,
  { widthPercent }: Pick<OverlayStudioWidgetPlacement, 'widthPercent'>,
  lettersAcross: number,
): number {
  const wide = (width * widthPercent) / 100
  return Math.max(wide / lettersAcross, Math.min(SMALLEST_LETTERS[format], wide / FEWEST_ACROSS))
}

type ShownStyle = OverlayTypography & Partial<OverlayBorder>

/** What a widget says of itself at one moment. */
export interface WidgetNews {
  state: StudioState
  /** The parts that the widget asked for under `live`. A preview has few of them. */
  live: UnknownRecord
  module: WidgetModulePreference | undefined
}

export interface WidgetDrawing {
  readonly stage: Stage
  /** The widget's panel, already placed and dressed in the project's look. */
  readonly panel: HTMLElement
  /** Draws again because time has passed. */
  redraw(): void
  /** Reads something by itself, which no preview does. */
  follow(feed: Feed): void
  /**
   * Keeps so many pixels free between the panel and the top and bottom of the picture. `neighbours`: how many others take
   * there. It stays clear of them as long as its letters can be read, and then of those above.
   */
  keepFree(pixels: number, neighbours?: readonly [above: number, below: number]): void
  /** What is shown now has a style of its own, which goes before that of its place. */
  wear(style: ShownStyle): void
}

export interface PlacedWidgetOptions {
  id: OverlayStudioWidgetId
  /** The feature that a creator must have switched on for the stream to see the widget. */
  module: ModuleId
  live?: readonly string[]
  /** How wide the box is in `em`, so that everything grows with it. */
  lettersAcross: number
  /** A preview shows it also while its feature is off. */
  sampled?: true
  /** What it shows only holds while the app answers. */
  needsApp?: true
  /** Lets others give way on stream while it is shown. */
  room?: SharedRoom
  /** Answers how to draw; drawing says whether there is anything to show. */
  create(drawing: WidgetDrawing): (news: WidgetNews) => boolean
}

/** A widget that is one panel, on stream while its project shows it and its feature is on. */
export function placedWidget({
  id,
  module: moduleId,
  live = [],
  lettersAcross,
  sampled,
  needsApp,
  room,
  create,
}: PlacedWidgetOptions): WidgetEntry {
  return {
    live: [LIVE_MODULES, ...live],
    create(stage) {
      const panel = element('section', { class: `panel ${id}` })
      const place = element('div', { class: 'widgetPlace', hidden: true }, panel)
      stage.canvas.append(place)
      let free = 0
      let taken: readonly [above: number, below: number] = [0, 0]
      const keepFree: WidgetDrawing['keepFree'] = (pixels, [above, below] = [0, 0]) => {
        free = pixels
        taken = [Math.max(pixels, above), Math.max(pixels, below)]
      }
      const feeds: Feed[] = []
      const follow = (feed: Feed) => void feeds.push(feed)
      let shownStyle: ShownStyle = {}
      const draw = create({ stage, panel, redraw, follow, keepFree, wear })
      let state: StudioState | undefined
      let placement: OverlayStudioWidgetPlacement | undefined
      let parts: UnknownRecord = {}
      let leaving: ReturnType<typeof setTimeout> | undefined
      /** Since the app doesn't answer any more. */
      let outdated = false

      let fitted = ''
      /** As low as its place, and as what neighbours leave. Each try lays out the page anew, so nothing is tried twice. */
      function shrink(letters: number, highest: number, room: number, isBeside: boolean): void {
        const known = () => [letters, highest, room, place.offsetHeight, panel.offsetHeight, panel.textContent].join()
        if (known() === fitted) return
        const least = READABLE[stage.format] - 0.5
        const forms = formsOf(letters, least)
        for (const [scarce, share] of place.classList.contains('customArea') ? forms.slice(0, 1) : forms) {
          const isEnough = !isBeside || panel.offsetHeight <= room
          if (scarce && letters * share < least && isEnough) break
          if (scarce) place.dataset.scarce = scarce
          else delete place.dataset.scarce
          // What keeps its proportions shrinks as a whole: smaller letters alone would win nothing.
          place.style.setProperty('--share', String(share))
          fitLetters(place, panel, letters * share, stage.height - 2 * free)
          if (panel.offsetHeight <= Math.min(room, highest) + 1) break
        }
        fitted = known()
      }

      function fit(): void {
        if (!placement || place.hidden) return
        const [above, below] = taken
        const room = stage.height - above - below
        const isBeside = above + below > 2 * free && !place.classList.contains('customArea')
        const { top, bottom } = areaOf(placement, stage.format)
        const own = ((bottom - top) * stage.height) / 100
        shrink(lettersIn(stage, placement, lettersAcross), own, room, isBeside)
        const isClear = panel.offsetHeight <= room
        const highest = Math.max(free, Math.min(above, stage.height - free - panel.offsetHeight))
        let edge: KeptEdge = free
        // Beside an edge, what it says is higher than its box was meant to be.
        if (isBeside) edge = [highest, isClear ? below : free]
        // On the line that several share, it stands out above their box.
        const out = panel.offsetHeight - place.offsetHeight
        if (out > 0 && place.hasAttribute('data-shares-panel')) edge = [EDGE + out, 0]
        panel.style.top = `${shiftInside(stage, place, edge)}px`
      }
      const takeRoom = stage.preview ? undefined : room?.create(stage)
      let hasRoom = false
      function makeRoom(): void {
        const shown = !place.hidden && leaving === undefined
        if (shown === hasRoom) return
        hasRoom = shown
        takeRoom?.(shown ? () => areaIn(stage.canvas, panel) : undefined)
      }
      let waits = false
      /** Once all widgets have drawn: each that is measured in between would lay out the whole page anew. */
      function fitSoon(): void {
        if (waits) return
        waits = true
        queueMicrotask(() => {
          waits = false
          fit()
          makeRoom()
        })
      }
      // Letters that load late need other room.
      const observer = new ResizeObserver(fit)
      observer.observe(panel)

      function show(shown: boolean): void {
        if (shown) {
          clearTimeout(leaving)
          leaving = undefined
          place.hidden = false
          delete place.dataset.phase
        } else if (!place.hidden && leaving === undefined) {
          place.dataset.phase = 'out'
          leaving = setTimeout(() => {
            place.hidden = true
          }, LEAVING)
        }
      }

      function dress(): void {
        if (!state || !placement) return
        const style = { ...placement, ...shownStyle }
        wearOwnStyle(place, style, state)
        drawBorder(panel, style, state.accentColor)
      }
      function wear(next: ShownStyle): void {
        if (JSON.stringify(next) === JSON.stringify(shownStyle)) return
        shownStyle = next
        dress()
      }

      function redraw(): void {
        if (!state) return
        const modules = (parts[LIVE_MODULES] ?? []) as WidgetModulePreference[]
        const module = modules.find((known) => known.id === moduleId)
        const switchField = widgetSwitch(id)
        const wanted = projectWidgetShown(state, id) && (!switchField || state[switchField])
        // Before a creator is connected, nothing is on; trying things out is possible all the same.
        const tried = stage.preview && (sampled === true || !module)
        const allowed = tried || module?.enabled === true
        show(!outdated && wanted && allowed && draw({ state, live: parts, module }))
        fitSoon()
      }

      return {
        feeds,
        update(next) {
          state = next
          placement = next.widgets.find((widget) => widget.id === id)
          if (placement) {
            const { aspectRatioLocked, heightPercent } = placement
            placeBox(place, placement)
            place.classList.toggle('customArea', aspectRatioLocked === false)
            place.style.height = heightPercent === undefined ? '' : `${heightPercent}%`
            dress()
          }
          redraw()
        },
        show(next) {
          parts = next
          outdated = false
          redraw()
        },
        lost() {
          outdated = needsApp === true
          redraw()
        },
        dispose() {
          clearTimeout(leaving)
          takeRoom?.()
          observer.disconnect()
          place.remove()
        },
      }
    },
  }
}

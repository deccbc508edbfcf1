/*
 * Shows one widget, picked by the address, enlarged to fill the window, with samples that arrive
 * by message. The page builds a preview stage in the full size of the asked format and creates the
 * widget once. Each message then dresses the canvas, updates the widget and hands it its live
 * parts, after which `closeUp` scales the canvas as a whole. A change in the size of the window or
 * of the widget's element scales it again.
 */
import './widget-sample-page.css'
import { listed, record } from '../../../base/core/normalize.ts'
import { chatWidget } from '../../../chat/chat-feed/overlay/chat-widget.ts'
import { charityWidget } from '../../../support/charity/overlay/charity-widget.ts'
import { sponsorWidget } from '../../../support/sponsors/overlay/sponsor-widget.ts'
import { canvasFormats, canvasSizes } from '../../overlay-projects/widget-placement.ts'
import { hearPreview } from '../../overlay-widgets/overlay/hear-preview.ts'
import { wearLook } from '../../overlay-widgets/overlay/project-look.ts'
import type { Stage } from '../../overlay-widgets/overlay/stage.ts'
import type { WidgetEntry } from '../../overlay-widgets/overlay/widget.ts'
import { normalizeStudioState } from '../../overlay-widgets/studio-state.ts'
import { type SampledWidget, WIDGET_SAMPLE_MESSAGE } from '../../overlay-widgets/widget-sample.ts'

/** Each with the element that is as large as what it shows. */
const widgets: Readonly<Record<SampledWidget, readonly [widget: WidgetEntry, shown: string]>> = {
  charity: [charityWidget, '.panel.charity'],
  chat: [chatWidget, '.chatBox'],
  sponsor: [sponsorWidget, '.panel.sponsor'],
}

/** Around the widget, as a share of the window. */
const AIR = 0.08

const asked = new URLSearchParams(location.search)
const id = listed(asked.get('widget'), Object.keys(widgets) as SampledWidget[], 'sponsor')
const format = listed(asked.get('format'), canvasFormats, 'landscape')
const canvas = document.createElement('main')
canvas.dataset.format = format
const stage: Stage = { format, ...canvasSizes[format], canvas, preview: true }
Object.assign(canvas.style, { width: `${stage.width}px`, height: `${stage.height}px` })
document.body.append(canvas)
const [entry, shown] = widgets[id]
const widget = entry.create(stage)
/**
 * Looked up once, so `create` has to have added the element by now, and the widget has to go on
 * using the same one.
 */
const panel = canvas.querySelector<HTMLElement>(shown)!

/** Shows it as large as the window allows, wherever it stands on the canvas: this is about its look. */
function closeUp(): void {
  // Measured without the last transform, or the earlier scale would count into the next one.
  canvas.style.transform = ''
  const { left, top, width, height } = panel.getBoundingClientRect()
  // A hidden or empty element has no size, and dividing by it would give no usable scale.
  if (!width || !height) return
  // The tighter direction decides, and 84% of it is used: a 400 × 100 panel in a 1000 × 500 window
  // gets 0.84 × min(2.5, 5) = 2.1.
  const scale = (1 - 2 * AIR) * Math.min(innerWidth / width, innerHeight / height)
  const x = innerWidth / 2 - (left + width / 2) * scale
  const y = innerHeight / 2 - (top + height / 2) * scale
  canvas.style.transform = `translate(${x}px, ${y}px) scale(${scale})`
}
addEventListener('resize', closeUp)
new ResizeObserver(closeUp).observe(panel)

hearPreview(WIDGET_SAMPLE_MESSAGE, ({ config, live }) => {
  const state = normalizeStudioState({ config })
  wearLook(canvas, state)
  const placed = state.widgets.filter((placement) => placement.id === id)
  widget.update({ ...state, widgets: placed.map((placement) => ({ ...placement, xPercent: 50, yPercent: 50 })) })
  widget.show(record(live))
  // It has only found its place once this is over.
  queueMicrotask(closeUp)
})

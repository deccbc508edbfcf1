/*
 * Draws one chat widget with sample lines on its own canvas and enlarges it to the window's width.
 * The address gives the format once, at the start. Each preview message then brings settings and a
 * platform: the settings set the box width and update the widget, the platform picks the samples,
 * and the canvas is scaled last.
 */
import './chat-sample.css'
import { listed } from '../../../base/core/normalize.ts'
import { supportedSourcePlatforms } from '../../../base/core/platforms.ts'
import { canvasFormats, canvasSizes } from '../../../stream/overlay-projects/widget-placement.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import type { Stage } from '../../../stream/overlay-widgets/overlay/stage.ts'
import { normalizeStudioState } from '../../../stream/overlay-widgets/studio-state.ts'
import { CHAT_SAMPLE_MESSAGE, chatSamples } from '../chat-samples.ts'
import { CHAT_WIDGET_LINES } from '../chat-widget-line.ts'
import { chatWidgetSettings } from '../chat-widget-settings.ts'
import { createChatWidget } from './chat-widget.ts'

/** Around the box, in pixels of the canvas. */
const MARGIN = 40

const format = listed(new URLSearchParams(location.search).get('format'), canvasFormats, 'landscape')
const canvas = document.createElement('main')
canvas.dataset.format = format
const stage: Stage = { format, ...canvasSizes[format], canvas, preview: true }
Object.assign(canvas.style, { width: `${stage.width}px`, height: `${stage.height}px` })
document.body.append(canvas)
const chat = createChatWidget(stage)
let boxWidth = stage.width

/** Shows the box as large as the window allows, wherever it stands on the canvas: this is about its look. */
function closeUp(): void {
  // A box of 400 pixels in a window of 960 gives 960 / (400 + 80) = 2.
  const scale = innerWidth / (boxWidth + 2 * MARGIN)
  // Half the canvas plus half the box is the box's lower edge, which holds because it is placed at
  // 50 percent.
  const bottom = (stage.height + canvas.querySelector<HTMLElement>('.chat')!.offsetHeight) / 2 + MARGIN
  const left = innerWidth / 2 - (stage.width / 2) * scale
  canvas.style.transform = `translate(${left}px, ${innerHeight - bottom * scale}px) scale(${scale})`
}
addEventListener('resize', closeUp)

hearPreview(CHAT_SAMPLE_MESSAGE, (message) => {
  const state = normalizeStudioState({ config: message })
  const { placement } = chatWidgetSettings(state, format)
  boxWidth = (stage.width * placement.widthPercent) / 100
  chat.update({ ...state, widgets: [{ ...placement, xPercent: 50, yPercent: 50 }] })
  const samples = chatSamples(listed(message.platform, supportedSourcePlatforms, 'twitch'))
  chat.show({ [CHAT_WIDGET_LINES]: samples })
  // Comes last, because it measures the box's height, which depends on the lines just shown.
  closeUp()
})

/*
 * Builds the chat box on a stage and keeps its look, its lines and its height in step. Settings
 * come in through update, lines through show, drop and lost; both end in draw, which hides an
 * empty or disabled box and otherwise lets fit size the plate to the rows. The widget entry adds
 * sample lines for a preview and changes them when another platform is chosen there.
 */
import './chat-themes.css'
import { element } from '@qiv/events/element'
import { isPlatform, type PlatformId } from '../../../base/core/platforms.ts'
import { hearPreview } from '../../../stream/overlay-widgets/overlay/hear-preview.ts'
import { drawBorder, wearOwnStyle } from '../../../stream/overlay-widgets/overlay/project-look.ts'
import { placeBox, type Stage, tellKeptEdges } from '../../../stream/overlay-widgets/overlay/stage.ts'
import type { Widget, WidgetEntry } from '../../../stream/overlay-widgets/overlay/widget.ts'
import { widgetDesign } from '../../../stream/stream-design/widget-design.ts'
import { chatSamples } from '../chat-samples.ts'
import { CHAT_WIDGET_LINES, type ChatWidgetLine, normalizeChatWidgetLines } from '../chat-widget-line.ts'
import { chatWidgetSettings } from '../chat-widget-settings.ts'
import { CHAT_EDGES, composeChat } from './chat-composition.ts'
import { createChatRows, MOVE } from './chat-rows.ts'

export function createChatWidget(stage: Stage): Widget {
  const place = element('div', { class: 'chat' })
  const box = element('div', { class: 'chatBox' })
  const plate = element('div', { class: 'plate panel' })
  // A preview lays several pages over each other. There, the blur spreads beyond the plate, over sponsors beneath.
  if (stage.preview) plate.style.backdropFilter = 'none'
  // A telephone shows no smaller letters.
  const rows = createChatRows(stage.format === 'landscape')
  box.append(plate, rows.root)
  place.append(box)
  place.hidden = true
  stage.canvas.append(place)

  let enabled = false
  let lines: readonly ChatWidgetLine[] = []
  let drawnLook = ''
  /** The plate's height in pixels; 0 while no chat shows. */
  let height = 0

  /** Makes the plate as high as the rows that fit. Runs again when a picture or font that loads late changes a row. */
  function fit(): void {
    if (place.hidden) return
    // What the box adds around its rows. With a place of 600, a box of 320 and rows of 300 the
    // frame is 20, so the rows may take 580; if they take 450, the plate becomes 470.
    const frame = box.offsetHeight - rows.root.offsetHeight
    const next = rows.fit(place.offsetHeight - frame) + frame
    // Without a height before, there is nothing to grow from, so the box fades in instead.
    if (height === 0) box.animate({ opacity: [0, 1], transform: ['translateY(1em)', 'none'] }, MOVE)
    else if (next !== height) {
      // The new height is already in place, so the animation starts from the old one: from 470 to
      // 500 it begins at 0.94.
      const growth = { transform: [`scaleY(${height / next})`, 'none'] }
      plate.animate(growth, MOVE)
      // The creator's own border is drawn there.
      box.animate(growth, { ...MOVE, pseudoElement: '::after' })
    }
    height = next
  }
  const observer = new ResizeObserver(fit)
  observer.observe(rows.list)

  function draw(): void {
    place.hidden = !enabled || lines.length === 0
    if (place.hidden) {
      // Makes the next appearance fade in like the first.
      height = 0
      rows.startAnew()
    }
    rows.show(lines)
    fit()
  }

  function showLines(next: readonly ChatWidgetLine[]): void {
    lines = next
    draw()
  }

  return {
    update(state) {
      const settings = chatWidgetSettings(state, stage.format)
      const { theme, placement } = settings
      const design = widgetDesign(state)
      const look = JSON.stringify([settings, state.accentColor, design])
      // Starting the rows anew for a state that changes nothing in the look would disturb a
      // running chat.
      if (look === drawnLook) return
      drawnLook = look
      // A fully transparent chat counts as switched off.
      enabled = settings.enabled && placement.opacity > 0
      const composition = composeChat(stage, placement)
      placeBox(place, { ...placement, xPercent: composition.left, yPercent: composition.top })
      tellKeptEdges(place, CHAT_EDGES)
      place.style.height = `${composition.height}%`
      place.style.fontSize = `${composition.letters}px`
      place.className = design ? 'chat' : `chat ${theme}`
      wearOwnStyle(place, placement, state)
      drawBorder(box, placement, state.accentColor)
      rows.startAnew()
      draw()
    },
    show: (parts) => showLines(normalizeChatWidgetLines(parts[CHAT_WIDGET_LINES])),
    drop(isOver) {
      if (isOver('chat')) showLines([])
    },
    lost: () => showLines([]),
    dispose() {
      observer.disconnect()
      place.remove()
    },
  }
}

export const chatWidget: WidgetEntry = {
  live: [CHAT_WIDGET_LINES],
  create(stage) {
    const widget = createChatWidget(stage)
    if (!stage.preview) return widget
    let shown: PlatformId | undefined
    function showSamples(platform: PlatformId): void {
      if (platform === shown) return
      shown = platform
      widget.show({ [CHAT_WIDGET_LINES]: chatSamples(platform) })
    }
    // These lines are kept but not yet seen: the box stays hidden until the first update enables
    // it, and that update draws them.
    showSamples('twitch')
    hearPreview('qiv-project-placements', ({ samplePlatform }) => {
      // A message without a known platform leaves the samples as they are.
      if (isPlatform(samplePlatform)) showSamples(samplePlatform)
    })
    return widget
  },
}

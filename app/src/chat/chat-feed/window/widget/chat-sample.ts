/*
 * Previews the chat widget in an iframe with invented lines. Each new look is kept and, while the
 * sample is open, posted to the page as a message; the page itself is loaded again only when its
 * address changes. Closing throws the frame away, so the next opening starts with a new one.
 */
import { type PlatformId, previewPlatformChoices } from '../../../../base/core/platforms.ts'
import { createButton, createField, createSelect, element, show } from '../../../../base/page-tools/window/index.ts'
import type { OverlayStudioTheme } from '../../../../stream/overlay-projects/overlay-studio-config.ts'
import type {
  OverlayStudioCanvasFormat,
  OverlayStudioWidgetPlacement,
} from '../../../../stream/overlay-projects/widget-placement.ts'
import { WIDGET_SAMPLE_MESSAGE, widgetSampleAddress } from '../../../../stream/overlay-widgets/widget-sample.ts'
import { chatSamples } from '../../chat-samples.ts'
import { CHAT_WIDGET_LINES } from '../../chat-widget-line.ts'

export interface ChatLook {
  format: OverlayStudioCanvasFormat
  theme: OverlayStudioTheme
  accent: string
  placement: OverlayStudioWidgetPlacement
}

export interface ChatSample {
  readonly root: HTMLElement
  update(look: ChatLook): void
  close(): void
}

const note = 'PRIVATE SAMPLE · no real messages sent. Position and borders are shown in the project preview.'

/** Shows a look with invented lines, drawn by the widget itself on a page that only this window hears of. */
export function createChatSample(overlayOrigin: string, first: () => PlatformId): ChatSample {
  let look: ChatLook | undefined
  let frame: HTMLIFrameElement | undefined
  // The latest message as JSON, kept so that a page which finishes loading later can still be
  // told.
  let told = ''

  const open = createButton('See a sample', 'secondary', () => {
    // Setting the value from code fires no change event, so the drawing has to be started by hand
    // below. It comes after the sample is shown, because drawing does nothing while it is hidden.
    platform.value = first()
    show(opened, true)
    show(open, false)
    draw()
  })
  const platform = createSelect(previewPlatformChoices, draw)
  const screen = element('div', { class: 'chatSampleScreen' })
  const closeButton = createButton('Close', 'quiet', close, { id: 'closeChatWidgetPreview' })
  const opened = element(
    'div',
    { class: 'chatSample', hidden: true },
    screen,
    element('p', { class: 'caption', text: note }),
    element('div', { class: 'chatSampleChoice' }, createField('Sample from', platform), closeButton),
  )

  function draw(): void {
    if (opened.hidden || !look) return
    const { format, theme, accent, placement } = look
    const address = widgetSampleAddress(overlayOrigin, 'chat', format)
    // A new theme or opacity leaves the address alone and reaches the loaded page as a message,
    // without a reload.
    if (frame?.src !== address) {
      frame = element('iframe', { title: 'Sample of your chat', src: address, onload: tell })
      screen.replaceChildren(frame)
    }
    const config = { theme, accentColor: accent, widgets: [placement] }
    const live = { [CHAT_WIDGET_LINES]: chatSamples(platform.value as PlatformId) }
    told = JSON.stringify({ type: WIDGET_SAMPLE_MESSAGE, config, live })
    // This reaches a page that is already loaded. A new frame isn't listening yet and gets the
    // same message from its load handler.
    tell()
  }

  function tell(): void {
    frame?.contentWindow?.postMessage(JSON.parse(told), overlayOrigin)
  }

  function close(): void {
    show(opened, false)
    show(open, true)
    // If the old frame were kept, its address would still match at the next opening and the
    // emptied screen would stay empty.
    frame = undefined
    screen.replaceChildren()
  }

  return {
    root: element('div', {}, open, opened),
    update(next) {
      // Kept even while the sample is closed, so that opening it shows the current look.
      look = next
      draw()
    },
    close,
  }
}

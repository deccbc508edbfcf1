/*
 * Shows one widget in an iframe that draws it as the stream would, fed by messages. Each `draw`
 * builds the full state from the open project and keeps it as text, which is posted at once if the
 * frame already has the right address, or after loading otherwise. Nothing loads until the sample
 * has been scrolled into view.
 */
import './widget-sample.css'
import { element, setText } from '../../../base/page-tools/window/index.ts'
import type { Editing } from '../../overlay-projects/editing.ts'
import type { OverlayStudioAsset } from '../../overlay-projects/overlay-studio-asset.ts'
import { defaultOverlayWidgetPlacement } from '../../overlay-projects/widget-placement.ts'
import { type StudioState, studioState } from '../studio-state.ts'
import { type SampledWidget, WIDGET_SAMPLE_MESSAGE, widgetSampleAddress } from '../widget-sample.ts'

export interface ShownSample {
  /** What is shown in place of what the open layout has. */
  fields: Partial<StudioState> & { assets?: OverlayStudioAsset[] }
  live: Readonly<Record<string, unknown>>
  /** Says whether it is a sample, and who sees it. */
  words: string
}

export interface WidgetSample {
  readonly root: HTMLElement
  draw(shown: ShownSample): void
}

/** One widget as the stream draws it, close to the fields that change it. Only the creator sees it. */
export function createWidgetSample(
  { overlayOrigin, editing }: { overlayOrigin: string; editing: Editing },
  id: SampledWidget,
  title: string,
): WidgetSample {
  const frame = element('iframe', { title, inert: true, onload: tell })
  const screen = element('div', { class: 'widgetSampleScreen' })
  const words = element('p', { class: 'caption' })
  let told = ''
  let address = ''
  let isSeen = false

  // Runs on every load of the frame and sends the latest message, so a draw that came while the
  // page was still loading isn't lost.
  function tell(): void {
    if (told) frame.contentWindow?.postMessage(JSON.parse(told), overlayOrigin)
  }

  function load(): void {
    if (!isSeen || !address || frame.src === address) return
    frame.src = address
    // The address is set before the frame is attached, so that it doesn't load a blank page first
    // and answer that with a message.
    if (!frame.isConnected) screen.append(frame)
  }
  new IntersectionObserver((entries) => {
    // Stays true once seen: scrolling away neither unloads the frame nor holds back later draws.
    isSeen ||= entries.at(-1)!.isIntersecting
    load()
  }).observe(screen)

  return {
    root: element('div', { class: 'widgetSample' }, screen, words),
    draw({ fields, live, words: said }) {
      const { id: project, canvasFormat } = editing.project
      const state = studioState(editing.config, project, canvasFormat)
      const placement = state.widgets.find((widget) => widget.id === id)
      // A widget that the project doesn't have gets its default place, and full opacity keeps one
      // visible that is transparent on the stream.
      const widgets = [{ ...(placement ?? defaultOverlayWidgetPlacement(id, canvasFormat)), opacity: 1 }]
      const config = { ...state, ...fields, widgets, hiddenWidgetIds: [] }
      const message = JSON.stringify({ type: WIDGET_SAMPLE_MESSAGE, config, live })
      address = widgetSampleAddress(overlayOrigin, id, canvasFormat)
      setText(words, said)
      const isNews = message !== told
      told = message
      // The browser gives `src` back as a full, resolved address, so the two match only if
      // `address` has that form too.
      if (frame.src !== address) load()
      else if (isNews) tell()
    },
  }
}

import './project-preview.css'
import { isRecord } from '../../../../base/core/normalize.ts'
import { element, setAttribute } from '../../../../base/page-tools/window/index.ts'
import type { OverlayStudioCanvasFormat } from '../../../overlay-projects/widget-placement.ts'
import type { PreviewMessage, PreviewStatus, ProjectDraft } from '../../preview-messages.ts'
import { overlayPreviewDocument } from './preview-document.ts'
import type { PreviewLayer } from './preview-layers.ts'

export interface PreviewedProject {
  project: string
  format: OverlayStudioCanvasFormat
  /** The fields that lie over what is saved. Asked for only while somebody looks. */
  draft(): ProjectDraft
  /** False lets the foreground show the real chat and events; otherwise all of it are samples. */
  sample?: boolean
  /** Loads this page alone, for a picture of a single widget. */
  only?: PreviewLayer
}

export interface PreviewFrame {
  readonly root: HTMLElement
  /** Nothing takes away what it shows. */
  show(project: PreviewedProject | undefined): void
  /** Hands the pages a test, the next sponsor, or whether videos play. What comes before they are ready is lost. */
  tell(message: PreviewMessage): void
  /** Loads all pages again. */
  retry(): void
}

let generations = 0

/** Pixels by which one of many has to be in sight. */
const LEAST_SEEN = 40

/**
 * Shows a project exactly as the stream will, to this window alone. It runs only while it has a place on screen; `heard`
 * is told how it stands. One of many `restsUnseen`: scrolled away, it costs nothing, and begins anew when it comes back.
 */
export function createPreviewFrame(
  overlayOrigin: string,
  heard: (status: PreviewStatus) => void,
  { restsUnseen = false } = {},
): PreviewFrame {
  const root = element('div', { class: 'previewFrame', role: 'img', 'aria-label': 'Private preview of your project' })
  let shown: PreviewedProject | undefined
  let frame: HTMLIFrameElement | undefined
  /** Stays on screen until the next one has drawn itself. */
  let former: HTMLIFrameElement | undefined
  let generation = 0
  let loaded = ''
  let onScreen = false

  function hear({ source, data }: MessageEvent): void {
    if (source !== frame?.contentWindow || !isRecord(data)) return
    if (data.type !== 'qiv-project-preview-status' || data.generation !== generation) return
    if (data.state !== 'loading') former?.remove()
    heard(data as unknown as PreviewStatus)
  }

  const tell = (message: PreviewMessage) => frame?.contentWindow?.postMessage(message, '*')

  function tellDraft(): void {
    if (shown) tell({ type: 'qiv-project-placements', ...shown.draft() })
  }

  function close(): void {
    removeEventListener('message', hear)
    former?.remove()
    frame?.remove()
    frame = undefined
    loaded = ''
  }

  function load({ project, format, sample = true, only }: PreviewedProject): void {
    const key = JSON.stringify([project, format, sample, only])
    if (key === loaded) {
      tellDraft()
      return
    }
    former?.remove()
    former = frame
    loaded = key
    generations += 1
    generation = generations
    heard({ generation, state: 'loading', layers: [], visibility: {}, bounds: {}, edges: {} })
    const srcdoc = overlayPreviewDocument(overlayOrigin, project, format, sample, generation, only)
    frame = element('iframe', { srcdoc, allow: 'autoplay *', inert: true, onload: tellDraft })
    addEventListener('message', hear)
    // Behind the former one.
    root.prepend(frame)
  }

  function draw(): void {
    if (!shown) return
    // In the other format, the former picture would stand in a corner.
    if (root.dataset.format !== shown.format) close()
    setAttribute(root, 'data-format', shown.format)
    if (onScreen) load(shown)
  }

  // It begins when it comes into view. On a page that isn't open, it has no size.
  function see(entries: IntersectionObserverEntry[]): void {
    const { isIntersecting } = entries.at(-1)!
    if (isIntersecting === onScreen || !(isIntersecting || restsUnseen)) return
    onScreen = isIntersecting
    if (onScreen) draw()
    else close()
  }
  new IntersectionObserver(see, { scrollMargin: `${restsUnseen ? -LEAST_SEEN : 0}px` }).observe(root)
  new ResizeObserver(() => {
    if (root.offsetWidth > 0) return
    onScreen = false
    close()
  }).observe(root)

  return {
    root,
    show(next) {
      shown = next
      if (next) draw()
      else close()
    },
    tell,
    retry() {
      close()
      draw()
    },
  }
}

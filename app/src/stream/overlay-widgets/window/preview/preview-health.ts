/*
 * Keeps one record for each page frame found in the document and moves it between loading, ready
 * and error. Messages from the pages, load errors and timers change these records or the shared
 * visibility, bounds and edges. Each of those paths ends in `tell`, which posts the whole status
 * to the parent window if it differs from the last one sent.
 */
import { isRecord, record } from '../../../../base/core/normalize.ts'
import { normalizeKeptEdges } from '../../kept-inside.ts'
import type { PreviewStatus } from '../../preview-messages.ts'
import { isDrawnSize, type PreviewLayer, previewLayers, widgetsOn } from './preview-layers.ts'

interface Layer {
  id: PreviewLayer
  frame: HTMLIFrameElement
  state: 'loading' | 'ready' | 'error'
  retries: number
  timer?: ReturnType<typeof setTimeout>
}

/**
 * Runs in the preview's document. A page that doesn't answer within the time is loaded once more, then given up, and the
 * window hears how all of them stand whenever that changes. `origin` is the overlay server's.
 */
export function installProjectPreviewHealth(origin: string, timeoutMs = 5000, generation = 0): void {
  const visibility: PreviewStatus['visibility'] = {}
  const bounds: PreviewStatus['bounds'] = {}
  const edges: PreviewStatus['edges'] = {}
  // A frame that isn't in the document is left out, so a preview of a single page is ready as soon
  // as that page is.
  const layers = previewLayers.flatMap((id): Layer | [] => {
    const frame = document.getElementById(id) as HTMLIFrameElement | null
    return frame ? { id, frame, state: 'loading', retries: 0 } : []
  })
  let told = ''
  let stopped = false

  function overall(): Layer['state'] {
    // An error outweighs pages that are still loading.
    if (layers.some(({ state }) => state === 'error')) return 'error'
    return layers.every(({ state }) => state === 'ready') ? 'ready' : 'loading'
  }

  function tell(): void {
    if (stopped) return
    // The browser's own page about a failure would cover the others.
    for (const { frame, state } of layers) frame.style.opacity = state === 'ready' ? '' : '0'
    const status: PreviewStatus = {
      generation,
      state: overall(),
      layers: layers.map(({ id, state, retries }) => ({ id, state, retries })),
      visibility,
      bounds,
      edges,
    }
    const next = JSON.stringify(status)
    if (next === told) return
    told = next
    // The window is a file and has no origin that could be named.
    window.parent.postMessage({ type: 'qiv-project-preview-status', ...status }, '*')
  }

  function wait(layer: Layer): void {
    clearTimeout(layer.timer)
    // With the default of 5000 ms, a page that stays silent counts as failed after 10 seconds:
    // five for the first try and five for the second.
    layer.timer = setTimeout(() => fail(layer), timeoutMs)
  }

  function fail(layer: Layer): void {
    // A timer or error event that comes after the page has answered must not undo its ready state.
    if (stopped || layer.state !== 'loading') return
    clearTimeout(layer.timer)
    if (layer.retries === 0) {
      layer.retries = 1
      const address = new URL(layer.frame.src)
      address.searchParams.set('previewRetry', '1')
      // The new address reloads the page and also shuts out late messages from the first try,
      // because the listener compares `frame.src` with the sender's `href`.
      layer.frame.src = address.href
      wait(layer)
    } else {
      layer.state = 'error'
    }
    tell()
  }

  function takeSize(layer: Layer, id: unknown, width: unknown, height: unknown): void {
    // The check has found `id` among this page's widgets, so no foreign key gets into `bounds`.
    if (isDrawnSize(layer.id, id, width, height)) Object.assign(bounds, { [String(id)]: { width, height } })
  }

  function takeReady(layer: Layer, shown: unknown, kept: unknown): void {
    const [said, keeping] = [record(shown), record(kept)]
    for (const id of widgetsOn(layer.id)) {
      // A widget that the page leaves out keeps what was said of it before.
      if (typeof said[id] === 'boolean') visibility[id] = said[id]
      if (id in keeping) edges[id] = normalizeKeptEdges(keeping[id])
    }
    clearTimeout(layer.timer)
    // This also lifts an earlier error: a page that was given up may still answer.
    layer.state = 'ready'
  }

  addEventListener('message', ({ source, origin: from, data }) => {
    if (stopped || from !== origin || !isRecord(data)) return
    const layer = layers.find(({ frame }) => frame.contentWindow === source && frame.src === data.href)
    if (!layer) return
    if (data.type === 'qiv-project-widget-size') takeSize(layer, data.id, data.width, data.height)
    else if (data.type === 'qiv-project-preview-ready') takeReady(layer, data.visibility, data.edges)
    tell()
  })
  addEventListener(
    'pagehide',
    () => {
      stopped = true
      for (const { timer } of layers) clearTimeout(timer)
    },
    { once: true },
  )
  for (const layer of layers) {
    layer.frame.addEventListener('error', () => fail(layer))
    wait(layer)
  }
  // The first status goes out at once, as loading, and hides the frames until they answer.
  tell()
}

import { element } from '@qiv/events/element'
import { isRecord } from '../../../base/core/normalize.ts'
import { GRAPHICS_ACTIVE, GRAPHICS_FAILED, GRAPHICS_READY } from '../graphics-messages.ts'
import { checkedPageAddress, type FrozenGraphics, type GraphicsPlane } from '../prepared-graphics.ts'

/** So long a page that has loaded has to say that it is drawn. A busy computer loads slowly, which is no fault. */
const READY_WITHIN = 5000

export interface GraphicsFrame {
  readonly box: HTMLIFrameElement
  readonly ready: Promise<void>
  /** Tells the page whether viewers see it. */
  tell(active: boolean): void
}

export interface GraphicsFrameOptions {
  graphics: FrozenGraphics
  plane: GraphicsPlane
  sceneName: string
  /** Ends the frame's part in the output. */
  signal: AbortSignal
  /** The page no longer shows what it was prepared for. This can happen at any time. `undecoded`: one of its files is broken. */
  failed(undecoded: boolean): void
}

/** One overlay page of a prepared scene. It loads once its frame stands in the document. */
export function createGraphicsFrame({ graphics, plane, sceneName, signal, failed }: GraphicsFrameOptions) {
  const { runId } = graphics[plane]
  const address = checkedPageAddress(graphics, plane)
  const box = element('iframe', { title: `${sceneName} ${graphics.format} ${plane}` })
  box.dataset.plane = plane
  box.setAttribute('sandbox', 'allow-scripts allow-same-origin')
  box.allow = "autoplay 'none'"
  box.src = address.href

  const { promise: ready, resolve, reject } = Promise.withResolvers<void>()
  let timer: ReturnType<typeof setTimeout> | undefined
  const wait = () => {
    timer = setTimeout(reject, READY_WITHIN, new Error('Frozen graphics did not confirm readiness.'))
  }
  const settle = () => clearTimeout(timer)
  box.addEventListener('load', wait, { once: true, signal })
  ready.then(settle, settle)
  signal.addEventListener('abort', () => reject(new Error('Composition was canceled.')), { once: true })
  box.addEventListener('error', () => reject(new Error('Frozen graphics failed to load.')), { signal })
  function hear({ source, origin, data }: MessageEvent): void {
    if (source !== box.contentWindow || origin !== address.origin || !isRecord(data) || data.runId !== runId) return
    if (data.type === GRAPHICS_READY) resolve()
    if (data.type === GRAPHICS_FAILED) failed(data.undecoded === true)
  }
  addEventListener('message', hear, { signal })

  const frame: GraphicsFrame = {
    box,
    ready,
    tell: (active) => box.contentWindow?.postMessage({ type: GRAPHICS_ACTIVE, runId, active }, address.origin),
  }
  return frame
}

import { canvasSizes, type OverlayStudioCanvasFormat } from '../../../overlay-projects/widget-placement.ts'
import { overlayProjectOutputs } from '../../project-outputs.ts'
import { type PreviewLayer, previewLayers } from './preview-layers.ts'
import { inlinePreviewScript } from './preview-script.ts'
import type { PreviewStageOptions } from './preview-stage.ts'
import stageScript from './preview-stage.ts?script'

/** Something like a game: a low sun over dark hills. */
const GAME = [
  'radial-gradient(circle at 74% 46%, #f6d9a8 0 4%, transparent 4.2%)',
  'linear-gradient(174deg, transparent 69%, #141b26 69.2%)',
  'linear-gradient(9deg, #212c3b 39%, transparent 39.2%)',
  'linear-gradient(#35506e, #8d7f8c 62%, #c99b86)',
].join()

/** The overlay server's origin; throws for the address of anybody else. */
function localOrigin(address: string): string {
  const { protocol, hostname, username, password, origin } = new URL(address)
  if (protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(hostname) && !username && !password) return origin
  throw new Error('A preview only shows pages of this computer.')
}

/**
 * The document of a private preview, for a frame's `srcdoc`: the pages that the stream gets, one over the other, with the
 * window's draft. Without `sample` the foreground shows the real chat and events. The document's reports carry the
 * `generation`. With `only` there is no other page than that one.
 */
export function overlayPreviewDocument(
  origin: string,
  projectId: string,
  format: OverlayStudioCanvasFormat,
  sample = true,
  generation = 0,
  only?: PreviewLayer,
): string {
  const server = localOrigin(origin)
  const { width, height } = canvasSizes[format]
  const [background, ...others] = overlayProjectOutputs(server, projectId, '', format).map(({ kind, url }, index) => {
    const address = new URL(url)
    address.searchParams.set('editor', '1')
    address.searchParams.set('view', String(generation))
    if (sample || kind !== 'foreground') address.searchParams.set('preview', '1')
    const source = address.href.replaceAll('&', '&amp;')
    if (only && only !== previewLayers[index]) return ''
    return `<iframe id="${previewLayers[index]}" src="${source}" allow="autoplay *" tabindex="-1"></iframe>`
  })
  const options: PreviewStageOptions = { origin: server, format, generation }
  return `<!doctype html>
<meta charset="utf-8">
<style>
html, body { margin: 0; height: 100%; overflow: hidden; background: #0e1016; forced-color-adjust: none }
#stage { position: absolute; background: #262c3b; width: ${width}px; height: ${height}px; overflow: hidden; transform-origin: 0 0 }
#stage.game, #gameplay { background: ${GAME} }
iframe { position: absolute; inset: 0; width: 100%; height: 100%; border: 0 }
#gameplay { position: absolute; aspect-ratio: 16 / 9; transform: translate(-50%, -50%) }
[hidden] { display: none }
</style>
<main id="stage" data-options="${JSON.stringify(options).replaceAll('"', '&quot;')}">${background}<div id="gameplay" hidden></div>${others.join('')}</main>
<script>${inlinePreviewScript(stageScript)}</script>`
}

import { isRecord } from '../../../../base/core/normalize.ts'
import { boxFields, hasNumbers, type LayerBox } from '../../../overlay-projects/layer-rules.ts'
import {
  MOST_MEDIA_LAYERS,
  MOST_VIDEO_LAYERS,
  mediaAddress,
  mediaFileOf,
} from '../../../overlay-projects/media-layer.ts'

interface Clip extends LayerBox {
  id: string
  address: string
  loop: boolean
  underGame: boolean
}

/** Nothing for what is no video that shows. */
function clipOf(layer: unknown): Clip | undefined {
  if (!isRecord(layer) || layer.visible !== true || !hasNumbers(layer, boxFields)) return undefined
  const file = mediaFileOf(layer)
  if (file?.kind !== 'video') return undefined
  const { xPercent, yPercent, widthPercent, heightPercent, opacity, loop, plane } = layer
  const box = { xPercent, yPercent, widthPercent, heightPercent, opacity }
  return { id: file.id, address: mediaAddress(file), ...box, loop: loop === true, underGame: plane === 'under-capture' }
}

/** From the back to the front: the first of the list lies above the others. */
function clipsOf(layers: readonly unknown[]): Clip[] {
  const clips = layers.slice(0, MOST_MEDIA_LAYERS).reverse().map(clipOf)
  return clips.filter((clip) => clip !== undefined).slice(0, MOST_VIDEO_LAYERS)
}

function play(video: HTMLVideoElement, active: boolean): void {
  if (!active) video.pause()
  // Refused when the file can't be played; the preview shows that by showing nothing.
  else if (video.paused && !video.ended) video.play().catch(() => {})
}

/**
 * Runs in a preview's document: shows the videos of the project's scene among its pages, without their sound. One that is
 * moved or resized plays on. `origin` is the overlay server's.
 */
export function installSceneMediaPreview(origin: string): void {
  const stage = document.getElementById('stage')
  if (!stage) return
  const players = new Map<string, HTMLVideoElement>()
  let active = true

  function remove(id: string, video: HTMLVideoElement): void {
    video.pause()
    video.removeAttribute('src')
    // Lets go of the file.
    video.load()
    video.remove()
    players.delete(id)
  }

  function createPlayer(id: string): HTMLVideoElement {
    const video = document.createElement('video')
    Object.assign(video, { muted: true, playsInline: true, preload: 'metadata' })
    video.dataset.sceneFile = id
    players.set(id, video)
    return video
  }

  /** A player that is put where it already is would stop for a moment. */
  function order(clips: readonly Clip[]): void {
    for (const layer of ['gameplay', 'foreground']) {
      let above: Element | null = document.getElementById(layer)
      for (const { id } of clips.filter(({ underGame }) => underGame === (layer === 'gameplay')).reverse()) {
        const video = players.get(id)!
        if (video.nextElementSibling !== above) stage!.insertBefore(video, above)
        above = video
      }
    }
  }

  function draw(clips: readonly Clip[]): void {
    for (const { id, address, xPercent, yPercent, widthPercent, heightPercent, opacity, loop } of clips) {
      const video = players.get(id) ?? createPlayer(id)
      video.loop = loop
      video.autoplay = active
      if (video.getAttribute('src') !== origin + address) video.src = origin + address
      Object.assign(video.style, {
        position: 'absolute',
        left: `${xPercent - widthPercent / 2}%`,
        top: `${yPercent - heightPercent / 2}%`,
        width: `${widthPercent}%`,
        height: `${heightPercent}%`,
        opacity: String(opacity),
        objectFit: 'contain',
        pointerEvents: 'none',
      })
    }
    for (const [id, video] of players) if (!clips.some((clip) => clip.id === id)) remove(id, video)
    order(clips)
    for (const video of players.values()) play(video, active)
  }

  addEventListener('message', ({ source, data }) => {
    if (source !== window.parent || !isRecord(data)) return
    if (data.type === 'qiv-scene-media-preview-active') {
      active = data.active === true
      for (const video of players.values()) play(video, active)
    } else if (data.type === 'qiv-project-placements' && Array.isArray(data.mediaLayers)) {
      // A draft that doesn't say so leaves the videos as they are.
      if ('mediaActive' in data) active = data.mediaActive === true
      draw(clipsOf(data.mediaLayers))
    }
  })
  addEventListener('pagehide', () => draw([]), { once: true })
}

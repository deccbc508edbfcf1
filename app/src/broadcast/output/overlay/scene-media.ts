import { element } from '@qiv/events/element'
import type { ResolvedMediaLayer } from '../../../stream/overlay-projects/media-layer.ts'
import type { BroadcastCompositionInput, BroadcastCompositionScene } from '../../devices/composition-input.ts'
import { MEDIA_CHANNEL } from '../../devices/mixer.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { MediaAction, SceneMediaStatus } from '../media-status.ts'
import { mediaLoaded } from './media-loading.ts'

/** Lets viewers hear a file, or not. `channel` is its own in the mixer. */
export type RouteSound = (media: HTMLMediaElement, audible: boolean, channel: string) => void

/** One place where a file is played. */
interface View {
  readonly media: HTMLMediaElement
  readonly canvas: BroadcastCanvas
  readonly plane: ResolvedMediaLayer['plane']
  /** Its place among the canvas's media, the topmost first. */
  readonly depth: number
  /** It should play, as far as scenes are concerned; the creator may have paused it. */
  on: boolean
}

/** One file of one scene. It plays once, however often it is seen. */
interface Player {
  readonly scene: string
  readonly channel: string
  readonly ids: readonly string[]
  readonly restarts: boolean
  readonly views: readonly View[]
  /** The one view that is heard. */
  readonly sound: View | undefined
}

/** A newer switch may pause what was just about to start. That is no failure. */
async function start(media: HTMLMediaElement): Promise<void> {
  try {
    await media.play()
  } catch (error) {
    if (!(error instanceof DOMException && error.name === 'AbortError')) throw error
  }
}

interface Place {
  layer: ResolvedMediaLayer
  canvas: BroadcastCanvas
  depth: number
}

function createView({ layer, canvas, depth }: Place): View {
  const { kind, url, loop, volume, plane, opacity } = layer
  const media = element(kind, { preload: 'auto', loop, muted: true, volume, src: url })
  if (media instanceof HTMLVideoElement) {
    media.playsInline = true
    Object.assign(media.style, {
      left: `${layer.xPercent - layer.widthPercent / 2}%`,
      top: `${layer.yPercent - layer.heightPercent / 2}%`,
      width: `${layer.widthPercent}%`,
      height: `${layer.heightPercent}%`,
      opacity: String(opacity),
    })
  }
  return { media, canvas, plane, depth, on: false }
}

function playersOf({ id, canvases }: BroadcastCompositionScene): Player[] {
  const places = canvases.flatMap(({ format: canvas, media }) =>
    media.map((layer, depth) => ({ layer, canvas, depth })).filter(({ layer }) => layer.visible),
  )
  const files = Map.groupBy(places, ({ layer }) => `${layer.library}:${layer.assetId}`)
  return Array.from(files, ([file, places]) => {
    const { layer } = places[0]!
    const views = (layer.kind === 'video' ? places : places.slice(0, 1)).map(createView)
    const sound = layer.muted ? undefined : views[0]
    if (sound) sound.media.muted = false
    const ids = places.map((place) => place.layer.id)
    return { scene: id, channel: `${MEDIA_CHANNEL}${file}`, ids, restarts: layer.restartOnScene, views, sound }
  })
}

/** The films and songs that belong to the scenes. All are loaded before the output begins, and play only on air. */
export class SceneMedia {
  readonly #route: RouteSound
  readonly #players: readonly Player[]
  readonly #scenes: readonly string[]
  readonly #selected = new Map<BroadcastCanvas, string>()
  readonly #life = new AbortController()
  #armed = false

  constructor({ scenes }: BroadcastCompositionInput, route: RouteSound) {
    this.#route = route
    this.#scenes = scenes.map(({ id }) => id)
    this.#players = scenes.flatMap(playersOf)
    for (const { format } of scenes[0]?.canvases ?? []) this.#selected.set(format, '')
  }

  /** The films that lie on this canvas, from back to front. */
  videos(scene: string, canvas: BroadcastCanvas, plane: View['plane']): HTMLVideoElement[] {
    return this.#players
      .filter((player) => player.scene === scene)
      .flatMap(({ views }) => views)
      .filter((view) => view.canvas === canvas && view.plane === plane)
      .sort((one, other) => other.depth - one.depth)
      .map(({ media }) => media)
      .filter((media) => media instanceof HTMLVideoElement)
  }

  async loaded(): Promise<void> {
    await Promise.all(this.#all.map(({ media }) => mediaLoaded(media, this.#life.signal)))
  }

  /** The output is on air from now on. */
  activate(scene: string): Promise<void> {
    this.#armed = true
    return this.take(scene)
  }

  async take(scene: string, canvas?: BroadcastCanvas): Promise<void> {
    if (this.#life.signal.aborted || !this.#scenes.includes(scene) || (canvas && !this.#selected.has(canvas)))
      throw new Error('Choose a prepared scene.')
    const concerned = canvas ? [canvas] : [...this.#selected.keys()]
    const changed = concerned.filter((format) => this.#selected.get(format) !== scene)
    for (const format of changed) this.#selected.set(format, scene)
    if (this.#armed) await Promise.all(this.#players.flatMap((player) => this.#follow(player, changed)))
  }

  async control(id: string, action: MediaAction): Promise<void> {
    if (this.#life.signal.aborted || !this.#armed) throw new Error('Scene media is not active.')
    const player = this.#players.find(({ scene, ids }) => scene === this.#active && ids.includes(id))
    if (!player) throw new Error('Choose media in the active prepared scene.')
    await Promise.all(
      player.views.map(({ media }) => {
        if (action === 'pause') return media.pause()
        if (action === 'restart') media.currentTime = 0
        return start(media)
      }),
    )
  }

  status(): SceneMediaStatus[] {
    return this.#players
      .filter(({ scene }) => scene === this.#active)
      .map(({ ids, sound, views }) => {
        const { paused, ended, currentTime, duration } = (sound ?? views[0]!).media
        return {
          ids: [...ids],
          playing: !paused && !ended,
          ended,
          position: Number.isFinite(currentTime) ? currentTime : 0,
          duration: Number.isFinite(duration) ? duration : null,
        }
      })
  }

  close(): void {
    if (this.#life.signal.aborted) return
    this.#life.abort()
    for (const { media } of this.#all) {
      media.pause()
      media.removeAttribute('src')
      // Without this its decoder stays.
      media.load()
      media.remove()
    }
  }

  get #all(): View[] {
    return this.#players.flatMap(({ views }) => views)
  }

  /** The scene that is heard: that of the first canvas. */
  get #active(): string | undefined {
    return this.#selected.values().next().value
  }

  /** Starts and stops a file as its scene comes and goes. What stays on air isn't touched, paused or ended as it may be. */
  #follow({ scene, channel, restarts, views, sound }: Player, changed: readonly BroadcastCanvas[]): Promise<void>[] {
    const audible = scene === this.#active
    const [primary] = this.#selected.keys()
    if (sound) this.#route(sound.media, audible, channel)
    return views.flatMap((view) => {
      const { media, canvas } = view
      const seen = this.#selected.get(canvas) === scene
      const heard = view === sound && audible
      const before = view.on
      view.on = seen || heard
      if (!view.on) {
        media.pause()
        return []
      }
      const anew = restarts && ((seen && changed.includes(canvas)) || (heard && changed.includes(primary!)))
      if (anew) media.currentTime = 0
      return anew || (!before && !media.ended) ? [start(media)] : []
    })
  }
}

import { isRecord, record } from '../../../base/core/normalize.ts'
import { canvasFormats } from '../../overlay-projects/widget-placement.ts'
import { FOREGROUND_PAGE } from '../../overlay-widgets/browser-source.ts'
import type { CountdownTarget } from '../start-countdown.ts'

/** A scene that Meld Studio has on air, with the projects whose page it shows. */
export interface MeldScene {
  id: string
  targets: CountdownTarget[]
}

/** The project that a layer's address shows on stream. It may be named by its id or its readable name. */
function targetOf(url: unknown, origin: string): CountdownTarget | undefined {
  if (typeof url !== 'string' || !URL.canParse(url)) return undefined
  const { origin: own, pathname, searchParams } = new URL(url)
  const isPreview = searchParams.has('preview') || searchParams.has('editor')
  if (own !== origin || isPreview || !pathname.startsWith(FOREGROUND_PAGE)) return undefined
  const project = pathname.slice(FOREGROUND_PAGE.length)
  const format = canvasFormats.find((known) => known === searchParams.get('format'))
  return format && /^[a-z0-9-]+$/i.test(project) ? { project, format } : undefined
}

/** The scenes on air; nothing while the session doesn't tell. A scene that is only staged isn't. */
export function meldScenes(session: unknown, origin: string): MeldScene[] | undefined {
  const { items } = record(session)
  if (!isRecord(items)) return undefined
  const all = Object.entries(items).map(([id, item]) => ({ id, ...record(item) }) as Record<string, unknown>)
  const scenes = all.filter(({ type, current }) => type === 'scene' && current === true).map(({ id }) => String(id))
  if (scenes.length === 0) return undefined
  const layers = all.filter(({ type, visible }) => type === 'layer' && visible === true)
  return scenes.map((id) => {
    const own = layers.filter(({ parent }) => parent === id)
    return { id, targets: own.flatMap(({ url }) => targetOf(url, origin) ?? []) }
  })
}

/** Notices which scenes come on air. */
export class MeldSceneChanges {
  /** Nothing until the first reading, which only tells where things stand. */
  #onAir: ReadonlySet<string> | undefined

  reset(): void {
    this.#onAir = undefined
  }

  isOnAir(scene: string): boolean {
    return this.#onAir?.has(scene) === true
  }

  /** The scenes that have come on air since the last reading. */
  take(session: unknown, origin: string): MeldScene[] {
    const scenes = meldScenes(session, origin)
    if (!scenes) return []
    const before = this.#onAir
    this.#onAir = new Set(scenes.map(({ id }) => id))
    return before ? scenes.filter(({ id }) => !before.has(id)) : []
  }
}

import { type Core, json, type OverlayAnswer, sourcePart } from '../../../base/core/main/index.ts'
import { listed } from '../../../base/core/normalize.ts'
import { preserveCountdownRuns } from '../../overlay-projects/countdown-runs.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import type { OverlayStudioFormatLayout } from '../../overlay-projects/overlay-project.ts'
import type { OverlayStudioAsset } from '../../overlay-projects/overlay-studio-asset.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { projectLayout } from '../../overlay-projects/project-layout.ts'
import { projectIdNamed } from '../../overlay-projects/project-links.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../overlay-projects/widget-placement.ts'
import { PAGE_HIDDEN, PAGE_MOVED, STUDIO_STATE, studioState } from '../studio-state.ts'
import type { OutputSources } from './output-sources.ts'

/** What a page on stream draws that asks for something live. */
export interface LiveQuestion {
  /** The project's id, also where the page shows whichever is open. */
  project: string
  format: OverlayStudioCanvasFormat
  /** What the page draws: the saved project, or what a prepared broadcast froze of it. */
  layout: OverlayStudioFormatLayout
  /** The creator's pictures and videos, as that project was saved or frozen. */
  assets: readonly OverlayStudioAsset[]
  query: URLSearchParams
  /** The prepared broadcast that the page belongs to; empty for streaming software. */
  run: string
  /** The window's own: a preview, which viewers never see. */
  isPrivate: boolean
  /** Viewers can see the page: it isn't private, nor in a scene that isn't on air. */
  seen: boolean
}

export type ReadLive = (asked: LiveQuestion) => unknown

/** The creator's projects, as overlay pages draw them. A prepared broadcast freezes them, all but their countdowns. */
export const studioConfig = sourcePart<OverlayStudioConfig>('studio config')

/** The state of each project and format as text. Pages ask for it several times a second, and it rarely changes. */
const known = new WeakMap<OverlayStudioConfig, Map<string, string>>()

function stateText(config: OverlayStudioConfig, named: string, format: OverlayStudioCanvasFormat): string {
  // All deleted projects look alike.
  const project = !named || config.scenes.some(({ id }) => id === named) ? named : 'deleted project'
  const name = `${format} ${project}`
  const texts = known.get(config) ?? new Map<string, string>()
  known.set(config, texts)
  const text = texts.get(name) ?? JSON.stringify(studioState(config, project, format))
  texts.set(name, text)
  return text
}

/** What was drawn last of each frozen configuration, and the countdowns of which saved one it has. */
const running = new WeakMap<OverlayStudioConfig, { saved: OverlayStudioConfig; config: OverlayStudioConfig }>()

/** A countdown that begins while the broadcast runs is no change of its design. */
function withCountdownsOf(saved: OverlayStudioConfig, frozen: OverlayStudioConfig): OverlayStudioConfig {
  const last = running.get(frozen)
  if (last?.saved === saved) return last.config
  const config = preserveCountdownRuns(saved, frozen)
  running.set(frozen, { saved, config })
  return config
}

function textOf(name: string, value: unknown): string {
  return `${JSON.stringify(name)}:${JSON.stringify(value ?? null)}`
}

/** One feature that fails must not take the others off the stream. */
async function readPart(name: string, read: ReadLive, asked: LiveQuestion): Promise<string> {
  try {
    return textOf(name, await read(asked))
  } catch (error) {
    console.error(`"${name}" could not be read for the stream.`, error)
    return textOf(name, null)
  }
}

/** Answers what output pages draw, with the live parts that they ask for. */
export function serveStudioState(
  { server }: Pick<Core, 'server'>,
  projects: OverlayProjectStore,
  live: ReadonlyMap<string, ReadLive>,
  sources: OutputSources,
): void {
  server.provide(studioConfig, () => projects.load())
  server.get(STUDIO_STATE, async (request): Promise<OverlayAnswer> => {
    const { query, source } = request
    const format = listed(query.get('format'), canvasFormats, 'landscape')
    const isSource = sources.note(request, format)
    const { run } = source
    const saved = run ? await projects.load().catch(() => undefined) : undefined
    const drawn = await source.read(studioConfig)
    const config = saved ? withCountdownsOf(saved, drawn) : drawn
    const named = query.get('project') ?? ''
    if (isSource && (projectIdNamed(named, config.scenes) ?? named) !== named) return json({ [PAGE_MOVED]: true })
    const project = named || config.activeScene
    source.check?.(project, format)
    const layout = projectLayout(config, project, format)
    const isPrivate = run === '' && !isSource
    const seen = !isPrivate && query.get(PAGE_HIDDEN) !== '1'
    const asked: LiveQuestion = { project, format, layout, assets: config.assets, query, run, isPrivate, seen }
    const parts: (string | Promise<string>)[] = query.getAll('live').flatMap((name) => {
      const read = live.get(name)
      return read ? [readPart(name, read, asked)] : []
    })
    if (run) parts.push(textOf('broadcastRun', { id: run }))
    const state = `"config":${stateText(config, named, format)}`
    return { ...json(undefined), body: `{${[...(await Promise.all(parts)), state].join()}}` }
  })
}

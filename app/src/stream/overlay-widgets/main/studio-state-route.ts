import { type Core, json, type OverlayAnswer, sourcePart } from '../../../base/core/main/index.ts'
import { listed } from '../../../base/core/normalize.ts'
import type { OverlayProjectStore } from '../../overlay-projects/main/index.ts'
import type { OverlayStudioConfig } from '../../overlay-projects/overlay-studio-config.ts'
import { type CanvasFormat, canvasFormats } from '../../overlay-projects/widget-placement.ts'
import { STUDIO_STATE, studioState } from '../studio-state.ts'
import type { OutputSources } from './output-sources.ts'

/** The creator's projects, as overlay pages draw them. */
const studioConfig = sourcePart<OverlayStudioConfig>('studio config')

/** The state of each project and format as text. Pages ask for it several times a second, and it rarely changes. */
const known = new WeakMap<OverlayStudioConfig, Map<string, string>>()

function stateText(config: OverlayStudioConfig, named: string, format: CanvasFormat): string {
  // All deleted projects look alike.
  const project = !named || config.scenes.some(({ id }) => id === named) ? named : 'deleted project'
  const name = `${format} ${project}`
  const texts = known.get(config) ?? new Map<string, string>()
  known.set(config, texts)
  const text = texts.get(name) ?? JSON.stringify(studioState(config, project, format))
  texts.set(name, text)
  return text
}

/** Answers what output pages draw, with the live parts that they ask for. */
export function serveStudioState(
  { server }: Pick<Core, 'server'>,
  projects: OverlayProjectStore,
  live: ReadonlyMap<string, () => unknown>,
  sources: OutputSources,
): void {
  server.provide(studioConfig, () => projects.load())
  server.get(STUDIO_STATE, async (request): Promise<OverlayAnswer> => {
    const { query, source } = request
    const format = listed(query.get('format'), canvasFormats, 'landscape')
    sources.note(request, format)
    const state = stateText(await source.read(studioConfig), query.get('project') ?? '', format)
    const asked = query.getAll('live').filter((name) => live.has(name))
    const parts = asked.map((name) => `${JSON.stringify(name)}:${JSON.stringify(live.get(name)!() ?? null)},`)
    return { ...json(undefined), body: `{${parts.join('')}"config":${state}}` }
  })
}

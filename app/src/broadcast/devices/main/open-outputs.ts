import { type Core, notFound } from '../../../base/core/main/index.ts'
import type { CaptureHelperPlace } from './capture-helper.ts'
import { desktopSources } from './device-listing.ts'
import { OutputSources, type OutputSourcesOptions } from './output-sources.ts'

/** The outputs that are open. Each page hears what was prepared for its own, and nothing else. */
export class OpenOutputs {
  readonly #core: Core
  readonly #helper: CaptureHelperPlace
  readonly #opened = new Map<string, OutputSources>()

  constructor(core: Core, helper: CaptureHelperPlace) {
    this.#core = core
    this.#helper = helper
    core.server.get('/broadcast-output/source-audio', ({ source, query }) => {
      // The server has refused a run that is over, and a page without one is no output's.
      const sources = source.run && this.#opened.get(source.run)
      if (!sources) return notFound
      const { samples, generation } = sources.readPacket(query.get('id') ?? '')
      const headers = { 'cache-control': 'no-store', 'x-qiv-audio-generation': String(generation) }
      return { type: 'application/octet-stream', headers, body: samples }
    })
  }

  open(options: OutputSourcesOptions): OutputSources {
    const { run } = options
    this.#opened.get(run)?.close()
    const sources = new OutputSources(options, {
      helper: this.#helper,
      windows: () => desktopSources(this.#core.desktop, 'window'),
      closed: () => {
        if (this.#opened.get(run) === sources) this.#opened.delete(run)
      },
    })
    this.#opened.set(run, sources)
    return sources
  }

  gpuPercent(): number | null {
    return [...this.#opened.values()].at(-1)?.gpu.read() ?? null
  }
}

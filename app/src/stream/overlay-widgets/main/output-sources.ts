import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { OverlayRequest } from '../../../base/core/main/index.ts'
import type { OverlayStudioCanvasFormat } from '../../overlay-projects/widget-placement.ts'
import { OUTPUT_HEADER, type OutputsSeen, outputSeenKey } from '../outputs-seen.ts'
import { type OverlayOutputKind, outputLabels } from '../project-outputs.ts'

/** More than any scene collection holds. */
const MOST_SOURCES = 200

/** Remembers when the browser sources of each project last asked, so that the window can say whether they are there. */
export class OutputSources {
  readonly #askedAt = new Map<string, number>()

  /** Answers whether streaming software asks. */
  note({ headers, query, source }: OverlayRequest, format: OverlayStudioCanvasFormat): boolean {
    const kind = String(headers[OUTPUT_HEADER])
    const project = query.get('project') ?? ''
    if (source.run || !Object.hasOwn(outputLabels, kind)) return false
    const key = outputSeenKey(kind as OverlayOutputKind, project, format)
    keepNewest(this.#askedAt, key, performance.now(), MOST_SOURCES)
    return true
  }

  get seen(): OutputsSeen {
    const now = performance.now()
    return Object.fromEntries(Array.from(this.#askedAt, ([key, at]) => [key, now - at]))
  }
}

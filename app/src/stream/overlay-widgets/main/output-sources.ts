import { keepNewest } from '../../../base/core/forget-oldest.ts'
import type { Core, OverlayRequest } from '../../../base/core/main/index.ts'
import type { OpenOutput } from '../../../base/core/status.ts'
import type { OverlayStudioCanvasFormat } from '../../overlay-projects/widget-placement.ts'
import { isThere, OUTPUT_HEADER } from '../outputs-seen.ts'
import { type OverlayOutputKind, outputLabels } from '../project-outputs.ts'

/** More than any scene collection holds. */
const MOST_SOURCES = 200
const BETWEEN_LOOKS = 2000

const now = () => performance.now()

interface Asked extends OpenOutput {
  at: number
}

/** Remembers when the browser sources of each project last asked, and tells the window which ones are there. */
export class OutputSources {
  readonly #emit: () => void
  readonly #asked = new Map<string, Asked>()
  #open: readonly OpenOutput[] = []
  #looking: NodeJS.Timeout | undefined

  constructor(status: Pick<Core['status'], 'provide' | 'emit'>) {
    this.#emit = () => status.emit()
    status.provide({ openOutputs: () => this.#open })
  }

  /** Answers whether streaming software asks. */
  note({ headers, query, source }: OverlayRequest, format: OverlayStudioCanvasFormat): boolean {
    const kind = String(headers[OUTPUT_HEADER]) as OverlayOutputKind
    const project = query.get('project') ?? ''
    if (source.run || !Object.hasOwn(outputLabels, kind)) return false
    keepNewest(this.#asked, `${kind} ${project} ${format}`, { kind, project, format, at: now() }, MOST_SOURCES)
    const isKnown = this.#open.some((open) => open.kind === kind && open.project === project && open.format === format)
    if (!isKnown) this.#look()
    return true
  }

  /** One that goes says nothing of it, so somebody has to look as long as any is there. */
  #look(): void {
    clearTimeout(this.#looking)
    const before = this.#open
    this.#open = [...this.#asked]
      .filter(([, { at }]) => isThere(now() - at))
      .toSorted(([one], [other]) => one.localeCompare(other))
      .map(([, { kind, project, format }]) => ({ kind, project, format }))
    if (this.#open.length > 0) this.#looking = setTimeout(() => this.#look(), BETWEEN_LOOKS)
    if (JSON.stringify(before) !== JSON.stringify(this.#open)) this.#emit()
  }
}

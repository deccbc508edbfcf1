import { keepNewest } from '../../../base/core/forget-oldest.ts'
import { showsWidget } from '../../overlay-projects/present-widgets.ts'
import type { LiveQuestion } from '../../overlay-widgets/main/index.ts'
import { isThere } from '../../overlay-widgets/outputs-seen.ts'

/** More than two broadcasts prepare. */
const MOST_PAGES = 100

interface BroadcastPage {
  project: string
  /** It was prepared with a place for the countdown. */
  hasPlace: boolean
  seen: boolean
  askedAt: number
}

/** What the creator's own broadcast was prepared with, as its pages ask for it. */
export class BroadcastPages {
  readonly #pages = new Map<string, BroadcastPage>()

  note({ run, project, format, layout, seen }: LiveQuestion): void {
    const page = { project, hasPlace: showsWidget(layout, 'countdown'), seen, askedAt: performance.now() }
    keepNewest(this.#pages, [run, project, format].join(' '), page, MOST_PAGES)
  }

  /** A broadcast is on air, and can't show this project's countdown. */
  lacks(project: string): boolean {
    const now = performance.now()
    const pages = [...this.#pages.values()].filter(({ askedAt }) => isThere(now - askedAt))
    return pages.some(({ seen }) => seen) && !pages.some((page) => page.project === project && page.hasPlace)
  }
}

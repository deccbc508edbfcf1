import { isCount, type UnknownRecord } from '../../../base/core/normalize.ts'
import { canvasFormats, type OverlayStudioCanvasFormat } from '../../overlay-projects/widget-placement.ts'
import type { CountdownTarget } from '../start-countdown.ts'

const MOST_PAGES = 128
const FORGOTTEN_AFTER = 86_400_000
const PROJECT = /^[a-z0-9-]{1,100}$/i
const INSTANCE = /^[0-9a-f-]{16,64}$/i

interface PageState {
  sequence: number
  active: boolean
  /** When it reported last. */
  at: number
}

/** A page that has just come on air. */
export interface Activation extends CountdownTarget {
  /** Nothing was known of the page before. */
  initial: boolean
  /** False as soon as the page reports something else. */
  stillActive(): boolean
}

/** Which pages of which projects are on air. Their reports may come late, twice, or in another order. */
export class SourceActivations {
  readonly #pages = new Map<string, PageState>()

  /** Takes a page's report. Answers only when it says that the page has come on air. */
  accept(report: UnknownRecord, now = Date.now()): Activation | undefined {
    const { creator, project, format, instance, sequence, active } = report
    if (!creator || typeof creator !== 'string' || typeof active !== 'boolean') return undefined
    if (typeof project !== 'string' || !PROJECT.test(project)) return undefined
    if (typeof instance !== 'string' || !INSTANCE.test(instance)) return undefined
    if (!canvasFormats.includes(format as OverlayStudioCanvasFormat) || !isCount(sequence) || sequence === 0)
      return undefined
    for (const [key, { at }] of this.#pages) if (now - at > FORGOTTEN_AFTER) this.#pages.delete(key)

    const key = [creator, project, format, instance].join(':')
    const before = this.#pages.get(key)
    if (before && sequence <= before.sequence) return undefined
    if (before?.active === active) {
      Object.assign(before, { sequence, at: now })
      return undefined
    }
    if (!before && !this.#makeRoom()) return undefined
    const state = { sequence, active, at: now }
    this.#pages.set(key, state)
    if (!active) return undefined
    const stillActive = () => this.#pages.get(key) === state
    return { project, format: format as OverlayStudioCanvasFormat, initial: !before, stillActive }
  }

  /** Some software loads a page anew for each visit of its scene: those that are over go first. */
  #makeRoom(): boolean {
    if (this.#pages.size < MOST_PAGES) return true
    const over = [...this.#pages].filter(([, { active }]) => !active).sort(([, one], [, other]) => one.at - other.at)[0]
    return over !== undefined && this.#pages.delete(over[0])
  }
}

import { randomUUID } from 'node:crypto'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import type { OverlayStudioCanvasFormat } from '../../../stream/overlay-projects/widget-placement.ts'
import type { CommunityCue } from '../community-cue.ts'
import { FRESH_FOR } from '../reaction-signal.ts'

const PAUSE = 5000
const MOST_CUES = 64
const MOST_PROJECTS = 32

/** What a cue belongs to: with another creator, or once charity was switched off and on again, it is over. */
export interface CueProject {
  creatorId: string
  project: string
  /** Of the feature's switch; nothing while it is off. */
  revision: string | undefined
}

const keyOf = (...parts: string[]) => JSON.stringify(parts)

/** The community's moments, for the few seconds in which the stream's pages can hear of them. */
export class ExtraLifeCommunityCues {
  readonly #now: () => number
  readonly #cues = new Map<string, CommunityCue & { revision: string | undefined }>()
  readonly #published = new Map<string, number>()

  constructor(now: () => number = Date.now) {
    this.#now = now
  }

  publish({ creatorId, project, revision }: CueProject, formats: readonly OverlayStudioCanvasFormat[]): void {
    const at = this.#now()
    const key = keyOf(creatorId, project)
    const last = this.#published.get(key)
    if (last !== undefined && at - last < PAUSE)
      throw new Error('Please wait a few seconds before the next community moment.')
    this.#published.set(key, at)
    const cue = { id: `community-${randomUUID()}`, at, revision }
    for (const format of formats) this.#cues.set(keyOf(creatorId, project, format), cue)
    for (const [known, { at: then }] of this.#cues) if (at - then > FRESH_FOR) this.#cues.delete(known)
    forgetOldest(this.#cues, MOST_CUES)
    forgetOldest(this.#published, MOST_PROJECTS)
  }

  read({ creatorId, project, revision }: CueProject, format: OverlayStudioCanvasFormat): CommunityCue | undefined {
    const cue = this.#cues.get(keyOf(creatorId, project, format))
    if (!cue || revision === undefined || cue.revision !== revision || this.#now() - cue.at >= FRESH_FOR)
      return undefined
    return { id: cue.id, at: cue.at }
  }
}

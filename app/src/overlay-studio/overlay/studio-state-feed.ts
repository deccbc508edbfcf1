import { record, type UnknownRecord } from '../../core/normalize.ts'
import { type Feed, readText } from '../../overlay-server/overlay/poll-feeds.ts'
import type { Stage } from '../../overlay-server/overlay/stage.ts'
import { createStudioRedraw } from '../../overlay-server/studio-redraw.ts'
import { normalizeStudioState, STUDIO_STATE, type StudioState } from '../studio-state.ts'

const EVERY = 2000
/** What a moderator takes away has to leave the stream within a second, the service's own time included. */
const LIVE_EVERY = 400
/** After so long without an answer nobody knows whether what is shown still holds. */
const LOST_AFTER = 10_000

function stateAddress(project: string, { format, preview }: Stage, live: readonly string[] = []): string {
  const query = new URLSearchParams({ project, format })
  if (preview) query.set('preview', '1')
  for (const name of live) query.append('live', name)
  return `${STUDIO_STATE}?${query}`
}

/** Reads how the page's project looks, and hands it on when it has changed. */
export function createStudioStateFeed(project: string, stage: Stage, changed: (state: StudioState) => void): Feed {
  const address = stateAddress(project, stage)
  let drawn = ''
  return {
    everyMs: EVERY,
    async read() {
      const body = await readText(address)
      if (body === drawn) return
      changed(normalizeStudioState(JSON.parse(body)))
      drawn = body
    },
  }
}

export interface LiveStateTakers {
  /** `live` holds what was asked for beside the state, as it came. */
  changed(state: StudioState, live: UnknownRecord): void
  /** The app has gone: what it can no longer take back has to go too. */
  lost(): void
}

/** Reads how the project looks together with what is going on now. */
export function createLiveStateFeed(
  project: string,
  stage: Stage,
  live: readonly string[],
  { changed, lost }: LiveStateTakers,
): Feed {
  const address = stateAddress(project, stage, live)
  const redraw = createStudioRedraw()
  return {
    everyMs: LIVE_EVERY,
    async read() {
      try {
        const body = await readText(address)
        if (!redraw.due(body)) return
        const answer = record(JSON.parse(body))
        changed(normalizeStudioState(answer), answer)
      } catch (error) {
        if (Date.now() - redraw.studioStateAnsweredAt > LOST_AFTER) lost()
        throw error
      }
    },
  }
}

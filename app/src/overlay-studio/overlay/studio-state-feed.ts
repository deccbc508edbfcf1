import { type Feed, readText } from '../../overlay-server/overlay/poll-feeds.ts'
import type { Stage } from '../../overlay-server/overlay/stage.ts'
import { normalizeStudioState, STUDIO_STATE, type StudioState } from '../studio-state.ts'

const EVERY = 2000

/** Reads how the page's project looks, and hands it on when it has changed. */
export function createStudioStateFeed(project: string, stage: Stage, changed: (state: StudioState) => void): Feed {
  const query = new URLSearchParams({ project, format: stage.format })
  if (stage.preview) query.set('preview', '1')
  let drawn = ''
  return {
    everyMs: EVERY,
    async read() {
      const body = await readText(`${STUDIO_STATE}?${query}`)
      if (body === drawn) return
      changed(normalizeStudioState(JSON.parse(body)))
      drawn = body
    },
  }
}

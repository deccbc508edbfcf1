import { record, type UnknownRecord } from '../../../base/core/normalize.ts'
import { type Feed, RefusedAnswer, readText } from '../../../base/overlay-server/overlay/poll-feeds.ts'
import { createStudioRedraw } from '../../../base/overlay-server/studio-redraw.ts'
import { OUTPUT_HEADER } from '../outputs-seen.ts'
import type { OverlayOutputKind } from '../project-outputs.ts'
import { normalizeStudioState, PAGE_HIDDEN, PAGE_MOVED, STUDIO_STATE, type StudioState } from '../studio-state.ts'
import type { Stage } from './stage.ts'

const EVERY = 750
/** Short, since a message that a moderator removes has to leave the stream within a second. */
const LIVE_EVERY = 400
/** After so long without an answer nobody knows whether what is shown still holds. */
const LOST_AFTER = 10_000
/** The page may no longer show anything, and needn't wait to be sure of it. */
const SHUT_OUT = [401, 403, 404]

/** What the page asks for, and whether it is private. */
type AskedStage = Pick<Stage, 'format' | 'preview'>

function stateAddress(project: string, { format, preview }: AskedStage, live: readonly string[]): string {
  const query = new URLSearchParams({ project, format })
  if (preview) query.set('preview', '1')
  for (const name of live) query.append('live', name)
  return `${STUDIO_STATE}?${query}`
}

/** What browser sources of older releases show, whose address doesn't name it. */
const olderAddresses: Readonly<Record<string, OverlayOutputKind>> = {
  '/studio-overlay': 'foreground',
  '/overlay': 'alerts-giveaways',
}

/** The page's kind, for the window to say that it is there. What the window embeds itself isn't on stream. */
function outputHeader(): Record<string, string> {
  const { pathname } = location
  const kind = olderAddresses[pathname] ?? pathname.split('/')[2] ?? ''
  return window.parent === window && kind ? { [OUTPUT_HEADER]: kind } : {}
}

export interface StudioStateTakers {
  /** The project looks different now. */
  changed(state: StudioState): void
  /** The answer, with the live parts that were asked for. */
  heard(answer: UnknownRecord): void
  /** Nobody answers any more. */
  lost(): void
}

/** Reads how the page's project looks, together with the live parts that features offer under these names. */
export function createStudioStateFeed(
  project: string,
  stage: AskedStage,
  live: readonly string[],
  { changed, heard, lost }: StudioStateTakers,
): Feed {
  const address = stateAddress(project, stage, live)
  const redraw = createStudioRedraw()
  let drawn = ''

  function take(body: string): void {
    if (!redraw.due(body)) return
    const answer = record(JSON.parse(body))
    if (answer[PAGE_MOVED] === true) {
      location.reload()
      return
    }
    // Most answers bring a chat line and no other look.
    const look = JSON.stringify(answer.config)
    if (look !== drawn) changed(normalizeStudioState(answer))
    drawn = look
    heard(answer)
  }
  return {
    everyMs: live.length > 0 && !stage.preview ? LIVE_EVERY : EVERY,
    async read() {
      try {
        const asked = document.hidden ? `${address}&${PAGE_HIDDEN}=1` : address
        take(await readText(asked, outputHeader()))
      } catch (error) {
        const isShutOut = error instanceof RefusedAnswer && SHUT_OUT.includes(error.status)
        if (isShutOut || performance.now() - redraw.studioStateAnsweredAt > LOST_AFTER) lost()
        throw error
      }
    },
  }
}

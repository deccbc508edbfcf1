import { record, text } from '../../../base/core/normalize.ts'
import { isPlatform } from '../../../base/core/platforms.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { Viewer } from '../../../chat/chat-rules/viewer.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { arcadeOutputAllowed, arcadeRoundOutput } from '../arcade-output.ts'

const MOST_NOTICES = 5

export interface ArcadeOptions {
  modules: Pick<WidgetModules, 'moduleOutputAllowed' | 'moduleEnabledLocal'>
  alerts: Pick<Alerts, 'onStream'>
  words: StreamWords
}

/** Whom a row names. Not every list says on which platform they are. */
function viewerIn(row: unknown, name: string): Viewer {
  const { platform, [name]: said } = record(row)
  return { name: text(said, Infinity), ...(isPlatform(platform) && { platform }) }
}

/** Lets the games of the control center onto the stream, each as long as it is switched on. */
export function startArcade({ modules, alerts: { onStream }, words }: ArcadeOptions): void {
  /** The record without whoever was removed from one of its lists, and with the other names as viewers may read them. */
  function named(said: unknown, list: string, name: string): unknown {
    const rows = record(said)[list]
    if (!Array.isArray(rows)) return said
    const viewerOf = (row: unknown) => viewerIn(row, name)
    const stay = rows.filter((row) => !words.isRemoved(viewerOf(row)))
    return { ...record(said), [list]: stay.map((row) => ({ ...row, [name]: words.name(viewerOf(row)) })) }
  }
  function isFit(notice: unknown): boolean {
    const sentence = text(record(notice).message, Infinity)
    return words.name(sentence) === sentence && !words.isRemoved(viewerIn(notice, 'viewer'))
  }
  onStream.provideGate((event) => arcadeOutputAllowed(event, (id, shown) => modules.moduleOutputAllowed(id, shown)))
  onStream.provideField('arcadeRound', ({ arcadeRound }) =>
    named(
      arcadeRoundOutput(arcadeRound, (id) => modules.moduleEnabledLocal(id)),
      'drawn',
      'name',
    ),
  )
  onStream.provideField('standings', ({ standings }) => named(standings, 'rows', 'viewer'))
  onStream.provideField('pointDropEntry', ({ pointDropEntry }) => {
    const isOn = (['rewards', 'pointgames'] as const).every((id) => modules.moduleEnabledLocal(id))
    return isOn ? pointDropEntry : null
  })
  /** They tell one viewer something, and say who that is. */
  onStream.provideField('pointGameNotices', ({ pointGameNotices }) =>
    Array.isArray(pointGameNotices) ? pointGameNotices.filter(isFit).slice(0, MOST_NOTICES) : [],
  )
}

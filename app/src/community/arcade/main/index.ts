import { record } from '../../../base/core/normalize.ts'
import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { StreamWords } from '../../../chat/chat-rules/stream-words.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { arcadeOutputAllowed, arcadeRoundOutput } from '../arcade-output.ts'

const MOST_NOTICES = 5

export interface ArcadeOptions {
  modules: Pick<WidgetModules, 'moduleOutputAllowed' | 'moduleEnabledLocal'>
  alerts: Pick<Alerts, 'onStream'>
  words: StreamWords
}

/** Lets the games of the control center onto the stream, each as long as it is switched on. */
export function startArcade({ modules, alerts: { onStream }, words }: ArcadeOptions): void {
  /** The record, with each name in one of its lists as viewers may read it. */
  function named(said: unknown, list: string, name: string): unknown {
    const rows = record(said)[list]
    if (!Array.isArray(rows)) return said
    return { ...record(said), [list]: rows.map((row) => ({ ...row, [name]: words.name(String(row?.[name] ?? '')) })) }
  }
  const isFit = (sentence: string) => words.name(sentence) === sentence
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
    Array.isArray(pointGameNotices)
      ? pointGameNotices.filter((notice) => isFit(String(notice?.message ?? ''))).slice(0, MOST_NOTICES)
      : [],
  )
}

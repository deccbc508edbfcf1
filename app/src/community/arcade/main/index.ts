import type { WidgetModules } from '../../../base/feature-switches/main/index.ts'
import type { Alerts } from '../../../support/alerts/main/index.ts'
import { arcadeOutputAllowed, arcadeRoundOutput } from '../arcade-output.ts'

const MOST_NOTICES = 5

export interface ArcadeOptions {
  modules: Pick<WidgetModules, 'moduleOutputAllowed' | 'moduleEnabledLocal'>
  alerts: Pick<Alerts, 'onStream'>
}

/** Lets the games of the control center onto the stream, each as long as it is switched on. */
export function startArcade({ modules, alerts: { onStream } }: ArcadeOptions): void {
  onStream.provideGate((event) => arcadeOutputAllowed(event, (id, shown) => modules.moduleOutputAllowed(id, shown)))
  onStream.provideField('arcadeRound', ({ arcadeRound }) =>
    arcadeRoundOutput(arcadeRound, (id) => modules.moduleEnabledLocal(id)),
  )
  onStream.provideField('pointDropEntry', ({ pointDropEntry }) => {
    const isOn = (['rewards', 'pointgames'] as const).every((id) => modules.moduleEnabledLocal(id))
    return isOn ? pointDropEntry : null
  })
  onStream.provideField('pointGameNotices', ({ pointGameNotices }) =>
    Array.isArray(pointGameNotices) ? pointGameNotices.slice(0, MOST_NOTICES) : [],
  )
}

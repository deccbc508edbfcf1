import { record } from '../../../base/core/normalize.ts'
import type { WidgetEntry } from '../../overlay-widgets/overlay/widget.ts'
import { COUNTDOWN_ACCESS, COUNTDOWN_ACTIVATION, type CountdownAccess } from '../countdown-source.ts'
import { OnAirReports } from './on-air-reports.ts'

/** Draws nothing: it tells the app when the project comes on air, where its countdown may begin by that. */
export const countdownSourceWidget: WidgetEntry = {
  live: [COUNTDOWN_ACCESS],
  create({ format, preview }) {
    const instance = crypto.randomUUID()
    let project = ''
    let access: CountdownAccess | undefined
    let known = () => {}
    const ready = new Promise<void>((resolve) => {
      known = resolve
    })

    async function send(active: boolean, sequence: number, refresh: boolean): Promise<void> {
      // OBS may say that the page is on air before the app has said whose it is.
      if (!access) await ready
      const { creator, token } = access!
      await fetch(COUNTDOWN_ACTIVATION, {
        method: 'POST',
        keepalive: true,
        headers: { 'content-type': 'application/json', 'x-qiv-local-token': token },
        body: JSON.stringify({ creator, project, format, instance, sequence, active, refresh }),
      })
    }
    // What the window shows of a project is never on air.
    const isOwn = !preview && window.parent === window
    // The next change is reported all the same.
    const report = (...news: Parameters<typeof send>) => void send(...news).catch(() => {})
    const reports = isOwn ? new OnAirReports(report, window) : undefined

    return {
      update({ activeScene }) {
        project = activeScene
      },
      show(parts) {
        const { creator, token } = record(parts[COUNTDOWN_ACCESS])
        if (typeof creator !== 'string' || typeof token !== 'string') return
        access = { creator, token }
        known()
      },
      lost() {},
      dispose: () => reports?.close(),
    }
  },
}

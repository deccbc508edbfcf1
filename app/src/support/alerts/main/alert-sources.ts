import type { OverlayRequest } from '../../../base/core/main/index.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import type { AlertSourcesSeen } from '../bridge.ts'
import { ALERT_SOURCE_HEADER } from '../overlay-alert.ts'

/** Remembers when the browser sources last asked for alerts, so that the window can say whether they are there. */
export class AlertSources {
  readonly seen: AlertSourcesSeen = { landscape: 0, portrait: 0, broadcast: 0 }

  note({ headers, source }: OverlayRequest): void {
    const format = canvasFormats.find((known) => known === headers[ALERT_SOURCE_HEADER])
    if (format) this.seen[source.run ? 'broadcast' : format] = Date.now()
  }
}

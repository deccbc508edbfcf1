import type { OverlayRequest } from '../../../base/core/main/index.ts'
import { canvasFormats } from '../../../stream/overlay-projects/widget-placement.ts'
import type { AlertSourcesSeen } from '../bridge.ts'
import { ALERT_SOURCE_HEADER } from '../overlay-alert.ts'

/** Remembers who last asked for alerts, so that the window can say whether viewers see them. */
export class AlertSources {
  readonly seen: AlertSourcesSeen = { landscape: 0, portrait: 0, broadcast: 0 }

  note({ headers, source }: OverlayRequest): void {
    // The pages of a broadcast ask together, so their request names no format.
    const asks = source.run ? 'broadcast' : canvasFormats.find((known) => known === headers[ALERT_SOURCE_HEADER])
    if (asks) this.seen[asks] = Date.now()
  }
}

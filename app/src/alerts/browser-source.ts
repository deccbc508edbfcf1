import { ALERTS_PAGE } from './alerts-page-data.ts'
import { type AlertSourceFormat, alertSourceFormats } from './overlay-alert.ts'

export interface BrowserSource {
  format: AlertSourceFormat
  name: string
  width: number
  height: number
  /** What the streaming software is given. */
  address: string
  /** The same for a source that is made by dropping a link: its name and size travel along. */
  dropAddress: string
}

const sizes: Record<AlertSourceFormat, { name: string; width: number; height: number }> = {
  landscape: { name: 'Landscape', width: 1920, height: 1080 },
  portrait: { name: 'Portrait', width: 1080, height: 1920 },
}

/** The sources of the project that is on stream, as a person adds them to their streaming software. */
export function browserSources(overlayOrigin: string): BrowserSource[] {
  return alertSourceFormats.map((format) => {
    const { name, width, height } = sizes[format]
    const address = `${overlayOrigin}${ALERTS_PAGE}live?format=${format}`
    const layer = new URLSearchParams({
      'layer-name': `QIV Alerts (${name})`,
      'layer-width': String(width),
      'layer-height': String(height),
    })
    return { format, name, width, height, address, dropAddress: `${address}&${layer}` }
  })
}

/** A source asks every second; one that was heard of within this time is there. */
const HEARD_MS = 5000

export function sourceConnected(seenAt: number, now: number): boolean {
  return seenAt > 0 && now - seenAt < HEARD_MS
}

/*
 * Connects the alerts' store, event reader, source list and reliability record to the overlay
 * server. A browser source loads the page, asks for events, fetches the media by id and posts back
 * what it reports. The asset route reads the rules and their folder through the same
 * `alertGraphics` key that is provided here.
 */
import { join } from 'node:path'
import { type Core, json, notFound } from '../../core/main/index.ts'
import { text } from '../../core/normalize.ts'
import { overlayPage } from '../../overlay-server/main/index.ts'
import { studioConfig } from '../../overlay-studio/main/index.ts'
import { ALERTS_PAGE, ALERTS_PAGE_SCRIPT, type AlertsPageData } from '../alerts-page-data.ts'
import type { AlertSources } from './alert-sources.ts'
import type { LocalAlertStore } from './local-alert-store.ts'
import { alertGraphics, type OverlayEventReader } from './overlay-event-feed.ts'
import type { ReliabilityRecord } from './reliability-record.ts'

const LONGEST_REPORT = 16 * 1024

export interface AlertRoutesParts {
  store: LocalAlertStore
  events: OverlayEventReader
  reliability: ReliabilityRecord
  sources: AlertSources
}

/** The "Alerts & Giveaways" page, what it asks for, and what it reports. */
export function serveAlerts({ server }: Core, { store, events, reliability, sources }: AlertRoutesParts): void {
  server.provide(alertGraphics, async () => ({
    config: await store.loadLocalAlertConfig(),
    assetFolder: store.folders().assets,
  }))
  // What follows the page's path is taken as the project's id, cut to 80 characters.
  server.get(ALERTS_PAGE, async ({ rest, source }) => {
    const { accentColor } = await source.read(studioConfig)
    const data: AlertsPageData = { project: text(rest, 80), accentColor }
    return overlayPage({ title: 'Alerts & Giveaways', script: ALERTS_PAGE_SCRIPT, data })
  })
  server.get('/events', async (request) => {
    // Noted before the events are read, so a source counts as heard of even when that read fails.
    sources.note(request)
    return json(await events.read(request))
  })
  // The address names an entry of the creator's list, never a file.
  server.get('/asset/', async ({ rest, source }) => {
    const { config, assetFolder } = await source.read(alertGraphics)
    // An id that the list doesn't hold ends in `notFound`; the path is built from the stored file
    // name, not from the address.
    const asset = config.assets.find(({ id }) => id === rest)
    return asset ? { file: join(assetFolder, asset.fileName), type: asset.mimeType } : notFound
  })
  server.post('/alert-delivery', async (request) => {
    // The 204 goes out only once the report has been taken; a failure on the way rejects the
    // request instead.
    await reliability.report(await request.record(LONGEST_REPORT))
    return { status: 204 }
  })
}

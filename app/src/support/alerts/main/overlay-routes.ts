import { join } from 'node:path'
import { type Core, json, notFound } from '../../../base/core/main/index.ts'
import type { LocalAlertStore } from './local-alert-store.ts'
import { alertGraphics, type OverlayEventReader } from './overlay-event-feed.ts'
import { serveAlertPages } from './overlay-pages.ts'

export interface AlertRoutesOptions {
  store: LocalAlertStore
  events: OverlayEventReader
}

/** The "Alerts & Giveaways" page, and what it asks for. */
export function serveAlerts({ server }: Core, { store, events }: AlertRoutesOptions): void {
  server.provide(alertGraphics, async () => ({
    config: await store.loadLocalAlertConfig(),
    assetFolder: store.folders().assets,
  }))
  serveAlertPages(server)
  server.get('/events', async (request) => json(await events.read(request)))
  // Purchases in a shop come with the other events. Older pages still ask for them here.
  server.get('/shop-events', async () => json({ events: [], providerRead: false }))
  // The address holds the id of a media entry, never a path.
  server.get('/asset/', async ({ rest, source }) => {
    const { config, assetFolder } = await source.read(alertGraphics)
    const asset = config.assets.find(({ id }) => id === rest)
    return asset ? { file: join(assetFolder, asset.fileName), type: asset.mimeType } : notFound
  })
}

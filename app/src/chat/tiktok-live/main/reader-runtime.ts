import type { BundleDriver } from '../page-bridge.ts'
import readerScript from '../window/hosted/live-page.ts?script'
import { DirectSession, type DirectSessionOptions } from './direct-session.ts'
import type { PageNews, ReaderPage } from './reader-page.ts'

export interface SessionAdapterOptions extends Omit<DirectSessionOptions, 'openPage'> {
  /** `script` runs in every page of the site that the window opens. */
  openPage(creatorId: string, news: PageNews, script: string): ReaderPage
}

export function createDirectSessionAdapter({ openPage, ...options }: SessionAdapterOptions): DirectSession {
  return new DirectSession({ ...options, openPage: (creatorId, news) => openPage(creatorId, news, readerScript) })
}

/** The bundles of TikTok's page that were reviewed when this was built. */
export const builtInReviewedBundles: readonly BundleDriver[] = []

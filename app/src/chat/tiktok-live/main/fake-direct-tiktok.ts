/*
 * Builds a DirectTikTok on top of the fake chat readers, with the site's cookies and its window
 * played in memory. Each window that the reader opens is a FakeLivePage that holds the reader's
 * news callbacks, so a test speaks as the site through the page and sees there what the reader
 * asked. The sign-in is one shared field, which the session reads and a test can change.
 */
import type { SavedSettings } from '../../../base/core/saved-settings.ts'
import { createFakeReaders, type FakeReaders } from '../../chat-readers/main/fake-chat-readers.ts'
import { tiktokSite } from '../page-map.ts'
import { DirectTikTok } from './direct-tiktok.ts'
import { FakeLivePage } from './fake-live-page.ts'
import * as readerRuntime from './reader-runtime.ts'
import { ReviewedBundles } from './reviewed-bundle-source.ts'

export interface FakeDirectTikTok extends FakeReaders {
  tiktok: DirectTikTok
  /** The window that was opened last. */
  page(): FakeLivePage
  pages: FakeLivePage[]
  /** The account that is signed in on TikTok's site; empty without one. */
  signIn: string
}

/** Direct TikTok of a computer that is paired with "ada", with a page that the test plays. */
export async function createFakeDirectTikTok(saved: Partial<SavedSettings> = {}): Promise<FakeDirectTikTok> {
  const fake = await createFakeReaders({ tiktokSource: 'direct', tiktokDirectHandle: 'ada.live', ...saved })
  const { core, account, readers: chat } = fake
  fake.service['/api/bridge/events'] = () => ({ accepted: 1, gameResults: [], giveawayClaims: [] })
  fake.service['chat/tiktok/stop'] = () => ({})
  const pages: FakeLivePage[] = []
  const all = { signIn: 'cookie' }
  const tiktok = new DirectTikTok({
    core,
    account,
    chat,
    site: tiktokSite(),
    runtime: async () => readerRuntime,
    bundles: new ReviewedBundles(
      core,
      async () => [],
      async () => Response.json({ version: 1, entries: [] }),
    ),
    // Cookies are looked up anew at each call, so a changed signIn counts from the next look, and
    // clearing the storage leaves none.
    sessionFor: () => ({
      cookies: { get: async () => (all.signIn ? [{ value: all.signIn }] : []) as never },
      async clearStorageData() {
        all.signIn = ''
      },
    }),
    openPage(_creator, news) {
      const page = new FakeLivePage()
      page.news = news
      pages.push(page)
      return page
    },
  })
  core.status.provide({ directTikTok: () => tiktok.state.status() })
  // Merges into `all` itself, because sessionFor reads that object: signIn set on the result
  // reaches the session, set on a spread copy it doesn't.
  return Object.assign(all, fake, { tiktok, pages, page: () => pages.at(-1)! })
}

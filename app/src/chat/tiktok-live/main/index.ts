/*
 * Joins one DirectTikTok to the rest of the app and returns it as the TikTokLive that other
 * features use. It builds the reader with its session, window and bundles, hooks it to the
 * session's start, to quitting and to the account, and answers the window's requests over the
 * bridge. Observations flow out through the listeners of `news` and `state`, while commands go to
 * `tiktok`, except for disconnecting, which takes the way through the chat readers.
 */
import type { AccountSession } from '../../../base/account/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { whenNeeded } from '../../../base/core/when-needed.ts'
import type { StreamSessionHost } from '../../../evening/stream-session/main/index.ts'
import type { ChatReaders } from '../../chat-readers/main/index.ts'
import type { TikTokLive } from '../../tiktok/tiktok-live.ts'
import { tiktokLiveBridge } from '../bridge.ts'
import { tiktokSite } from '../page-map.ts'
import { directRuntime } from './direct-runtime.ts'
import { DirectTikTok } from './direct-tiktok.ts'
import { creatorSession, openReaderPage } from './reader-page.ts'
import { ReviewedBundles } from './reviewed-bundle-source.ts'

/** Older windows of the app ask under these names. */
const retired = { connect: 'bridge:connect-tikfinity', disconnect: 'bridge:disconnect-tikfinity' }

/** Reads the creator's own TikTok LIVE page, in a window that nobody needs to see. */
export function startTikTokLive(
  core: Core,
  account: AccountSession,
  chat: ChatReaders,
  session: StreamSessionHost,
): TikTokLive {
  // Only development reads another site than TikTok's own.
  const site = tiktokSite(core.host.packaged ? undefined : process.env.QIV_TIKTOK_ORIGIN)
  const runtime = whenNeeded(() => directRuntime(core.host))
  const tiktok = new DirectTikTok({
    core,
    account,
    chat,
    site,
    runtime,
    bundles: new ReviewedBundles(core, async () => (await runtime()).builtInReviewedBundles),
    sessionFor: (creatorId) => creatorSession(core, creatorId),
    openPage: (creatorId, news, script) =>
      openReaderPage({ core, site, session: creatorSession(core, creatorId), news, script }),
  })
  const { state, news } = tiktok

  session.atStart('tiktok', () => tiktok.attach())
  core.quit.onQuit('tiktok', () => void tiktok.stop())
  account.confirmLive(() => tiktok.confirmLive())
  core.status.provide({ directTikTok: () => state.status() })

  const { bridge, status } = core
  // The status is taken after the wait, so the window gets the outcome of connecting and not the
  // state before it.
  async function connect() {
    await tiktok.connect()
    return status.status()
  }
  // Ends the chat through the chat readers' own stop; tiktok.stop() is called here for quitting
  // alone.
  async function disconnect() {
    await chat.stopTavrinChat('tiktok')
    return status.status()
  }
  bridge.handle(tiktokLiveBridge.connectTikTok, connect)
  // The spread changes nothing but the channel name, and the same function answers, so both names
  // behave alike.
  bridge.handle({ ...tiktokLiveBridge.connectTikTok, channel: retired.connect }, connect)
  bridge.handle(tiktokLiveBridge.disconnectTikTok, disconnect)
  bridge.handle({ ...tiktokLiveBridge.disconnectTikTok, channel: retired.disconnect }, disconnect)
  bridge.handle(tiktokLiveBridge.setTikTokSource, async (choice) => {
    await tiktok.setSource(choice)
    return status.status()
  })
  bridge.handle(tiktokLiveBridge.directTikTokNavigate, (action) => tiktok.navigate(action), false)
  bridge.handle(tiktokLiveBridge.directTikTokControl, (request) => tiktok.controls.handle(request))

  return {
    lines: news.lines,
    joins: news.joins,
    notices: news.notices,
    earlierGifts: news.earlierGifts,
    receipts: news.receipts,
    captures: news.captures,
    summaries: news.summaries,
    submitted: news.submitted,
    viewers: state.viewers,
    reading: tiktok.reading,
    started: tiktok.started,
    // Wrapped in arrows because these are methods: handed on bare, viewersNow and liveNow would
    // lose the `this` that holds their private fields.
    scope: () => tiktok.scope(),
    viewersNow: () => state.viewersNow(),
    liveNow: () => state.liveNow(),
    // The same attach as at the session's start, so it has to bear being called again.
    lookForLive: () => tiktok.attach(),
    giftList: () => tiktok.giftList(),
  }
}

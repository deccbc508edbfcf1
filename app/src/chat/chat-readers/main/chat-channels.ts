/*
 * Opens pages in the default browser for the main window: a viewer's channel or the creator's own
 * chat. A viewer's address is built from ids and names, while the chat's address is asked of the
 * service and validated before it is opened. The first function throws when it has no address; the
 * second reports most troubles as a `detail` text that the window can show.
 */
import { viewerChannelUrl } from '@qiv/events/viewer-channel'
import { ApiRequestError, type Core, confirmed, type Said } from '../../../base/core/main/index.ts'
import { isRecord, text } from '../../../base/core/normalize.ts'
import { isPlatform, type PlatformId } from '../../../base/core/platforms.ts'
import type { ServiceAnswer } from '../../../base/core/service-contract.ts'
import type { DetailResult, ViewerChannelRequest } from '../bridge.ts'
import { validatedOriginalChatUrl } from '../original-chat.ts'

const ANSWER_LIMIT = 15_000

/** Opens a viewer's own page, whose address is built here from what the platform said of them. */
export async function openViewerChannel(core: Core, viewer: ViewerChannelRequest): Promise<DetailResult> {
  if (!isRecord(viewer)) throw new Error('Viewer channel is unavailable.')
  const { platform, authorId, authorUsername, channelSlug } = viewer
  // An unknown platform and a viewer without a usable address both end as null, and so in the same
  // error.
  const address = isPlatform(platform)
    ? viewerChannelUrl({
        platform,
        authorId: text(authorId, 100),
        authorUsername: text(authorUsername, 100),
        channelSlug: text(channelSlug, 101),
      })
    : null
  if (!address) throw new Error('A verified viewer channel was not supplied by this reader.')
  await core.openInBrowser(address)
  return { detail: 'Viewer channel opened. Follow there using your platform account.' }
}

/** Opens the creator's own chat on the platform. The address comes from the service, never from the window. */
export async function openOriginalChat(core: Core, platform: PlatformId): Promise<DetailResult> {
  // Rumble is a known platform but has no shortcut here, so it is refused by name.
  if (platform === 'rumble' || !isPlatform(platform)) throw new Error('Choose a supported chat platform.')
  // Taken before the request, so that `current()` can tell afterwards whether the creator changed.
  const scope = core.account.scope()
  if (!scope.key || !scope.creatorId) return { detail: 'Connect this computer in Connection Center first.' }
  let answer: Said<ServiceAnswer<'GET chat/original'>>
  try {
    answer = confirmed(await core.api('GET chat/original', { platform }, { limit: ANSWER_LIMIT }))
  } catch (error) {
    // A 404 is read as a service without this route; other failures suggest trying again.
    const missing = error instanceof ApiRequestError && error.status === 404
    return {
      detail: missing
        ? 'Original-chat shortcuts are not available on the service yet.'
        : 'Could not check this channel. Check the QIV connection and try again.',
    }
  }
  if (!scope.current()) return { detail: 'The creator changed. Try again for the current account.' }
  return { detail: await openAnswered(core, platform, answer) }
}

async function openAnswered(
  core: Core,
  platform: PlatformId,
  { url, detail }: Said<ServiceAnswer<'GET chat/original'>>,
): Promise<string> {
  // Without a url the service's `detail` explains why. The same text is returned once the browser
  // has opened.
  if (url) {
    const address = validatedOriginalChatUrl(platform, url)
    if (!address) return 'QIV could not verify the channel address. Open the platform directly.'
    try {
      await core.openInBrowser(address)
    } catch {
      return 'Your browser could not open. Check your default browser and try again.'
    }
  }
  return text(detail, 500) || 'Original chat is unavailable. Check the platform connection.'
}

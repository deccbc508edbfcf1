import { emotePictureUrl } from '@qiv/events/emote-pictures'
import { boundedBytes, notFound, type OverlayAnswer, type OverlayRouter } from '../../../base/core/main/index.ts'
import { tikTokGiftImageUrl } from '../../../chat/tiktok/gift-pictures.ts'
import { mediaTypes } from '../../../stream/overlay-projects/overlay-studio-asset.ts'
import { pictureKind } from '../../../stream/overlay-projects/picture-kind.ts'
import { checkPictureSize } from '../../../stream/overlay-projects/picture-size.ts'
import { OUTSIDE_PICTURE } from '../graphics-messages.ts'

/** As large as a picture of the creator's own alerts may be. */
const LARGEST = 50 * 1024 * 1024
const LOAD_LIMIT = 10_000

/** Emotes and gifts lie on the platforms' own hosts. */
function trustedAddress(asked: string | null): string | undefined {
  return (
    emotePictureUrl('twitch', asked) ?? emotePictureUrl('tiktok', asked) ?? (tikTokGiftImageUrl(asked) || undefined)
  )
}

async function load(address: string): Promise<OverlayAnswer> {
  const answer = await fetch(address, { redirect: 'error', signal: AbortSignal.timeout(LOAD_LIMIT) })
  if (!answer.ok) return notFound
  const body = await boundedBytes(answer, LARGEST, () => new Error('This picture is too large.'))
  const kind = pictureKind(body)
  if (!kind) return notFound
  checkPictureSize(body)
  return { type: mediaTypes[kind], headers: { 'cache-control': 'max-age=86400' }, body }
}

/** Hands the platforms' pictures on to a broadcast's pages, which reach nothing but this computer. */
export function serveOutsidePictures(server: Pick<OverlayRouter, 'get'>): void {
  server.get(OUTSIDE_PICTURE, ({ query, source }) => {
    const address = trustedAddress(query.get('address'))
    return source.run && address ? load(address).catch(() => notFound) : notFound
  })
}

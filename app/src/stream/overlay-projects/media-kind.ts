import type { mediaTypes } from './overlay-studio-asset.ts'
import { pictureKind } from './picture-kind.ts'

/** How many of a file's first bytes tell what it holds. */
export const MEDIA_HEAD_BYTES = 64

/** Pictures and older videos lie in the same container as MP4, under other brands. */
const MP4 = /^[\s\S]{4}ftyp(?!qt |hei|hev|mif1|msf1|avi[fs]|crx )/
const WEBM = /^\x1aE\xdf\xa3[\s\S]*webm/

/** What a file really holds, whatever its name says; nothing when browser sources can't show it. */
export function mediaKind(head: Uint8Array): keyof typeof mediaTypes | undefined {
  const start = String.fromCharCode(...head.subarray(0, MEDIA_HEAD_BYTES))
  if (MP4.test(start)) return 'mp4'
  return WEBM.test(start) ? 'webm' : pictureKind(head)
}

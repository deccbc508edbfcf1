import { pictureKind } from '../../stream/overlay-projects/picture-kind.ts'

export type MediaFamily = 'audio' | 'image' | 'video'

const mediaTypes: Readonly<Record<string, `${MediaFamily}/${string}`>> = {
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.gif': 'image/gif',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
}

/** The media type for a file extension with its dot, in any letter case. */
export function assetMime(extension: string): string {
  return mediaTypes[extension.toLowerCase()] ?? 'application/octet-stream'
}

/** With its dot, in lower case; empty when the name has none. */
export function extensionOf(fileName: string): string {
  return /\.[^./\\]+$/.exec(fileName)?.[0].toLowerCase() ?? ''
}

/** How many of a file's first bytes tell what it holds. */
export const MEDIA_HEAD_BYTES = 4096

const signatures: readonly [MediaFamily, RegExp][] = [
  // Some programs pad a song with silence before its first frame.
  ['audio', /^\0*(?:ID3|\xff[\xe2-\xff])/],
  ['audio', /^(?:RIFF|RF64)[\s\S]{4}WAVE/],
  ['audio', /^OggS/],
  ['video', /^[\s\S]{4}(?:ftyp|moov|mdat|free|skip|wide)/],
  ['video', /^\x1aE\xdf\xa3/],
]

/** What a file really holds, whatever its name says. */
export function mediaFamilyOf(head: Uint8Array): MediaFamily | undefined {
  if (pictureKind(head)) return 'image'
  const start = Array.from(head, (byte) => String.fromCharCode(byte)).join('')
  return signatures.find(([, signature]) => signature.test(start))?.[0]
}

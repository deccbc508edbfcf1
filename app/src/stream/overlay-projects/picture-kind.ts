export type PictureExtension = 'gif' | 'png' | 'jpg' | 'webp'

const signatures: readonly [PictureExtension, RegExp][] = [
  ['gif', /^GIF8[79]a/],
  ['png', /^\x89PNG\r\n\x1a\n/],
  ['jpg', /^\xff\xd8\xff/],
  ['webp', /^RIFF[\s\S]{4}WEBP/],
]

/** What a file really holds, whatever its name says; nothing when it is none of these pictures. */
export function pictureKind(bytes: Uint8Array): PictureExtension | undefined {
  const start = String.fromCharCode(...bytes.subarray(0, 12))
  return signatures.find(([, signature]) => signature.test(start))?.[0]
}

/** An encoder's stream, tag by tag, for tests of whatever carries it. */

type Kind = 'metadata' | 'video-config' | 'video' | 'keyframe' | 'audio-config' | 'audio'

const types: Record<Kind, number> = {
  metadata: 18,
  'video-config': 9,
  video: 9,
  keyframe: 9,
  'audio-config': 8,
  audio: 8,
}

const heads: Record<Kind, number[]> = {
  metadata: [],
  'video-config': [0x17, 0, 0, 0, 0],
  video: [0x27, 1, 0, 0, 0],
  keyframe: [0x17, 1, 0, 0, 0],
  'audio-config': [0xaf, 0],
  audio: [0xaf, 1],
}

export const flvHeader = Buffer.from('FLV\x01\x05\x00\x00\x00\x09\x00\x00\x00\x00', 'latin1')

/** `later` is how long after it was decoded a picture is shown. */
export function flvTag(kind: Kind, at = 0, { body = Buffer.alloc(4), later = 0 } = {}): Buffer {
  const head = Buffer.from(heads[kind])
  if (later) head.writeIntBE(later, 2, 3)
  const size = head.length + body.length
  const tag = Buffer.alloc(11 + size + 4)
  tag[0] = types[kind]
  tag.writeUIntBE(size, 1, 3)
  tag.writeUIntBE(at & 0xffffff, 4, 3)
  tag[7] = at >>> 24
  head.copy(tag, 11)
  body.copy(tag, 11 + head.length)
  tag.writeUInt32BE(11 + size, 11 + size)
  return tag
}

export const flvStart = Buffer.concat([flvHeader, flvTag('video-config'), flvTag('audio-config')])

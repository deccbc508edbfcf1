/** One piece of an encoder's FLV stream, as each destination of its canvas receives it. */
export interface BroadcastEncodedPacket {
  readonly info: EncodedPacketInfo
  readonly byteLength: number
  /** Fresh bytes on every call, which the caller may keep or change. */
  copy(): Uint8Array
}

export interface EncodedPacketInfo {
  /** The encoder that it came from; a destination takes packets of one encoder only. */
  readonly groupKey: string
  /** 0, 1, 2 and on. */
  readonly sequence: number
  readonly kind: 'header' | 'metadata' | 'video-config' | 'video' | 'video-end' | 'audio-config' | 'audio'
  readonly dtsMs: number
  readonly ptsMs: number
  readonly keyframe: boolean
}

/** Where an encoder's packets go. */
export interface EncodedDestination {
  readonly id: string
  readonly groupKey: string
  /** Takes the packet at once or refuses it. Whatever fails in here is the destination's own affair: it never throws. */
  enqueue(packet: BroadcastEncodedPacket): boolean
}

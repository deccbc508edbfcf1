import type { EncodedPacketInfo } from '../../shared/encoded-packet.ts'

/** In the order in which a stream begins with them. */
const KINDS = ['header', 'metadata', 'video-config', 'audio-config'] as const

/** What a new connection must hear before its first picture: the latest of each kind. */
export class StartPackets {
  readonly #latest = new Map<EncodedPacketInfo['kind'], Uint8Array>()

  keep(kind: EncodedPacketInfo['kind'], bytes: Uint8Array): void {
    if ((KINDS as readonly string[]).includes(kind)) this.#latest.set(kind, bytes)
  }

  get all(): Uint8Array[] {
    return KINDS.flatMap((kind) => this.#latest.get(kind) ?? [])
  }
}

/** Whether a packet reaches a connection that still waits for a whole picture. */
export function passesBeforeKeyframe({ kind, keyframe }: EncodedPacketInfo): boolean {
  return kind === 'video' ? keyframe : ['metadata', 'video-config', 'audio-config'].includes(kind)
}

/** A stream is sent in up to two formats at once, each a canvas of its own. */
export const broadcastCanvases = ['landscape', 'portrait'] as const
export type BroadcastCanvas = (typeof broadcastCanvases)[number]

export interface CanvasSize {
  readonly width: number
  readonly height: number
}

/** So many outputs can be saved, and so many can run at once. */
export const MAX_BROADCAST_OUTPUTS = 6

export function isBroadcastCanvas(value: unknown): value is BroadcastCanvas {
  return (broadcastCanvases as readonly unknown[]).includes(value)
}

/** What one canvas is encoded to. */
export interface BroadcastVideoProfile {
  width: number
  height: number
  fps: 30 | 60
  videoKbps: number
  audioKbps: number
  quality: 'speed' | 'balanced' | 'quality'
}

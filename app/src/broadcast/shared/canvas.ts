/** A stream is sent in up to two formats at once, each a canvas of its own. */
export const broadcastCanvases = ['landscape', 'portrait'] as const
export type BroadcastCanvas = (typeof broadcastCanvases)[number]

export interface CanvasSize {
  readonly width: number
  readonly height: number
}

/** In pixels, before a creator's own video settings make them smaller. */
export const canvasSizes: Readonly<Record<BroadcastCanvas, CanvasSize>> = {
  landscape: { width: 1920, height: 1080 },
  portrait: { width: 1080, height: 1920 },
}

/** Whether a picture holds both canvases, side by side. */
export function holdsBothCanvases({ width, height }: CanvasSize): boolean {
  const { landscape, portrait } = canvasSizes
  return width === landscape.width + portrait.width && height === portrait.height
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

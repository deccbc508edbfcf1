import { BACKGROUND_PAGE, FOREGROUND_PAGE } from '../../stream/overlay-widgets/browser-source.ts'
import { ALERTS_PAGE } from '../../support/alerts/browser-source.ts'
import type { BroadcastCanvas } from '../shared/canvas.ts'

/** The overlay pages of a project, from back to front. Cameras and screens stand between the first two. */
export const graphicsPlanes = {
  backdrop: BACKGROUND_PAGE,
  foreground: FOREGROUND_PAGE,
  alerts: ALERTS_PAGE,
} as const
export type GraphicsPlane = keyof typeof graphicsPlanes

/** A page that is drawn from the frozen copy of this run, and from nothing else. */
export interface PreparedPage {
  url: string
  runId: string
}

/** The overlay pages of one scene on one canvas. */
export interface FrozenGraphics extends Record<GraphicsPlane, PreparedPage> {
  sceneId: string
  format: BroadcastCanvas
}

const RUN_ID = /^[0-9a-f-]{36}$/

export function isRunId(value: unknown): value is string {
  return typeof value === 'string' && RUN_ID.test(value)
}

/** The address as a URL when it is the overlay server's on this computer, without a login. */
export function localGraphicsAddress(address: string): URL | undefined {
  const url = URL.parse(address)
  const local = url?.protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(url.hostname)
  return url && local && !url.username && !url.password ? url : undefined
}

export function preparedPageAddress(
  origin: string,
  plane: GraphicsPlane,
  { sceneId, format }: Pick<FrozenGraphics, 'sceneId' | 'format'>,
): string {
  return `${origin}${graphicsPlanes[plane]}${encodeURIComponent(sceneId)}?format=${format}&embedded=1`
}

/** The address that a frame may load; refuses any other page than this one. */
export function checkedPageAddress(graphics: FrozenGraphics, plane: GraphicsPlane): URL {
  const { url: address, runId } = graphics[plane]
  const url = localGraphicsAddress(address)
  if (!runId || !url || url.href !== preparedPageAddress(url.origin, plane, graphics))
    throw new Error('Use prepared local Tavrin output graphics.')
  return url
}

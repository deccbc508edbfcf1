import { isRecord } from '../../base/core/normalize.ts'
import { boxFields, hasNumbers, isDeviceId, isInsideCanvas, isShare, type LayerBox, layerName } from './layer-rules.ts'

/** A camera or a display that a broadcast draws into one format of a project. The first of a list is on top. */
export interface BroadcastCaptureLayer extends LayerBox {
  id: string
  name: string
  kind: 'camera' | 'display'
  /** Null until the creator has chosen one. */
  deviceId: string | null
  visible: boolean
  locked: boolean
}

export const MOST_CAPTURE_LAYERS = 16
const ID = /^capture-[A-Za-z0-9-]{1,80}$/

function normalizeLayer(entry: unknown, known: ReadonlySet<string>): BroadcastCaptureLayer {
  if (!isRecord(entry)) throw new Error('Invalid broadcast layer.')
  const { id, kind, deviceId, visible, locked } = entry
  if (typeof id !== 'string' || !ID.test(id) || known.has(id) || (kind !== 'camera' && kind !== 'display'))
    throw new Error('Invalid broadcast layer.')
  if (deviceId !== null && !isDeviceId(deviceId)) throw new Error('Invalid capture device.')
  const name = layerName(entry.name)
  if (!name) throw new Error('Choose a layer name up to 60 characters.')
  if (!hasNumbers(entry, boxFields)) throw new Error('Invalid layer placement.')
  const { xPercent, yPercent, widthPercent, heightPercent, opacity } = entry
  const box = { xPercent, yPercent, widthPercent, heightPercent, opacity }
  if (!isInsideCanvas(box) || !isShare(opacity) || typeof visible !== 'boolean' || typeof locked !== 'boolean')
    throw new Error('Keep the layer inside the canvas.')
  return { id, name, kind, deviceId, ...box, visible, locked }
}

/** The layers of one format, as new records. Throws a sentence for the creator at the first that isn't right. */
export function normalizeBroadcastLayers(value: unknown): BroadcastCaptureLayer[] {
  if (value === undefined) return []
  if (!Array.isArray(value) || value.length > MOST_CAPTURE_LAYERS)
    throw new Error('Choose no more than 16 custom capture layers.')
  const known = new Set<string>()
  return value.map((entry) => {
    const layer = normalizeLayer(entry, known)
    known.add(layer.id)
    return layer
  })
}

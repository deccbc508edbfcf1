import { boundedNumber, isRecord, label, list } from '../../base/core/normalize.ts'
import type { OverlayStudioFormatLayout } from '../overlay-projects/overlay-project.ts'
import type { CanvasBox } from './canvas-box.ts'

/** A video that a broadcast plays as a part of the scene. What else its record holds is its own feature's. */
export interface SceneMedia extends Required<CanvasBox> {
  id: string
  name: string
  visible: boolean
  locked: boolean
  /** It lies over cameras and screens. */
  overCapture: boolean
}

const MOST = 100

/** From back to front. Sound has its place among them, but none on the canvas. */
export function sceneMediaOf({ mediaLayers }: OverlayStudioFormatLayout): SceneMedia[] {
  const media = list(mediaLayers, MOST, (entry) => {
    if (!isRecord(entry) || typeof entry.id !== 'string' || entry.kind === 'audio') return undefined
    const percent = (value: unknown, least: number, usual: number) => boundedNumber(value, least, 100, usual)
    return {
      id: entry.id,
      name: label(entry.name, 120) || 'Scene media',
      visible: entry.visible !== false,
      locked: entry.locked === true,
      overCapture: entry.plane === 'over-capture',
      xPercent: percent(entry.xPercent, 0, 50),
      yPercent: percent(entry.yPercent, 0, 50),
      widthPercent: percent(entry.widthPercent, 0.01, 100),
      heightPercent: percent(entry.heightPercent, 0.01, 100),
    }
  })
  // A broadcast has the topmost first.
  return media.toReversed().toSorted((one, other) => Number(one.overCapture) - Number(other.overCapture))
}

/** The layout's media with these fields in one of them. */
export function withSceneMedia(
  { mediaLayers }: OverlayStudioFormatLayout,
  id: string,
  fields: object,
): Partial<OverlayStudioFormatLayout> {
  const known = Array.isArray(mediaLayers) ? mediaLayers : []
  return { mediaLayers: known.map((entry) => (isRecord(entry) && entry.id === id ? { ...entry, ...fields } : entry)) }
}

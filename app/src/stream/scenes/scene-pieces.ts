import type { OverlayStudioCanvasFormat } from '../overlay-projects/widget-placement.ts'

/** In percent of the canvas: the box's horizontal centre, its top edge and its width. */
export interface SceneKitPlacement {
  x: number
  y: number
  w: number
  /** In degrees; absent for an upright piece. */
  rotation?: number
  /** Not shown in this format. */
  hidden?: true
}

export interface ScenePiece {
  name: string
  /** Where a new one stands. */
  layout: Record<OverlayStudioCanvasFormat, SceneKitPlacement>
  /** The drawing's height divided by its width. Lights and text follow from what they hold. */
  aspect?: number
}

/** Everything that a creator can decorate a project with. */
export const scenePieces = {
  lights: {
    name: 'String lights',
    layout: { landscape: { x: 50, y: 0, w: 100 }, portrait: { x: 50, y: 0, w: 100 } },
  },
  border: {
    name: 'Winter border',
    layout: { landscape: { x: 50, y: 0, w: 100 }, portrait: { x: 50, y: 0, w: 100 } },
    aspect: 1080 / 1920,
  },
  'camera-frame': {
    name: 'Camera frame',
    layout: { landscape: { x: 85, y: 11, w: 29 }, portrait: { x: 50, y: 47, w: 74 } },
    aspect: 416 / 556,
  },
  presents: {
    name: 'Presents',
    layout: { landscape: { x: 8, y: 78, w: 12 }, portrait: { x: 16, y: 85, w: 24 } },
    aspect: 260 / 320,
  },
  cocoa: {
    name: 'Hot cocoa',
    layout: { landscape: { x: 21, y: 81, w: 9 }, portrait: { x: 38, y: 87, w: 18 } },
    aspect: 260 / 280,
  },
  cookies: {
    name: 'Plate of cookies',
    layout: { landscape: { x: 33, y: 82, w: 11 }, portrait: { x: 60, y: 88, w: 22 } },
    aspect: 250 / 340,
  },
  'candy-cane': {
    name: 'Candy cane',
    layout: { landscape: { x: 74, y: 77, w: 8 }, portrait: { x: 14, y: 71, w: 16 } },
    aspect: 260 / 200,
  },
  lantern: {
    name: 'Lantern',
    layout: { landscape: { x: 82, y: 74, w: 8 }, portrait: { x: 86, y: 66, w: 16 } },
    aspect: 270 / 180,
  },
  penguin: {
    name: 'Penguin',
    layout: { landscape: { x: 92, y: 76, w: 10 }, portrait: { x: 84, y: 83, w: 22 } },
    aspect: 260 / 220,
  },
  text: {
    name: 'Text',
    layout: { landscape: { x: 50, y: 4, w: 40 }, portrait: { x: 50, y: 9, w: 80 } },
  },
} as const satisfies Record<string, ScenePiece>

export type SceneKitKind = keyof typeof scenePieces

/** In the order in which they are offered. */
export const sceneKitKinds = Object.keys(scenePieces) as SceneKitKind[]

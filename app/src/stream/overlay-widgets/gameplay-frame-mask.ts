import type { OverlayStudioWidgetId } from '../overlay-projects/widget-placement.ts'

interface Box {
  id: OverlayStudioWidgetId
  xPercent: number
  yPercent: number
  widthPercent: number
  heightPercent?: number
  opacity?: number
}

/** Height by width, where a box has no height of its own. */
const SHAPES = { gameplay: 9 / 16, camera: 3 / 4 }
/** The edge around everything, so that the frame's glow stays outside its box. */
const AROUND = '-10000% -10000%, 10000% -10000%, 10000% 10000%, -10000% 10000%, -10000% -10000%'

/**
 * The clip path that cuts the camera out of the frame around the game, which lies behind it. Empty when there is nothing
 * to cut. `aspect` is the canvas's height by its width.
 */
export function gameplayFrameMask(placements: readonly Box[], aspect: number): string {
  const find = (id: Box['id']) => placements.find((placement) => placement.id === id)
  const [gameplay, camera] = [find('gameplay'), find('camera')]
  if (!gameplay || !camera || camera.opacity === 0 || gameplay.widthPercent <= 0) return ''
  const heightOf = ({ heightPercent, widthPercent }: Box, shape: number) =>
    heightPercent === undefined ? widthPercent * shape : heightPercent * aspect
  const width = gameplay.widthPercent
  const height = heightOf(gameplay, SHAPES.gameplay)
  const cameraHeight = heightOf(camera, SHAPES.camera)
  if (height <= 0 || cameraHeight <= 0) return ''

  const left = gameplay.xPercent - width / 2
  const top = gameplay.yPercent * aspect - height / 2
  const x = ((camera.xPercent - camera.widthPercent / 2 - left) / width) * 100
  const y = ((camera.yPercent * aspect - cameraHeight / 2 - top) / height) * 100
  const right = x + (camera.widthPercent / width) * 100
  const bottom = y + (cameraHeight / height) * 100
  const hole = [
    [x, y],
    [right, y],
    [right, bottom],
    [x, bottom],
    [x, y],
  ]
  return `polygon(evenodd, ${AROUND}, ${hole.map(([across, down]) => `${across}% ${down}%`).join(', ')}, -10000% -10000%)`
}

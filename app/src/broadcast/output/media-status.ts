/** How far a file of the scene on air has played. */
export interface SceneMediaStatus {
  /** The media layers that it is seen or heard through. */
  ids: string[]
  playing: boolean
  ended: boolean
  /** In seconds. */
  position: number
  duration: number | null
}

export const mediaActions = ['play', 'pause', 'restart'] as const
export type MediaAction = (typeof mediaActions)[number]

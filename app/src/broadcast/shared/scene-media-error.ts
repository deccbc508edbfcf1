/** What is said wherever a picture, a film or a song of a scene turns out to be none. */
export const SCENE_MEDIA_BROKEN = 'A scene media file could not be decoded.'

export function isSceneMediaBroken(error: unknown): boolean {
  return error instanceof Error && error.message.includes(SCENE_MEDIA_BROKEN)
}

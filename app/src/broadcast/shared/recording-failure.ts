/** Why a recording came to nothing, or ended before its time. */
const sentences = {
  source:
    'The sources of this recording could not be opened. Check your camera, screen and sound, and close heavy apps, then record again.',
  media:
    'A picture, video or sound of this scene can not be opened. Choose another file, or remove it from the scene, then record again.',
  overloaded: 'Your computer could not keep up, so the recording stopped. Close heavy apps or lower the frame rate.',
  device:
    'A camera, screen or sound of this recording stopped, so the recording did too. Check that all are connected, then record again.',
  sound: 'The sound stopped, so the recording did too. Check the Audio Mixer, then record again.',
  'disk-full': "This computer's disk is full. Free some space, then record again.",
  folder: 'The recordings folder could not be written. Check that Tavrin may write to your Videos folder.',
  'folder-moved':
    'The recordings folder was moved or deleted during this recording, so it could not be completed. Look for it where the folder is now, then record again.',
  encoder: 'The encoder stopped, so the recording did too. Verify it again in Output settings, then record again.',
  file: 'The recording could not be completed. Record again; if it stays so, verify your encoder in Output settings.',
} as const

/**
 * Taken from the table's keys, so a reason can't be added without its sentence, and a misspelt one
 * doesn't compile.
 */
export type BroadcastRecordingFailure = keyof typeof sentences
/**
 * `Object.keys` is typed as plain strings, hence the cast; it holds because the table is a literal
 * with exactly these keys. The list keeps the table's order and can't be changed at run time.
 */
export const broadcastRecordingFailures = Object.freeze(Object.keys(sentences) as BroadcastRecordingFailure[])

const kept = 'What was recorded until then is in your recordings folder.'

/** What the creator reads about a recording that didn't become what they asked for. */
export function broadcastRecordingMessage(failure: BroadcastRecordingFailure, output?: string): string {
  // An empty `output` counts as no file. The path itself isn't put into the text: 'disk-full' with
  // a file gives the disk sentence, a space and `kept`, without one the disk sentence alone.
  return output ? `${sentences[failure]} ${kept}` : sentences[failure]
}

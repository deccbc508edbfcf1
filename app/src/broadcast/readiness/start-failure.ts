/*
 * Sorts the errors of a failed start into a fixed set of reasons and holds the sentence shown for
 * each. broadcastStartFailure searches the error's text for known fragments and returns the stage,
 * the reason and, for a missing device, its source. broadcastStartMessage later turns that reason
 * into words. The match rests on wording alone, so a refusal that is reworded where it is thrown
 * must be reworded in the fragments too, or it falls back to "unknown".
 */
import { type MissingBroadcastSource, unavailableSourceFromError } from '../devices/missing-source.ts'
import { SCENE_MEDIA_BROKEN } from '../shared/scene-media-error.ts'
import { DESKTOP_SOUND_UNAVAILABLE } from '../shared/sound.ts'

/** How far a preview, a recording or a stream came before it failed to start. */
export const broadcastStartStages = ['stop-preview', 'prepare-scenes', 'prepare-graphics', 'start-request'] as const
/**
 * Derived from the list above, so the stages that exist at run time and the type can't drift
 * apart.
 */
export type BroadcastStartStage = (typeof broadcastStartStages)[number]

/** Why the files of a scene can't be copied for an output. Each is told as it stands. */
export const graphicsRefusals = {
  'file-unavailable': 'A selected media file is unavailable. Reimport it before preparing output.',
  'file-invalid': 'Saved media references are invalid. Reopen the project before preparing output.',
  'files-too-many': 'Too many media files for this prepared output.',
  'files-too-large': 'Prepared media exceeds the local output snapshot limit.',
} as const

/**
 * The keys of this table are the reasons themselves. A new one also needs an entry in fixesOf of
 * ready-item.ts, unless it is excluded there like "unknown" and "computer-busy", and a fragment
 * below if an error's text is to lead to it. The four graphics refusals are shown word for word as
 * they are thrown, so they serve as message and as fragment.
 */
const sentences = {
  ...graphicsRefusals,
  'source-unavailable':
    'A camera, screen or sound that you chose is not there. Refresh the devices, then connect it or choose another.',
  'source-placement': 'A camera or screen of this scene has no place inside the canvas. Move it inside in the scene.',
  'sound-duplicate': 'Viewers would hear the same sound twice. Keep either desktop sound or app audio.',
  'sound-fullscreen':
    'Desktop sound does not go with the automatic fullscreen capture. Use the fullscreen app audio instead.',
  'sound-display':
    'Windows desktop sound could not be captured on this computer. Add a screen capture layer, or use your microphone instead.',
  'sound-limit': 'Up to four different audio inputs can be used at once. Remove one in the Audio Mixer.',
  'media-unavailable':
    'A video or sound of this scene is no longer saved. Choose it again, or remove it from the scene.',
  'media-broken':
    'A picture, video or sound of this scene can not be opened. Choose another file, or remove it from the scene.',
  'media-settings':
    'The videos and sounds of this scene do not fit together. Give the same file the same settings on both canvases, and use fewer of them.',
  'route-orientation': 'An output is turned on for the other canvas. Use the Dual canvas, or turn that output off.',
  'route-missing': 'No destination is turned on for this canvas. Turn one on in Output settings.',
  'route-duplicate':
    'Two outputs send to the same server with the same key, and a platform takes only one of them. Turn one off, or give it a key of its own.',
  'platform-bitrate': 'Kick takes 1,000 to 8,000 Kbps of video. Change the bitrate of this canvas in Output settings.',
  'platform-resolution': 'Kick takes pictures up to 1920 × 1080. Move Kick to the landscape canvas in Output settings.',
  'platform-server':
    'The Kick server is missing its /app path. Copy the whole address from your Kick dashboard into Output settings.',
  'disk-full': "This computer's disk is full, so nothing could be made ready. Free some space, then start again.",
  'computer-busy': 'Your computer did not get this scene open. Close heavy apps, then try again.',
  unknown:
    'The start was not confirmed. Check your sources and outputs, then try again. If it stays so, copy the stream report for support.',
} as const

export type BroadcastStartReason = keyof typeof sentences
/**
 * Object.keys is typed as plain strings, hence the cast. The order is that of the table, with the
 * graphics refusals in front, and the freeze keeps callers from changing the shared list.
 */
export const broadcastStartReasons = Object.freeze(Object.keys(sentences) as BroadcastStartReason[])

/** Why something didn't start, without a word of the error that said so. */
export interface BroadcastStartFailure {
  /**
   * Set by the caller and passed through; neither the reason nor the message depends on it.
   */
  stage: BroadcastStartStage
  reason: BroadcastStartReason
  /** Where a camera, a screen or a sound is missing. */
  source?: MissingBroadcastSource
}

/** Parts of the sentences with which a start is refused. They arrive with the request's name in front of them. */
const startReasonFragments: readonly (readonly [fragment: string, reason: BroadcastStartReason])[] = [
  ['A selected capture device is unavailable', 'source-unavailable'],
  ['Refresh the capture device list', 'source-unavailable'],
  ['Keep selected camera and gameplay boxes inside the canvas', 'source-placement'],
  ['Add a placement for the selected capture source', 'source-placement'],
  ['Keep the layer inside the canvas', 'source-placement'],
  ['avoid capturing the same audio twice', 'sound-duplicate'],
  ['Add an automatic fullscreen capture layer', 'sound-fullscreen'],
  ['instead of desktop sound with automatic capture', 'sound-fullscreen'],
  [DESKTOP_SOUND_UNAVAILABLE, 'sound-display'],
  ['Choose up to four distinct audio inputs', 'sound-limit'],
  ['A saved scene media file is unavailable', 'media-unavailable'],
  ['Choose a saved audio or video file', 'media-settings'],
  ['Check the media placement and volume', 'media-settings'],
  ['Check the media playback settings', 'media-settings'],
  ['Keep media inside the canvas', 'media-settings'],
  ['Choose no more than eight scene media layers', 'media-settings'],
  ['Choose no more than four scene videos', 'media-settings'],
  ['Choose a media name', 'media-settings'],
  ['Use matching playback and Sound settings', 'media-settings'],
  [SCENE_MEDIA_BROKEN, 'media-broken'],
  ...(Object.entries(graphicsRefusals) as [keyof typeof graphicsRefusals, string][]).map(
    ([reason, sentence]) => [sentence, reason] as const,
  ),
  ['Select Dual canvas to use outputs with different orientations.', 'route-orientation'],
  ['Enable at least one destination for this canvas.', 'route-missing'],
  ['Use a distinct stream endpoint for each output.', 'route-duplicate'],
  ['Kick requires 1,000–8,000 Kbps video.', 'platform-bitrate'],
  ['Kick standard ingest supports up to 1920 × 1080.', 'platform-resolution'],
  ['Kick server URL is missing its /app path', 'platform-server'],
  ["This computer's disk is full", 'disk-full'],
  ['did not become ready in time', 'computer-busy'],
  ['Frozen graphics did not confirm readiness', 'computer-busy'],
  ['The window of this output stopped working', 'computer-busy'],
]

/** What an error says about a start that failed. */
export function broadcastStartFailure(stage: BroadcastStartStage, error: unknown): BroadcastStartFailure {
  // Something thrown that isn't an Error has no text to search and so ends as "unknown".
  const text = error instanceof Error ? String(error.message) : ''
  // The search is for a part of the text, since the request's name may stand in front: "start:
  // Choose up to four distinct audio inputs." gives "sound-limit". Case and punctuation have to
  // agree, down to the long dash in "1,000–8,000". If several fragments occur in one text, the
  // earliest in the list wins.
  const reason = startReasonFragments.find(([fragment]) => text.includes(fragment))?.[1] ?? 'unknown'
  // Other reasons don't look for a source, even if the error could name one.
  const source = reason === 'source-unavailable' ? unavailableSourceFromError(error) : undefined
  // The key is left out rather than set to undefined when no source is known. readyItem then drops
  // "review-source" and offers "recheck" if nothing else remains.
  return { stage, reason, ...(source && { source }) }
}

/**
 * Each reason has a sentence, "unknown" included, so this needs no fallback. Source and stage
 * don't alter the wording.
 */
export function broadcastStartMessage({ reason }: BroadcastStartFailure): string {
  return sentences[reason]
}

import type { MissingBroadcastSource } from '../devices/missing-source.ts'
import { broadcastSoundFixes, fixesOfConflict } from '../devices/sound-fix.ts'
import type { BroadcastSoundConflict } from '../devices/sound-rules.ts'
import { type BroadcastStartFailure, type BroadcastStartReason, broadcastStartMessage } from './start-failure.ts'

/** Everything that a button of the list can mend, with what the button says. */
const fixes = {
  'review-source': 'Review unavailable source',
  'edit-scene': 'Edit scene layout',
  ...broadcastSoundFixes,
  'add-screen-capture': 'Add screen capture',
  recheck: 'Check again',
  'review-sound': 'Open Audio Mixer',
  'edit-media': 'Review scene media',
  'choose-dual': 'Use Dual canvas',
  'output-settings': 'Open Output settings',
} as const
export type BroadcastReadyFix = keyof typeof fixes

export interface BroadcastReadyAction {
  fix: BroadcastReadyFix
  label: string
}

/** One thing that keeps a stream from starting, and how it is mended. */
export interface BroadcastReadyItem {
  reason: Exclude<BroadcastStartReason, 'unknown' | 'computer-busy'>
  message: string
  actions: BroadcastReadyAction[]
  source?: MissingBroadcastSource
}

const fixesOf: Readonly<Record<BroadcastReadyItem['reason'], readonly BroadcastReadyFix[]>> = {
  'source-unavailable': ['review-source'],
  'source-placement': ['edit-scene'],
  'sound-duplicate': fixesOfConflict['sound-duplicate'],
  'sound-fullscreen': fixesOfConflict['sound-fullscreen'],
  'sound-display': ['use-microphone', 'add-screen-capture', 'recheck'],
  'sound-limit': ['review-sound'],
  // A picture of the project, or one of its films.
  'file-unavailable': ['edit-scene', 'edit-media'],
  'file-invalid': ['recheck'],
  'files-too-many': ['edit-scene'],
  'files-too-large': ['edit-scene'],
  'media-unavailable': ['edit-media'],
  'media-broken': ['edit-scene', 'edit-media'],
  'media-settings': ['edit-media'],
  'route-orientation': ['choose-dual', 'output-settings'],
  'route-missing': ['output-settings'],
  'route-duplicate': ['output-settings'],
  'platform-bitrate': ['output-settings'],
  'platform-resolution': ['output-settings'],
  'platform-server': ['output-settings'],
  'disk-full': ['recheck'],
}

const fullscreenLayerMissing =
  'Fullscreen app audio needs an automatic fullscreen capture layer. Remove that audio, or add the automatic fullscreen layer.'

/** A failure as an entry of the list; null where nothing in the studio mends it, so that the next press is free. */
export function readyItem(
  { reason, source, ...failure }: BroadcastStartFailure,
  conflict?: BroadcastSoundConflict,
): BroadcastReadyItem | null {
  if (reason === 'unknown' || reason === 'computer-busy') return null
  const withoutLayer = conflict === 'fullscreen-audio-layer'
  const known = withoutLayer ? fixesOfConflict[conflict] : fixesOf[reason]
  // Nobody can be led to a source without knowing where it is.
  const possible = known.filter((fix) => fix !== 'review-source' || source)
  const offered = possible.length > 0 ? possible : (['recheck'] as const)
  return {
    reason,
    message: withoutLayer ? fullscreenLayerMissing : broadcastStartMessage({ ...failure, reason }),
    actions: offered.map(actionOf),
    ...(source && { source }),
  }
}

const actionOf = (fix: BroadcastReadyFix): BroadcastReadyAction => ({ fix, label: fixes[fix] })

/** A failure of a real start. It stays in the list until it is mended or looked at again. */
export function broadcastReadyFailureItem(failure: BroadcastStartFailure): BroadcastReadyItem | null {
  const item = readyItem(failure)
  if (!item || item.actions.some(({ fix }) => fix === 'recheck')) return item
  return { ...item, actions: [...item.actions, actionOf('recheck')] }
}

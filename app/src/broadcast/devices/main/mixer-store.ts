/*
 * Ties a creator's Audio Mixer settings to a JSON file below the user data folder, one folder per
 * creator id, and hands the inherited record the same validator for reading and for validating.
 */
import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { RevisedRecord } from '../../shared/main/index.ts'
import { type BroadcastMixerState, emptyBroadcastMixer, validateBroadcastMixer } from '../mixer.ts'

/** Readable, as earlier releases named it. A star may stand in no file name on Windows. */
function folderOf(creatorId: string): string {
  // encodeURIComponent leaves a star as it is, hence the second step: "a/b*" becomes
  // "creator-a%2Fb%2A", a single folder name.
  return `creator-${encodeURIComponent(creatorId).replaceAll('*', '%2A')}`
}

/** One creator's mix. */
export class BroadcastMixerStore extends RevisedRecord<BroadcastMixerState> {
  constructor({ files, profile }: Pick<Core, 'files' | 'profile'>, creatorId: string) {
    super(files, {
      path: join(profile.userData, 'broadcast-mixer', folderOf(creatorId), 'broadcast-mixer.json'),
      largest: 32_768,
      empty: emptyBroadcastMixer,
      validate: validateBroadcastMixer,
      read: validateBroadcastMixer,
      texts: {
        unreadable: 'Audio Mixer settings could not be read. Saved data was preserved.',
        changed: 'Audio Mixer changed in another window. Reload its settings before saving.',
      },
    })
  }
}

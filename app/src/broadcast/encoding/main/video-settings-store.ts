/*
 * Keeps each creator's video settings in a JSON file in a folder of their own, and leaves reading,
 * saving and revisions to RevisedRecord.
 */
import { join } from 'node:path'
import { type Core, creatorFileName } from '../../../base/core/main/index.ts'
import { RevisedRecord } from '../../shared/main/index.ts'
import {
  type BroadcastVideoSettings,
  defaultBroadcastVideoSettings,
  readStoredBroadcastVideoSettings,
  storedBroadcastVideoSettings,
  validateBroadcastVideoSettings,
} from '../video-settings.ts'

/** One creator's video settings. */
export class BroadcastVideoSettingsStore extends RevisedRecord<BroadcastVideoSettings> {
  /**
   * What is read and what is stored go through a pair of functions that belong together, because
   * the file writes a software encoder under another field than the settings in memory do. Change
   * one only with the other.
   */
  constructor({ files, profile }: Pick<Core, 'files' | 'profile'>, creatorId: string) {
    super(files, {
      path: join(profile.userData, 'broadcast-video', creatorFileName(creatorId), 'broadcast-video.json'),
      largest: 8192,
      empty: defaultBroadcastVideoSettings,
      validate: validateBroadcastVideoSettings,
      read: readStoredBroadcastVideoSettings,
      stored: storedBroadcastVideoSettings,
      texts: {
        unreadable: 'Saved video settings could not be read. The file was preserved.',
        changed: 'Video settings changed. Reopen settings before saving.',
      },
    })
  }
}

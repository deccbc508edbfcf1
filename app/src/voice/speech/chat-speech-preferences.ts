/*
 * Stores for each creator whether senders' names are read aloud with their chat. Reading falls
 * back to true, while saving throws when there is no creator or the write fails.
 */
import { flag, record } from '../../base/core/normalize.ts'
import type { PageStorage } from '../../base/core/page-storage.ts'

/**
 * Encoding keeps ids with special characters in one plain key: "a/b" becomes "a%2Fb".
 */
const keyOf = (creatorId: string) => `qiv-chat-speech:${encodeURIComponent(creatorId)}`

/** Whether chat is read with its senders' names; so until the creator says otherwise. */
export function readSenderNames(storage: PageStorage, creatorId: string): boolean {
  return !creatorId || flag(record(storage.read(keyOf(creatorId))).readSenderNames, true)
}

export function saveReadSenderNames(storage: PageStorage, creatorId: string, enabled: boolean): void {
  if (!creatorId) throw new Error('Connect a creator profile before saving chat speech settings.')
  // The storage reports failure by its return value, so it is turned into an error the caller
  // can't overlook.
  if (!storage.write(keyOf(creatorId), { readSenderNames: enabled })) {
    throw new Error('Chat speech settings could not be saved on this computer.')
  }
}

import { type SavedSettings, unpairedSettings } from '../core/saved-settings.ts'

export interface PairedComputer {
  deviceName: string
  creatorId: string
  encryptedToken: string
  /** Pairing by code doesn't tell it. */
  accountDisplayName?: string
}

/** What belongs to the creator rather than to the computer. */
function withoutPersonalFields(saved: SavedSettings): SavedSettings {
  const {
    tiktokDirectHandle: _handle,
    tiktokChatAutoStart: _autoStart,
    chatDeliveryCheckpoints: _checkpoints,
    cachedTavrinName: _name,
    cachedProfileEncrypted: _profile,
    cachedProfileHash: _hash,
    accountDisplayName: _account,
    ...computer
  } = saved
  return computer as SavedSettings
}

/**
 * The record of a computer that a creator has just connected. A creator who comes back finds everything; another one
 * finds the computer's own settings only.
 */
export function pairedSettings(
  before: SavedSettings | undefined,
  computer: PairedComputer,
  newReaderId: string,
): SavedSettings {
  const { previousCreatorId, ...saved } = before ?? unpairedSettings()
  const sameCreator = (saved.creatorId || previousCreatorId) === computer.creatorId
  return {
    mode: 'tavrin',
    desktopReaderId: newReaderId,
    ...(sameCreator ? saved : withoutPersonalFields(saved as SavedSettings)),
    ...computer,
    tiktokSource: 'direct',
  }
}

/** The record after a sign-out. It remembers whose it was, so that only that creator finds it as it was left. */
export function signedOutSettings(before: SavedSettings = unpairedSettings()): SavedSettings {
  return {
    ...before,
    previousCreatorId: before.creatorId || before.previousCreatorId,
    creatorId: '',
    encryptedToken: '',
    accountDisplayName: '',
  }
}

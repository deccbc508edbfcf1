/**
 * Tells a full disk from other failures by the error's code, and holds the sentences for it; an
 * error without a code doesn't count.
 */
const NO_ROOM = new Set(['ENOSPC', 'EDQUOT', 'EFBIG'])

export const noRoom = "This computer's disk is full, so this could not be saved. Free some space, then try again."
export const diskFull = "This computer's disk is full, so nothing can be saved. Free some space: your stream goes on."
export const roomAgain = "There is room on this computer's disk again."

export function isOutOfRoom(error: unknown): boolean {
  return NO_ROOM.has((error as NodeJS.ErrnoException | undefined)?.code ?? '')
}

import { ExplainedError } from '../explained-error.ts'

const NO_ROOM = new Set(['ENOSPC', 'EDQUOT', 'EFBIG'])

export const noRoom = "This computer's disk is full, so this could not be saved. Free some space, then try again."
const refused =
  "This computer didn't let Tavrin write its files, so this could not be saved. Check that its folder isn't write-protected, then try again."

export function isOutOfRoom(error: unknown): boolean {
  return NO_ROOM.has((error as NodeJS.ErrnoException | undefined)?.code ?? '')
}

/** Whether the computer refused what was asked of its files; anything else is the app's own reason. */
export const isRefused = (error: unknown) => typeof (error as NodeJS.ErrnoException | undefined)?.syscall === 'string'

/** Why a file could not be written, in a sentence for the creator. What a save's own check has thrown stays as it is. */
export function notSaved(error: unknown): unknown {
  const sentence = isOutOfRoom(error) ? noRoom : isRefused(error) && refused
  return sentence ? new ExplainedError(sentence, { cause: error }) : error
}

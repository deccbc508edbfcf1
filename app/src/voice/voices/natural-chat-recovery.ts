import { wait } from '../../base/core/wait.ts'

const PAUSE = 300

export const speechCancelled = 'Speech was cancelled.'

/**
 * Prepares one piece of speech, with a single second try. Only for audio that hasn't begun to play: nothing that was
 * heard is ever said again.
 */
export async function prepareNaturalChatWithRecovery<Audio>(
  prepare: () => Promise<Audio>,
  current: () => boolean,
  onRetry: (failure: unknown) => void,
): Promise<Audio> {
  try {
    return await prepare()
  } catch (failure) {
    if (!current()) throw failure
    onRetry(failure)
  }
  await wait(PAUSE)
  if (!current()) throw new Error(speechCancelled)
  return prepare()
}

/*
 * Connects the speech for goal progress with the desk, the voice and the stream. The progress
 * object asks back through `eligible` and hands its text to `announce`; a pause of the voice or
 * the end of the stream cancels it.
 */
import type { StatusView } from '../../../base/window-shell/window/index.ts'
import type { MountedStreamSession } from '../../../evening/stream-session/window/index.ts'
import type { MountedSpeech } from '../../../voice/speech/window/index.ts'
import { createGoalProgressSpeech } from '../goal-progress-speech.ts'
import type { SubscriptionDesk } from './desks.ts'

export interface ProgressSpeaker {
  speech: Pick<MountedSpeech, 'announce' | 'mayAnnounce' | 'pauseChanged' | 'names'>
  stream: Pick<MountedStreamSession, 'atEnd'>
  subscriptions: SubscriptionDesk
}

/** Says aloud how the subscription goal grows, while a stream runs and the voice may speak. */
export function speakOfProgress(
  status: Pick<StatusView, 'creator'>,
  { speech, stream, subscriptions }: ProgressSpeaker,
): ReturnType<typeof createGoalProgressSpeech> {
  const progress = createGoalProgressSpeech({
    // A text belongs to one creator and one revision: what was made for revision 7 no longer
    // qualifies once the desk holds revision 8.
    eligible: (creatorId, revision) =>
      creatorId === status.creator && speech.mayAnnounce() && subscriptions.status?.state.revision === revision,
    announce: (text, canSpeak) =>
      speech.announce({
        text: speech.names.safeAnnouncement(text, 'Thank you for the support! Our goal has come closer.'),
        kind: 'goal-progress',
        mostWaiting: 1,
        canSpeak,
      }),
  })
  // Only the turn to paused cancels; resuming does nothing here.
  speech.pauseChanged.add((paused) => paused && progress.cancel())
  stream.atEnd('goals', () => progress.cancel())
  return progress
}

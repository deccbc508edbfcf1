/*
 * Connects the interaction log and settings with the rest of the window. What the chat reports
 * goes into the log, which is emptied at the end of the stream or when the creator changes. Both
 * cards are built on the same `Interactions` object, so what the settings card records appears in
 * the activity card.
 */
import './interactions.css'
import type { Profile } from '../../../base/core/service-contract.ts'
import type { Shell } from '../../../base/window-shell/window/index.ts'
import { createActivityCard } from './activity-card.ts'
import { createInteractionCard } from './interaction-card.ts'
import { automationPage, type Interactions } from './interactions.ts'

const SAMPLE = 'Thank you, Sample Supporter! Your support means a lot to this stream.'
/**
 * Used for the preview while `status.current` offers no profile, so that the button has something
 * to speak with even then.
 */
const quietProfile = { voiceRate: 1, voicePitch: 1, chatCooldownSeconds: 0 }

export interface MountInteractionsOptions {
  interactions: Interactions
  speech: { queueTavrinSpeech(text: string, profile: Partial<Profile>): void }
  stream: { atEnd(step: 'microphone', part: () => unknown): void }
  /** What the chat tells of the assistant's doings. */
  chat: { activity: { add(listener: (activity: { kind: string; detail: string }) => void): unknown } }
}

/** The cards in which the creator decides what the assistant does with viewers, and sees what it did. */
export function mountInteractions(
  { status, frame }: Pick<Shell, 'status' | 'frame'>,
  { interactions, speech, stream, chat }: MountInteractionsOptions,
): void {
  chat.activity.add(({ kind, detail }) => interactions.record(kind, detail))
  stream.atEnd('microphone', () => interactions.forgetActivity())
  // Without the check of `creatorChanged`, each drawing of the status would empty the log.
  status.draw((_, { creatorChanged }) => creatorChanged && interactions.forgetActivity())
  function preview(): void {
    speech.queueTavrinSpeech(SAMPLE, status.current?.tavrinProfile ?? quietProfile)
    // A preview takes one of the ten places in the log, like any other entry.
    interactions.record('Preview', 'Played a private supporter thank-you preview.')
  }
  frame.place(() => createInteractionCard(interactions, preview), { ...automationPage, order: 120 })
  frame.place(() => createActivityCard(interactions), { ...automationPage, order: 140 })
}

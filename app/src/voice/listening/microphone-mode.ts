/** What the microphone is open for. */
export type MicrophoneMode = 'off' | 'clip' | 'conversation'

export interface MicrophoneChoices {
  paired: boolean
  clipEnabled: boolean
  conversationEnabled: boolean
  /** The creator pressed the button that starts a voice conversation, and hasn't ended it. */
  conversationRequested: boolean
}

export function microphoneMode(choices: MicrophoneChoices): MicrophoneMode {
  if (!choices.paired) return 'off'
  if (choices.conversationEnabled && choices.conversationRequested) return 'conversation'
  return choices.clipEnabled ? 'clip' : 'off'
}

/** Sentences of the main process that the window tells apart: after these, nothing is broken and the next turn can begin. */
export const LISTENING_ABORTED = 'Microphone recognition aborted.'
export const NOTHING_HEARD = 'I did not hear a voice command. Check the selected Windows input device and try again.'
export const NOT_UNDERSTOOD = 'I could not confidently understand that. Please try again or type your request.'
/** Only one turn is under way at a time. */
export const ALREADY_LISTENING = 'Microphone recognition is already listening.'

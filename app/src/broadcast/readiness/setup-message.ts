/*
 * Picks the sentence to show when setting up an encoder or an output fails. The error's text is
 * first tried as a local diagnostic, which brings its own message; otherwise the stage found for
 * the error selects one of the fixed sentences.
 */
import { localDiagnosticMessage, parseLocalDiagnosticInvocation } from '../encoding/local-diagnostic.ts'
import { type BroadcastSetupStage, broadcastSetupStage } from '../shared/setup-error.ts'

/**
 * The Record type demands a sentence for each setup stage, so a new stage doesn't compile until it
 * has one here.
 */
const sentences: Readonly<Record<BroadcastSetupStage, string>> = {
  installation:
    'Tavrin could not load its bundled encoder files. Reinstall the current beta, then verify again. No capture started.',
  encoder:
    'The selected encoder did not pass its local check. The stream server was not contacted. Check your graphics driver and encoder selection, then verify again. Automatic detection tries hardware first and the labelled software encoder only when no hardware encoder is available; a specific choice is never replaced.',
  'destination-input':
    'Enter a valid RTMP or RTMPS server and a nonempty stream key in separate fields. Remove spaces or line breaks. No stream was started.',
  'destination-storage':
    'Windows protected storage is unavailable. Restart Tavrin under your usual Windows account and try again. Your key was not saved and no stream was started.',
  'destination-write':
    'Tavrin could not protect or save the destination on this computer. Check that Tavrin can write its app data, then try again. No stream was started.',
  destination:
    'The encoder passed, but the stream destination could not be saved. Check the server and key. Windows protected storage must be available. No stream was started.',
  configuration:
    'Output setup could not finish. Stop any active output and reopen Broadcast before trying again. No stream was started.',
}

/** Why an encoder or an output could not be set up. Nothing of the failure's own words is ever shown. */
export function broadcastSetupMessage(error: unknown): string {
  // Anything thrown that isn't an Error counts as empty text, yet the stage lookup below still
  // gets the original value.
  const text = error instanceof Error ? String(error.message) : ''
  const diagnostic = parseLocalDiagnosticInvocation(text)
  if (diagnostic) return localDiagnosticMessage(diagnostic)
  // An error without a known stage is told as "configuration", the most general sentence.
  return sentences[broadcastSetupStage(error) ?? 'configuration']
}

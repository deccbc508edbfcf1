import {
  BROADCAST_SOFTWARE_ENCODER_LABEL,
  BROADCAST_SOFTWARE_ENCODER_WARNING,
  broadcastEncoderLabel,
  isBroadcastSoftwareEncoder,
} from './encoders.ts'
import { type BroadcastVideoSettings, validateBroadcastVideoSettings } from './video-settings.ts'

/** A check of an encoder that the page has begun. It says nothing about other settings, or another creator. */
export interface EncoderStatusAttempt {
  context: string
  profileKey: string | null
  state: 'checking' | 'failed'
}

export interface EncoderStatusInput {
  /** Names the creator and the state of the page. */
  context: string
  selectedEncoder: unknown
  selectedSettings: unknown
  savedEncoder?: unknown
  /** Null when they could not be read; absent when there are none. */
  savedSettings?: BroadcastVideoSettings | null | undefined
  runtimeReady: boolean
  attempt?: EncoderStatusAttempt | undefined
}

const labelOf = (choice: unknown) =>
  choice === 'auto' ? 'Automatic hardware detection' : broadcastEncoderLabel(choice)

/** Two choices with the same key are the same encoder with the same settings. */
export function broadcastEncoderSelectionKey(encoder: unknown, settings: unknown): string | null {
  if (!labelOf(encoder)) return null
  try {
    const chosen = { ...(settings as object), encoder: encoder === 'auto' ? undefined : encoder }
    return JSON.stringify({ ...validateBroadcastVideoSettings(chosen), revision: 0 })
  } catch {
    return null
  }
}

/** How it stands with the encoder that is chosen on the page, in one sentence. */
export function broadcastEncoderStatus(input: EncoderStatusInput): string {
  const { context, selectedEncoder, selectedSettings, savedEncoder, savedSettings, runtimeReady } = input
  if (savedSettings === null) {
    return 'Saved video settings could not be read. Your file is preserved; reopen settings to try again.'
  }
  const selected = broadcastEncoderSelectionKey(selectedEncoder, selectedSettings)
  const name = labelOf(selectedEncoder)
  if (!selected || !name) return 'Choose supported video settings before checking your encoder.'
  const saved = broadcastEncoderSelectionKey(savedEncoder, savedSettings)
  const verified = runtimeReady && saved && savedEncoder ? labelOf(savedEncoder) : null
  const software = isBroadcastSoftwareEncoder(selectedEncoder) || verified === BROADCAST_SOFTWARE_ENCODER_LABEL
  const warning = software ? ` ${BROADCAST_SOFTWARE_ENCODER_WARNING}` : ''
  const tail = verified ? ` Last verified saved setup: ${verified}.` : ' No saved setup is currently verified.'
  const attempt = input.attempt?.context === context && input.attempt.profileKey === selected && input.attempt.state
  if (attempt === 'checking') return `Checking ${name}… Waiting for verification.${warning}`
  if (attempt === 'failed') return `${name} verification was not confirmed.${tail}${warning}`
  if (selected !== saved) return `Selected ${name} settings are not verified here.${tail}${warning}`
  const ready = runtimeReady ? `Verified · ${name}` : `Saved ${name} settings · checked automatically when you go live.`
  return `${ready}${warning}`
}

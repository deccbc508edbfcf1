import {
  type BroadcastVideoEncoder,
  broadcastHardwareEncoders,
  broadcastVideoEncoders,
  isBroadcastSoftwareEncoder,
} from '../encoders.ts'
import { localDiagnosticFromError } from './preflight.ts'

const HARDWARE_MS = 30_000
const WITH_SOFTWARE_MS = 45_000

type Probe<Verified> = (encoder: BroadcastVideoEncoder, signal: AbortSignal) => Promise<Verified>

export interface BroadcastEncoderDetection<Verified> {
  encoder: BroadcastVideoEncoder
  verified: Verified
  software: boolean
}

/** Whether this computer simply doesn't have the encoder. Anything else is a fault that another encoder wouldn't mend. */
function isMissing(error: unknown): boolean {
  const { stage, reason } = localDiagnosticFromError(error) ?? {}
  const absent = stage === 'encoder-list' && reason === 'encoder-unavailable'
  return absent || (stage === 'generated-probe' && reason === 'process-exit')
}

/** Finds the encoder that works here: graphics cards first, the processor last and only where it is allowed. */
export async function detectBroadcastEncoder<Verified>(
  probe: Probe<Verified>,
  owner: AbortSignal,
  { software = false } = {},
): Promise<BroadcastEncoderDetection<Verified>> {
  const deadline = AbortSignal.timeout(software ? WITH_SOFTWARE_MS : HARDWARE_MS)
  const signal = AbortSignal.any([owner, deadline])
  const encoders: readonly BroadcastVideoEncoder[] = software ? broadcastVideoEncoders : broadcastHardwareEncoders
  let missing: unknown = new Error('No compatible encoder passed verification.')
  for (const encoder of encoders) {
    signal.throwIfAborted()
    try {
      const verified = await probe(encoder, signal)
      signal.throwIfAborted()
      return { encoder, verified, software: isBroadcastSoftwareEncoder(encoder) }
    } catch (error) {
      signal.throwIfAborted()
      if (!isMissing(error)) throw error
      missing = error
    }
  }
  throw missing
}

/** Nothing in the app calls it yet. */
export async function detectBroadcastHardwareEncoder<Verified>(
  probe: Probe<Verified>,
  owner: AbortSignal,
): Promise<Pick<BroadcastEncoderDetection<Verified>, 'encoder' | 'verified'>> {
  const { encoder, verified } = await detectBroadcastEncoder(probe, owner)
  return { encoder, verified }
}

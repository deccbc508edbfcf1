/*
 * Describes why an encoder check failed in a small fixed vocabulary, carries that as a marker
 * inside an error's text, and turns it into a sentence for the creator. `localEncoderDiagnostic`
 * is the gate: parsed markers go through it as well, so stage and reason are checked against the
 * same matrix. Whatever doesn't fit becomes null instead of being partly kept.
 */
import { type BroadcastCanvas, isBroadcastCanvas } from '../shared/canvas.ts'
import { plainRecord } from '../shared/plain-record.ts'
import { encodingBridge } from './bridge.ts'
import { type BroadcastVideoEncoder, isBroadcastSoftwareEncoder, isBroadcastVideoEncoder } from './encoders.ts'

/**
 * Shared by the stages that can fail while a process is started or run.
 */
const ran = ['process-launch', 'process-exit', 'process-timeout', 'cancelled', 'unknown'] as const

/** What can go wrong in each step of trying an encoder on this computer. */
export const localDiagnosticMatrix = {
  manifest: ['unsupported-platform', 'invalid-manifest'],
  binary: ['file-unavailable', 'hash-mismatch', 'process-timeout', 'cancelled', 'unknown'],
  version: ['tool-version', ...ran],
  'encoder-list': ['encoder-unavailable', ...ran],
  'generated-probe': ran,
} as const

export type LocalDiagnosticStage = keyof typeof localDiagnosticMatrix
/**
 * A union over all stages, so the type doesn't tie a reason to its stage; `localEncoderDiagnostic`
 * does that at run time.
 */
export type LocalDiagnosticReason = (typeof localDiagnosticMatrix)[LocalDiagnosticStage][number]

/** Why an encoder didn't pass, in words that can be told to anybody. */
export interface LocalEncoderDiagnostic {
  readonly version: 1
  readonly stage: LocalDiagnosticStage
  readonly reason: LocalDiagnosticReason
  readonly encoder: BroadcastVideoEncoder | null
  readonly canvas?: BroadcastCanvas
  readonly exitCode?: number
}

/**
 * The range spans signed and unsigned 32-bit readings, so one code passes in either form:
 * 3221225477 and -1073741819 have the same bits.
 */
const LOWEST_EXIT_CODE = -(2 ** 31)
const HIGHEST_EXIT_CODE = 2 ** 32 - 1
/**
 * The longest marker the matrix allows has 56 characters, and 122 with the bridge's wrapper, so
 * both limits leave room. A longer stage or reason must still fit.
 */
const LONGEST_MARKER = 96
const LONGEST_INVOCATION = 192

export function diagnosticExitCode(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= LOWEST_EXIT_CODE && (value as number) <= HIGHEST_EXIT_CODE
}

/**
 * Encoder, canvas and exit code are left out, so a diagnostic read back from its marker has a null
 * encoder.
 */
export function localDiagnosticMarker({ stage, reason }: LocalEncoderDiagnostic): string {
  return `[QIV_BROADCAST_LOCAL:1:${stage}:${reason}]`
}

/** A frozen copy of a diagnostic that says nothing but what it may; null for any other value. */
export function localEncoderDiagnostic(value: unknown): LocalEncoderDiagnostic | null {
  const fields = plainRecord(value, ['version', 'stage', 'reason', 'encoder'], ['canvas', 'exitCode'])
  // `hasOwn` keeps inherited names such as `toString` from passing as a stage and reaching the
  // lookup below.
  if (fields?.version !== 1 || !Object.hasOwn(localDiagnosticMatrix, String(fields.stage))) return null
  const { stage, reason, encoder, canvas, exitCode } = fields as unknown as LocalEncoderDiagnostic
  // The reason must belong to this very stage: `hash-mismatch` fits `binary` but not `version`.
  const reasons: readonly string[] = localDiagnosticMatrix[stage]
  if (!reasons.includes(reason) || (encoder !== null && !isBroadcastVideoEncoder(encoder))) return null
  if ('canvas' in fields && (stage !== 'generated-probe' || !isBroadcastCanvas(canvas))) return null
  // An exit code may come only with `process-exit` and can't be 0. It may also be absent there.
  const exited = reason === 'process-exit' && diagnosticExitCode(exitCode) && exitCode !== 0
  // Presence is tested rather than value, so an `exitCode` key that holds undefined is refused
  // too.
  if ('exitCode' in fields && !exited) return null
  // Spreading false or undefined adds nothing, so optional keys are absent from the copy when they
  // weren't given.
  return Object.freeze({ version: 1, stage, reason, encoder, ...(canvas && { canvas }), ...(exited && { exitCode }) })
}

/** Reads the one form in which a diagnostic crosses to the window. With any text around it, it counts as none. */
export function parseLocalDiagnosticMarker(text: unknown): LocalEncoderDiagnostic | null {
  if (typeof text !== 'string' || text.length > LONGEST_MARKER) return null
  // Without a match both names are undefined, which is no stage, so the call below returns null.
  const [, stage, reason] = /^\[QIV_BROADCAST_LOCAL:1:([a-z-]+):([a-z-]+)\]$/.exec(text) ?? []
  return localEncoderDiagnostic({ version: 1, stage, reason, encoder: null })
}

/** The same for the message of an error that came over the bridge, which puts the request's name before it. */
export function parseLocalDiagnosticInvocation(text: unknown): LocalEncoderDiagnostic | null {
  if (typeof text !== 'string' || text.length > LONGEST_INVOCATION) return null
  // Only this request's wrapper is cut off. Another one stays in the text, and the anchored
  // pattern then refuses it.
  const wrapper = `Error invoking remote method '${encodingBridge.configureBroadcastOutput.channel}': Error: `
  return parseLocalDiagnosticMarker(text.startsWith(wrapper) ? text.slice(wrapper.length) : text)
}

const repair = 'Install Tavrin again to repair it.'

/**
 * The record type demands a sentence for each reason, so a reason added to the matrix won't
 * compile until it has one here.
 */
const sentences: Readonly<Record<LocalDiagnosticReason, (what: string) => string>> = {
  'unsupported-platform': () =>
    'Broadcasting with Tavrin needs Windows. Your streaming program goes on working beside it.',
  'invalid-manifest': () =>
    `Tavrin's encoder could not be checked with these settings. Review them, or ${repair.toLowerCase()}`,
  'file-unavailable': () => `A file of Tavrin's encoder is missing or can't be read. ${repair}`,
  'hash-mismatch': () => `A file of Tavrin's encoder was changed, so it was not started. ${repair}`,
  'tool-version': () => `The files of Tavrin's encoder don't belong together. ${repair}`,
  'encoder-unavailable': (what) => `Tavrin's installation has no ${what}. Choose another encoder.`,
  'process-launch': () =>
    `Windows did not let Tavrin's encoder start. Check your security software, then verify again.`,
  'process-exit': (what) =>
    `The ${what} does not work on this computer. Update your graphics driver, or choose another one.`,
  'process-timeout': (what) =>
    `The check of the ${what} timed out. Close other programs that use it, then verify again.`,
  cancelled: () => 'The encoder check was cancelled. Nothing was changed.',
  unknown: (what) => `The check of the ${what} failed. Verify again, or choose another encoder.`,
}

/** What the creator reads. */
export function localDiagnosticMessage({ reason, encoder }: LocalEncoderDiagnostic): string {
  // A null encoder reads as "selected encoder", which is what every diagnostic parsed from a
  // marker gets.
  return sentences[reason](isBroadcastSoftwareEncoder(encoder) ? 'software encoder' : 'selected encoder')
}

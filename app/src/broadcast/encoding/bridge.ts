import { request } from '../../base/core/bridge-table.ts'
import type { BroadcastEncoderChoice, BroadcastVideoEncoder } from './encoders.ts'
import type { BroadcastVideoSettings } from './video-settings.ts'

export interface BroadcastOutputSetup {
  encoder: BroadcastEncoderChoice
  settings: BroadcastVideoSettings
}

export interface BroadcastOutputReady {
  ready: true
  encoder: BroadcastVideoEncoder
  /** As they were saved: automatic detection lowers what only the processor can encode. */
  videoSettings: BroadcastVideoSettings
}

export interface BroadcastInitializationRequest {
  /** A new UUID for every intent to go live. */
  requestId: string
  expectedSettingsRevision: number
}

export const broadcastInitializationIssues = [
  'cancelled',
  'unavailable',
  'not-authorized',
  'invalid-request',
  'busy',
  'blocked',
  'settings-changed',
] as const

export type BroadcastInitializationResult =
  { ready: true } | { ready: false; issue: (typeof broadcastInitializationIssues)[number] }

export const encodingBridge = {
  /** Tries the chosen encoder, saves the settings that worked, and makes it ready. */
  configureBroadcastOutput: request<[setup: BroadcastOutputSetup], BroadcastOutputReady>('broadcast:output:configure'),
  /** Begins with the usual settings where the saved ones can't be read. */
  renewBroadcastVideo: request<[], void>('broadcast:video:renew'),
  /** Makes the saved encoder ready, right before a stream starts. */
  ensureBroadcastRuntime: request<[intent: BroadcastInitializationRequest], BroadcastInitializationResult>(
    'broadcast:output:ensure-runtime',
  ),
  cancelBroadcastRuntimeInitialization: request<[intent: { requestId: string }], void>(
    'broadcast:output:cancel-runtime',
  ),
}

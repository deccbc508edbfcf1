/*
 * Builds a complete status of idle outputs, with one enabled landscape route and a recording at
 * rest, from which a test or picture departs by naming the fields that differ.
 */
import { defaultBroadcastVideoSettings } from '../../encoding/video-settings.ts'
import type { BroadcastOutputStatus } from '../../output/output-status.ts'
import { neverLive } from '../../shared/live-state.ts'

/** For tests and pictures: nothing runs, and everything is set up for a stream. */
export function readyStatus(change: Partial<BroadcastOutputStatus> = {}): BroadcastOutputStatus {
  const route = { id: 'primary', name: 'Twitch', canvas: 'landscape', enabled: true, platform: 'twitch' } as const
  // The change is spread last and one level deep: a given recording replaces the whole object
  // here, so it has to be complete. The live state is cloned so that whoever alters the result
  // leaves neverLive as it is.
  return {
    performance: null,
    diagnostics: { localCheck: null, recordingFailure: null, platform: 'win32', architecture: 'x64' },
    appVersion: '1.0.0',
    videoSettings: { ...defaultBroadcastVideoSettings(), encoder: 'h264_amf', revision: 3 },
    preview: { active: false, ready: false },
    destination: { configured: true, server: 'rtmps://a.example/app' },
    routes: [{ ...route, server: 'rtmps://a.example/app', bandwidthTest: false }],
    runtimeReady: true,
    encoder: 'h264_amf',
    live: structuredClone(neverLive),
    recording: {
      sessionId: 'session',
      creatorId: 'nina',
      revision: 0,
      phase: 'idle',
      recordingAvailable: true,
      prepared: [],
      activeScene: '',
      progress: {},
      lastRecording: null,
    },
    endedInput: null,
    ...change,
  }
}

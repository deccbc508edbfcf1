/*
 * Supplies tests with a studio state and a bridge of mock functions to run against. The studio
 * holds its own status, while the bridge answers from main, so a test that changes main plays a
 * save that the studio has not heard of yet.
 */
import { vi } from 'vitest'
import { normalizeOverlayStudioConfig } from '../../../stream/overlay-projects/overlay-studio-config.ts'
import type { BroadcastWorkspaceData } from '../../output/bridge.ts'
import { readyStatus } from './ready-status.ts'
import { StudioState } from './studio-state.ts'

/** A stream whose camera, screen or sound could not be opened. */
export const unopened = {
  phase: 'failed',
  diagnostic: { stage: 'sources', failure: 'preparation', progressEvents: 0, videoFrames: 0, muxBytes: null },
} as const

/**
 * The change is laid over a complete default config, and the whole is normalized again. It is a
 * shallow spread: savedProjects({ accentColor: '#123456' }) replaces that one top-level value.
 */
export function savedProjects(change: object = {}): BroadcastWorkspaceData {
  const config = normalizeOverlayStudioConfig({ ...normalizeOverlayStudioConfig({}), ...change })
  return { creatorId: 'nina', origin: 'http://127.0.0.1:17841', config }
}

/** For tests: the studio of a creator who has approved everything, and a main process that does what it is asked. */
export function openFakeStudio() {
  const studio = new StudioState()
  studio.sound = { selectedIds: ['microphone'], ready: true, silent: false }
  studio.setCreator('nina')
  const data = savedProjects()
  studio.set({ data, project: data.config.activeScene, status: readyStatus(), consent: true, visible: true })
  const main = { status: readyStatus(), data }
  // The status and workspace answers read main at the time of the call, so replacing main.status
  // midway takes effect. Each of these answers is a clone, so that changing it leaves main alone
  // and a comparison by reference finds a new object.
  const bridge = {
    broadcastOutputStatus: vi.fn(async () => structuredClone(main.status)),
    broadcastWorkspace: vi.fn(async () => structuredClone(main.data)),
    broadcastProgramFrame: vi.fn(async () => undefined),
    saveBroadcastScene: vi.fn(),
    stopBroadcastPreview: vi.fn(async () => {}),
    ensureBroadcastRuntime: vi.fn(async () => ({ ready: true }) as const),
    cancelBroadcastRuntimeInitialization: vi.fn(async () => {}),
    prepareBroadcast: vi.fn(async () => ({ preparedPlanId: 'plan' }) as never),
    prepareBroadcastGraphics: vi.fn(
      async () => ({ id: 'run', planId: 'plan', composition: { scenes: [], audio: [] } }) as never,
    ),
    releaseBroadcastGraphics: vi.fn(async () => ({ closed: true }) as const),
    startBroadcastLive: vi.fn(async () => readyStatus().live),
    updateBroadcastRoute: vi.fn(async () => []),
    renewBroadcastRoutes: vi.fn(async () => {}),
    renewBroadcastVideo: vi.fn(async () => {}),
    configureBroadcastOutput: vi.fn(),
  }
  return { studio, main, bridge }
}

import type { BroadcastCanvasMode } from '../devices/broadcast-plan.ts'
import type { BroadcastSetupFlags } from './setup-steps.ts'

export interface BroadcastStartState extends Omit<BroadcastSetupFlags, 'sourcesReady'> {
  mode: BroadcastCanvasMode
  /** Also while it starts or stops, or nobody knows whether it has ended: the button offers Stop then. */
  liveActive: boolean
  recordActive: boolean
  /** A start, a stop or a change is under way. */
  busy: boolean
}

/** Where the creator mends it; null when that is more than one place. */
export type BroadcastStartRepair = 'output-settings' | 'consent' | null

/** Why one of the two buttons is off. The reason is empty when it isn't. */
export interface BroadcastStartBlock {
  reason: string
  repair: BroadcastStartRepair
}

export interface BroadcastStartGuidance {
  record: BroadcastStartBlock
  live: BroadcastStartBlock
  /** Both reasons in one line. */
  summary: string
  repair: BroadcastStartRepair
}

const available: BroadcastStartBlock = { reason: '', repair: null }

const soundMissing: BroadcastStartBlock = {
  reason: 'Add an Audio Mixer source, or confirm continuing without selected sound.',
  repair: null,
}

const approvalMissing: BroadcastStartBlock = {
  reason: 'Approve capture of the selected display, camera and sound below.',
  repair: 'consent',
}

const inSettings = (reason: string): BroadcastStartBlock => ({ reason, repair: 'output-settings' })

function recordBlock({ runtimeReady, mode, soundReady, consent }: BroadcastStartState): BroadcastStartBlock {
  if (!runtimeReady) return inSettings('Verify the bundled encoder in Output settings.')
  if (mode !== 'landscape') return { reason: 'Recording currently needs the Landscape canvas.', repair: null }
  if (!soundReady) return soundMissing
  return consent ? available : approvalMissing
}

function liveBlock({ streamSetup, soundReady, routeReady, consent }: BroadcastStartState): BroadcastStartBlock {
  if (!streamSetup) return inSettings('Choose and save an encoder in Output settings.')
  if (!soundReady) return soundMissing
  if (!routeReady) return inSettings('Enable a destination for this canvas in Output settings.')
  return consent ? available : approvalMissing
}

function summaryOf(record: string, live: string, { runtimeReady, streamSetup }: BroadcastStartState): string {
  if (record === live) return record
  if (!runtimeReady && !streamSetup) {
    return 'Before recording or going live, choose, save and verify your encoder in Output settings.'
  }
  return [live && `Go live: ${live}`, record && `Recording: ${record}`].filter(Boolean).join(' ')
}

/** What the studio says beside its two start buttons while one of them is off. */
export function broadcastStartGuidance(state: BroadcastStartState): BroadcastStartGuidance {
  if (state.busy || state.liveActive || state.recordActive) {
    return { record: available, live: available, summary: '', repair: null }
  }
  const record = recordBlock(state)
  const live = liveBlock(state)
  return { record, live, summary: summaryOf(record.reason, live.reason, state), repair: live.repair ?? record.repair }
}

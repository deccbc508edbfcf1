/*
 * Gathers a single status for the studio from encoder, destinations, live state, recording,
 * preview and performance. The sender's authority is taken first and its check runs again after
 * each wait, so that an answer begun for one account isn't finished for another. A ready runtime
 * marks the session as the creator's own; without it, notes on outputs and the sound observation
 * are held back. Nothing is awaited after the last check, so live state, recording and performance
 * are read in one go.
 */
import type { Core } from '../../../base/core/main/index.ts'
import type { BroadcastDestinations } from '../../destinations/main/index.ts'
import type { BroadcastRouteSummary } from '../../destinations/routes.ts'
import type { BroadcastDevices } from '../../devices/main/index.ts'
import type { BroadcastEncoding } from '../../encoding/main/index.ts'
import type { BroadcastVideoSettings } from '../../encoding/video-settings.ts'
import type { BroadcastLive } from '../../live/main/index.ts'
import { readBroadcastDelivery } from '../../shared/delivery-observation.ts'
import { type BroadcastLiveOutputState, type BroadcastLiveState, neverLive } from '../../shared/live-state.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import type { BroadcastRecordingState } from '../../shared/recording-state.ts'
import { projectSoundObservation } from '../../shared/sound-records.ts'
import type { BroadcastOutputStatus, BroadcastPreviewState } from '../output-status.ts'

export interface StatusParts {
  core: Core
  broadcaster: Broadcaster
  encoding: BroadcastEncoding
  destinations: BroadcastDestinations
  live: BroadcastLive
  devices: Pick<BroadcastDevices, 'outputs'>
  preview: { readonly state: BroadcastPreviewState }
  recording(): BroadcastRecordingState
  endedInput?: string | undefined
}

const reopen = 'Reopen Broadcast for this account.'

/** Without what was noted for an earlier owner, and with nothing that a report may not say. */
function tellable(row: BroadcastLiveOutputState, own: boolean): BroadcastLiveOutputState {
  // Delivery is taken out here and put back just in the form that its reader accepts, so the raw
  // value can't slip through with the rest of the diagnostic.
  const { delivery: _, audioFailure, events, firstTerminal, eventsTruncated, ...diagnostic } = row.diagnostic
  const delivery = own ? readBroadcastDelivery(row.diagnostic) : null
  const noted = { audioFailure, events, firstTerminal, eventsTruncated }
  // For a foreign session this drops all four notes. For the own one it drops the undefined ones,
  // so their keys are absent rather than empty.
  const known = Object.fromEntries(Object.entries(noted).filter(([, value]) => own && value !== undefined))
  return { ...row, diagnostic: { ...diagnostic, ...known, ...(delivery && { delivery }) } }
}

function soundOf({ soundObservation, soundAssociations, outputs }: BroadcastLiveState) {
  if (!soundObservation) return undefined
  // Outputs are numbered from 1 by their place in the list: the first row becomes output 1,
  // whatever its id.
  return projectSoundObservation(soundObservation, soundAssociations, {
    source: 1,
    generation: soundObservation.generation,
    routes: outputs.map(({ attempt }, place) => ({ output: place + 1, attempt })),
    reportBytes: 0,
    eventCount: 0,
  })
}

/** An output list that can't be read leaves the rest of the status as it is. */
async function readDestinations({ destinations }: StatusParts) {
  const routes: BroadcastRouteSummary[] | null = await destinations
    .routes()
    .list()
    .catch(() => null)
  const older = await destinations.destination().status()
  // The first enabled route gives the server: with a disabled one ahead of it, the second is
  // named. An empty list gives `configured: false`, while null means that the list couldn't be
  // read.
  const server = routes?.find(({ enabled }) => enabled)?.server
  const destination = routes
    ? { configured: server !== undefined, server: server ?? '' }
    : { ...older, configured: false }
  return { routes, destination }
}

/** Everything that the studio shows. It is asked for several times a second while something runs. */
export async function readOutputStatus(parts: StatusParts): Promise<BroadcastOutputStatus> {
  const { core, broadcaster, encoding, live, devices, preview } = parts
  const { owner, activity, performance } = broadcaster
  const authority = owner.sender()
  const check = owner.checkOf(authority, reopen)
  const runtime = live.ready
  // The settings of the ready runtime go before the saved ones. When the saved ones can't be read,
  // null is shown and the status still arrives.
  const videoSettings: BroadcastVideoSettings | null =
    runtime?.videoSettings ??
    (await encoding
      .videoSettings(authority.creatorId)
      .get()
      .catch(() => null))
  check()
  const { routes, destination } = await readDestinations(parts)
  check()
  const own = runtime !== undefined
  const state = live.state ?? neverLive
  const recording = parts.recording()
  // A running preview is enough for a sample, even without a ready runtime; live and recording
  // count just for the own session.
  const sample = performance.read((own && activity.runs('live', 'recording')) || preview.state.active)
  return {
    performance: sample && { ...sample, gpuPercent: devices.outputs.gpuPercent() },
    diagnostics: {
      ...(own && soundOf(state)),
      localCheck: encoding.localCheck,
      recordingFailure: recording.lastRecording?.failure ?? null,
      platform: core.host.system,
      architecture: process.arch,
    },
    appVersion: core.host.version,
    videoSettings,
    preview: preview.state,
    destination,
    routes,
    runtimeReady: own,
    encoder: runtime?.encoder ?? videoSettings?.encoder ?? null,
    live: {
      ...state,
      outputs: state.outputs.map((row) => tellable(row, own)),
      soundObservation: null,
      soundAssociations: [],
    },
    recording,
    endedInput: parts.endedInput ?? null,
  }
}

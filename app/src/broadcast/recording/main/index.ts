/*
 * Wires recording into the app: it builds the recording service with a canvas recorder as its
 * worker, registers it for activity, status and quitting, and connects the bridge calls of the
 * studio to it. Recordings that were cut off are completed through the same encoding settings and
 * folders. Streaming may put its own runtime in place for a while and afterwards give back the one
 * that was there. Commands go to the service, but a start is first checked against the app's other
 * broadcast activity.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Core } from '../../../base/core/main/index.ts'
import { record } from '../../../base/core/normalize.ts'
import type { BroadcastPlans } from '../../devices/main/index.ts'
import type { BroadcastEncoding } from '../../encoding/main/index.ts'
import { defaultBroadcastVideoSettings } from '../../encoding/video-settings.ts'
import type { BroadcastLive } from '../../live/main/index.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import type { BroadcastRecordingState } from '../../shared/recording-state.ts'
import { recordingBridge } from '../bridge.ts'
import { recordingsFolder } from './backend-holder.ts'
import { BroadcastCanvasRecorder } from './canvas-recorder.ts'
import { CutRecordings } from './cut-recordings.ts'
import { BroadcastRecordingService } from './recording-service.ts'
import { tellOfRecording } from './recording-trouble.ts'

export interface RecordingServices {
  encoding: Pick<BroadcastEncoding, 'manifest' | 'verify' | 'videoSettings'>
  live: Pick<BroadcastLive, 'provideRuntimeUser'>
  outputs: {
    /** What was prepared, for streams and recordings alike. */
    readonly plans: BroadcastPlans
    open(planId: string, signal: AbortSignal): Promise<BroadcastCanvasSource>
    /** For the status that the studio asks for. */
    provideRecording(state: () => BroadcastRecordingState): void
  }
}

export function startRecording(
  core: Core,
  { owner, activity }: Broadcaster,
  { encoding, live, outputs }: RecordingServices,
): void {
  const service = new BroadcastRecordingService({
    owner,
    plans: outputs.plans,
    // Only ids are passed on; the recorder opens the plan by its id, and the order of the scenes
    // gives a take its index.
    nativeJob: async ({ id, scenes }) => ({ planId: id, sceneIds: scenes.map((scene) => scene.id) }),
    createWorker: (onEvent) =>
      new BroadcastCanvasRecorder({
        programs: core.programs,
        openOutput: (planId, signal) => outputs.open(planId, signal),
        onEvent,
        async verifyRuntime({ encoder, videoSettings = defaultBroadcastVideoSettings() }, signal) {
          // A separately given encoder is spread last, so it wins over the one in the settings.
          const settings = { ...videoSettings, ...(encoder && { encoder }) }
          await encoding.verify(await encoding.manifest(settings), signal)
        },
      }),
  })
  activity.provide('recording', () => service.running)
  outputs.provideRecording(() => service.state)
  tellOfRecording(core, service)
  // Lets quitting wait for the service to close while it still needs to, so that a running
  // recording can be completed.
  core.quit.beforeQuitClose('recording', { needed: () => service.needsClose, close: () => service.close() })

  // Reads the creator's settings anew on each call, so a rescue uses those in force at that
  // moment.
  const manifestOf = async (creatorId: string) => encoding.manifest(await encoding.videoSettings(creatorId).get())
  const cut = new CutRecordings({
    owner,
    programs: core.programs,
    folder: async (creatorId) => recordingsFolder(await manifestOf(creatorId), creatorId),
    // Nothing cancels this trial, so it gets a signal that is never aborted.
    runtime: async (creatorId) => encoding.verify(await manifestOf(creatorId), new AbortController().signal),
  })
  // The count is handed out once: a second call in the same run of the app gets 0.
  core.bridge.handle(recordingBridge.completedBroadcastRecordings, () => cut.take(owner.sender().creatorId))

  let before = service.runtime
  live.provideRuntimeUser({
    async configure(runtime) {
      // Remembered before the change and at each configure, so restore brings back the runtime
      // used just before streaming and not the one from startup.
      before = service.runtime
      await service.configureRuntime(runtime)
    },
    restore() {
      service.runtime = before
    },
  })

  core.bridge.handle(recordingBridge.broadcastState, () => {
    // Called for its check alone; the result isn't needed.
    owner.sender()
    return service.state
  })
  core.bridge.handle(recordingBridge.broadcastCommand, async (command) => {
    owner.sender()
    // Only a start is held back by other activity. A stop or a take must still get through while
    // something else runs.
    if (record(command).action === 'record.start') {
      if (activity.runs('preview')) throw new Error('Stop the private preview before recording.')
      if (activity.settingUp) throw new Error('Wait for output setup to finish.')
      if (activity.runs('live')) throw new Error('Stop streaming before starting a separate recording.')
    }
    return service.command(command)
  })
  core.bridge.handle(recordingBridge.openBroadcastRecordings, async () => {
    owner.sender()
    const folder = join(core.host.folders.videos, 'QIV Tavrin')
    // openPath doesn't reject when it fails but resolves with an error text, so the answer has to
    // be compared.
    const isOpen = async () => (await core.desktop.shell.openPath(folder)) === ''
    if (await isOpen()) return
    // Nothing was recorded yet.
    await mkdir(folder, { recursive: true })
    // The folder exists now, so a second failure has another cause and is told to the caller.
    if (!(await isOpen())) throw new Error('Recordings folder could not be opened.')
  })
}

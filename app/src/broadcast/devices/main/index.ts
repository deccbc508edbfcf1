/*
 * Wires up the device side of the broadcaster and answers the handles that its other parts use. A
 * listing gathers screens, windows and media devices, merges them and passes through the catalog,
 * which gives the window ids in place of system keys. The helper description is shared by the
 * window listing and the outputs. Mixer requests go to their own handler, which reaches the open
 * output through a function provided later.
 */
import type { Session } from 'electron'
import { type Core, helperProgram } from '../../../base/core/main/index.ts'
import type { Broadcaster } from '../../shared/main/index.ts'
import { devicesBridge } from '../bridge.ts'
import type { BroadcastMixerState } from '../mixer.ts'
import type { CapturePermits } from './capture-permits.ts'
import { captureSession } from './capture-session.ts'
import { BroadcastDeviceCatalog } from './device-catalog.ts'
import { capturableDevices, desktopSources } from './device-listing.ts'
import { answerMixerRequests, type LiveMixer } from './mixer-requests.ts'
import { nativeCaptureInventory } from './native-windows.ts'
import { OpenOutputs } from './open-outputs.ts'
import { SoundSources } from './sound-sources.ts'

export { BroadcastAudioReceiver } from './audio-receiver.ts'
export { BroadcastPlans } from './broadcast-plans.ts'
export { createBroadcastPlan } from './create-plan.ts'
export type { OutputSources, OutputSourcesOptions } from './output-sources.ts'
export { BroadcastSourcePreview } from './source-preview.ts'

/** What later parts of the broadcaster are given. */
export interface BroadcastDevices {
  readonly catalog: Pick<BroadcastDeviceCatalog, 'refresh' | 'resolve'>
  /** Every hidden window of the broadcaster belongs to this session, and has `permits().rule` for what it may do. */
  session(): Session
  permits(): CapturePermits
  readonly outputs: Pick<OpenOutputs, 'open' | 'gpuPercent'>
  readonly sound: Pick<SoundSources, 'publish'>
  /** As the creator has set it last. */
  mixerOf(creatorId: string): Promise<BroadcastMixerState>
  provideLiveMixer(apply: LiveMixer): void
}

export function startDevices(core: Core, { owner }: Broadcaster): BroadcastDevices {
  const { desktop, host, programs } = core
  const helper = { programs, executable: helperProgram(host, 'QIV-Broadcast-Capture'), ownPid: process.pid }
  // Only the throwing of owner.sender matters here, so its answer is dropped.
  const hidden = captureSession(core, () => void owner.sender())
  const catalog = new BroadcastDeviceCatalog({
    authority: () => owner.sender(),
    async discover() {
      if (!core.usableWindow()) throw new Error('Open Tavrin before listing devices.')
      // The three run side by side. Screens or media that fail make the listing fail, but a failed
      // window inventory becomes undefined: windows are then listed without identity and sound,
      // and without the automatic fullscreen entry.
      const [sources, media, windows] = await Promise.all([
        desktopSources(desktop, 'screen', 'window'),
        hidden().media.discover(),
        host.system === 'win32' ? nativeCaptureInventory(helper).catch(() => undefined) : undefined,
      ])
      // The list comes out of a page's script, so its declared type proves nothing at run time.
      if (!Array.isArray(media)) throw new Error('Media devices could not be listed.')
      return capturableDevices({ sources, media, system: host, ...(windows && { windows }) })
    },
  })
  // Clearing also outdates a listing that is still under way, so its result can't be stored for
  // the next account.
  owner.changed.add(() => catalog.clear())
  core.bridge.handle(devicesBridge.listBroadcastDevices, () => catalog.refresh())

  // Until provideLiveMixer is called, every mix is answered with false, meaning that no output
  // took it.
  let applyLive: LiveMixer = async () => false
  // The arrow looks up applyLive at each call. Passing the variable itself would tie the handler
  // to the first function for good.
  const mixerOf = answerMixerRequests(core, owner, (mixer) => applyLive(mixer))

  return {
    catalog,
    // Functions, not values: the session must not be made while startDevices runs, since the shell
    // may not be ready yet.
    session: () => hidden().session,
    permits: () => hidden().permits,
    outputs: new OpenOutputs(core, helper),
    sound: new SoundSources(owner),
    mixerOf,
    provideLiveMixer(apply) {
      applyLive = apply
    },
  }
}

/*
 * Turns a prepared run into a hidden window and returns the canvas source through which its
 * pictures and sound are read. The steps build on each other: settings, surface, device sources,
 * page, monitor and last the mixer state, after which device changes are followed. Whatever has to
 * be given back goes onto one list of releases, which runs when the surface closes. One authority,
 * taken at the start, holds for the whole output.
 */
import { openHiddenWindow } from '../../../base/app-window/main/index.ts'
import type { Core } from '../../../base/core/main/index.ts'
import { BroadcastAudioReceiver, type BroadcastDevices } from '../../devices/main/index.ts'
import { desktopAudioCaptureSource } from '../../devices/sound-rules.ts'
import type { BroadcastVideoSettings } from '../../encoding/video-settings.ts'
import type { BroadcastCanvas } from '../../shared/canvas.ts'
import type { BroadcastCanvasSource } from '../../shared/canvas-source.ts'
import type { BroadcastAuthority, Broadcaster } from '../../shared/main/index.ts'
import type { OutputConfiguration } from '../output-configuration.ts'
import type { BroadcastOutputRequests } from './output-requests.ts'
import { BroadcastOutputSurface, OUTPUT_PAGE } from './output-surface.ts'
import type { BroadcastProgramMonitor } from './program-monitor.ts'

export interface OutputOpenerParts {
  core: Core
  broadcaster: Broadcaster
  devices: BroadcastDevices
  /** Made once the shell has sessions. */
  requests(): BroadcastOutputRequests
  monitor: BroadcastProgramMonitor
  /** What the encoders of this creator take. */
  videoSettings(): Promise<BroadcastVideoSettings | undefined>
  /** With which device the output has ended; nothing for one that begins. */
  inputEnded(device?: string): void
}

export interface OutputToOpen {
  readonly runId: string
  readonly configuration: OutputConfiguration
}

/** Which scene each canvas shows. */
class ProgramScenes {
  readonly shown: Partial<Record<BroadcastCanvas, string>>
  readonly #first: BroadcastCanvas

  /**
   * All canvases of the first scene start on it: with the formats landscape and portrait, scene
   * `a` gives `{ landscape: 'a', portrait: 'a' }`. Without a scene nothing is shown.
   */
  constructor({ input }: OutputConfiguration) {
    const [scene] = input.scenes
    this.shown = Object.fromEntries((scene?.canvases ?? []).map(({ format }) => [format, scene!.id]))
    // Any mode but portrait goes by its landscape canvas, the dual mode too.
    this.#first = input.mode === 'portrait' ? 'portrait' : 'landscape'
  }

  /**
   * One scene has to stand for the whole output, even while the two canvases show different ones.
   */
  get heard(): string {
    return this.shown[this.#first] ?? ''
  }

  /**
   * Without a canvas, all formats shown so far change together. With one, the other keeps its
   * scene, so `{ landscape: 'a', portrait: 'a' }` becomes `{ landscape: 'b', portrait: 'a' }`
   * after `take('b', 'landscape')`.
   */
  take(sceneId: string, canvas?: BroadcastCanvas): void {
    for (const format of canvas ? [canvas] : (Object.keys(this.shown) as BroadcastCanvas[]))
      this.shown[format] = sceneId
  }
}

/** Opens the hidden window of a prepared output, with all that the main process does for it until it closes. */
export async function openBroadcastOutput(
  parts: OutputOpenerParts,
  { runId, configuration: prepared }: OutputToOpen,
  { signal, closed }: { signal: AbortSignal; closed(): void },
): Promise<BroadcastCanvasSource> {
  const { core, broadcaster, devices, monitor } = parts
  const { owner } = broadcaster
  const authority: BroadcastAuthority = owner.sender()
  const check = owner.checkOf(authority)
  const settings = await parts.videoSettings()
  // The creator may have changed during the wait for the settings, so this is asked again before
  // anything is opened.
  check()
  const { bindings, input } = prepared
  // The encoder's resolution and frame rate replace the prepared ones; without settings the
  // prepared values stand.
  const configuration = { ...prepared, ...(settings && { streamResolution: settings.resolution, fps: settings.fps }) }
  // Runs from first to last at closing, so the caller's `closed` comes before the releases added
  // below.
  const releases: (() => void)[] = [closed]
  // Without a device this clears what the previous output left behind.
  parts.inputEnded()
  const surface = new BroadcastOutputSurface({
    origin: core.overlayOrigin,
    runId,
    configuration,
    requests: parts.requests(),
    check,
    signal,
    createWindow(size) {
      const window = openHiddenWindow(core, {
        session: devices.session(),
        size,
        preload: 'broadcast-output-preload',
        painted: true,
        permits: devices.permits().rule,
        // The window may show the output page and no other address, not even another page of the
        // same server.
        mayShow: (address) => address === core.overlayOrigin + OUTPUT_PAGE,
      })
      // The permission to capture is tied to the contents of this window, and its release joins
      // the list, so it ends with the surface.
      releases.push(devices.permits().capture(window.webContents, check, desktopAudioCaptureSource(bindings)))
      return window
    },
    // One end of the channel stays here with the receiver; the other goes to the surface, for its
    // page.
    openSound(failed) {
      const { port1, port2 } = new core.desktop.MessageChannelMain()
      return { port: port2, receiver: new BroadcastAudioReceiver(port1, failed) }
    },
    inputEnded: parts.inputEnded,
    closed() {
      for (const release of releases) release()
    },
  })
  const sources = devices.outputs.open({
    run: runId,
    bindings,
    check,
    replaceCapture: (id, key) => surface.call('replaceAutomaticCapture', id, key ?? null),
    // A failing source ends the whole output, and with it everything on the list of releases.
    failed: () => surface.close(),
  })
  releases.push(() => sources.close())
  await surface.open()
  const scenes = new ProgramScenes(configuration)
  const observation = devices.sound.publish(surface)
  releases.push(
    monitor.bind(authority, {
      // The monitor reaches the page through these calls, and `read` puts its answer together anew
      // each time. Where keys coincide the later ones win, so the mode and scenes known here stand
      // above what the page reports.
      mix: (state) => surface.call('mixOutput', state),
      control: (id, action) => surface.call('controlOutputMedia', id, action),
      read: async () => ({
        ...(await surface.call('readOutput')),
        ...surface.thumbnail(),
        mode: input.mode,
        sceneIds: input.scenes.map(({ id }) => id),
        sceneId: scenes.heard,
        canvasScenes: { ...scenes.shown },
        paintPerformance: surface.paintPerformance,
        ...(sources.captureStatus && { captureStatus: sources.captureStatus }),
      }),
    }),
  )
  try {
    // From here on each change reaches the output by itself, so none is missed: a muted microphone is never heard.
    await surface.call('mixOutput', await devices.mixerOf(authority.creatorId))
    sources.follow()
  } catch (error) {
    // Without its mixer state the output must not go on. Closing gives everything back before the
    // caller hears of the error.
    surface.close()
    throw error
  }
  return {
    dimensions: surface.dimensions,
    hasAudio: surface.hasAudio,
    immutableVideoFrames: surface.immutableVideoFrames,
    // Getters, because both values change while the output runs; a plain property would keep the
    // state at opening.
    get soundObservation() {
      return observation()
    },
    get audioFailure() {
      return surface.audioFailure
    },
    sample: () => surface.sample(),
    sampleCanvas: (canvas) => surface.sampleCanvas(canvas),
    canvasDimensions: (canvas) => surface.canvasDimensions(canvas),
    // Noted only once the page has taken the scene. If that fails, the monitor goes on naming the
    // old one.
    async take(sceneId, canvas) {
      await surface.take(sceneId, canvas)
      scenes.take(sceneId, canvas)
    },
    startAudio: () => surface.startAudio(),
    pullAudio: () => surface.pullAudio(),
    monitorAudio: () => surface.call('monitorOutput'),
    isClosed: () => surface.isClosed(),
    close: () => surface.close(),
  }
}

/*
 * Runs one broadcast output from preparation to its end, joining pictures, scene media and sound
 * behind the calls that the page answers. prepareOutput has to come first, because calls that work
 * on the parts go through #running, which throws before preparation and after the end. Going on
 * air starts sound, then media, then the overlay pages. A take changes media and pictures
 * together. Failures of sound and of the compositor meet in #end, which settles one result, aborts
 * the shared signal and closes the parts.
 */
import { isRecord } from '../../../base/core/normalize.ts'
import { broadcastFullscreenKey } from '../../devices/capture-kinds.ts'
import type { BroadcastMixerState } from '../../devices/mixer.ts'
import { BroadcastSound } from '../../devices/overlay/broadcast-sound.ts'
import type { BroadcastCanvas, CanvasSize } from '../../shared/canvas.ts'
import { type BroadcastAudioCause, broadcastAudioFailure } from '../../shared/sound.ts'
import { AUDIO_PORT } from '../graphics-messages.ts'
import type { MediaAction } from '../media-status.ts'
import type {
  OutputConfiguration,
  OutputEnd,
  OutputPageCalls,
  OutputReadings,
  PulledSound,
} from '../output-configuration.ts'
import { isRunId } from '../prepared-graphics.ts'
import { Compositor, type FramePlace } from './compositor.ts'
import { GraphicsRequests } from './graphics-requests.ts'
import { captureDesktop, captureNothing, captureOpener, isWindowKey } from './open-captures.ts'
import type { GraphicsHost } from './output-global.ts'
import { SceneMedia } from './scene-media.ts'

/**
 * Stored as one object, so that a call finds either all the parts or none.
 */
interface Prepared {
  readonly configuration: OutputConfiguration
  readonly compositor: Compositor
  readonly media: SceneMedia
  readonly sound: BroadcastSound
}

const unavailable = 'Output is unavailable.'

/** What the page answers crosses as JSON. */
function base64Of({ buffer }: Float32Array): string {
  // Reads the whole buffer under the array, so a packet may not be a view into a larger one. Two
  // samples are 8 bytes and become 12 characters. The bytes are spread as arguments, which limits
  // this to short packets.
  return btoa(String.fromCharCode(...new Uint8Array(buffer)))
}

/** Composes a prepared output in the window that nobody sees. One page shows one output, and is thrown away after it. */
export class ComposedOutput implements GraphicsHost, OutputPageCalls {
  readonly #root: HTMLElement
  /**
   * Keyed by window, so that a page's place follows from who calls and not from what it says.
   * Filled while the compositor is being built.
   */
  readonly #frames = new Map<Window, FramePlace>()
  /**
   * These callbacks look at the state when a request comes, because nothing is prepared yet when
   * this field is set.
   */
  readonly #requests = new GraphicsRequests({
    isActive: (place) => this.#isActive(place),
    isPrivate: () => this.#private,
    isPrimary: ({ format }) => format === this.#prepared?.compositor.primary,
  })
  readonly #life = new AbortController()
  readonly #ended = Promise.withResolvers<OutputEnd>()
  #prepared: Prepared | undefined
  /**
   * Until this is set no page counts as active, even when its scene is selected.
   */
  #armed = false
  #private = false
  #boundPort = false
  /** Why it ended, for the creator. */
  #words = ''
  /**
   * Outlives the closed sound, so that a late pull still gets the failure and the last
   * observation.
   */
  #over: OutputEnd | undefined

  constructor(root: HTMLElement) {
    this.#root = root
  }

  async prepareOutput(configuration: OutputConfiguration): Promise<CanvasSize> {
    const { input, graphics, bindings } = configuration
    const { signal } = this.#life
    const sound = await BroadcastSound.prepare({
      bindings: bindings.filter(({ kind }) => kind === 'audio-input'),
      signal,
      onFailure: (cause, input) => this.#end('', cause, input),
    })
    // The output may have ended while sound was being prepared, and then no devices or pages may
    // be opened.
    signal.throwIfAborted()
    const media = new SceneMedia(input, (file, audible, channel) => sound.media(file, audible, channel))
    // The constructor asks for the scene videos at once, so the media have to exist before it
    // runs.
    const compositor = new Compositor({
      root: this.#root,
      input,
      graphics,
      acquire: captureOpener(configuration),
      automatic: new Set(bindings.filter(({ key }) => key === broadcastFullscreenKey).map(({ id }) => id)),
      media: (...place) => media.videos(...place),
      onFrame: (window, place) => this.#frames.set(window, place),
      onFailure: (words, input) => this.#end(words, undefined, input),
    })
    // Set before the wait: pages that are still loading ask for data, and #end must find the parts
    // that it has to close.
    this.#prepared = { configuration, compositor, media, sound }
    try {
      await Promise.all([compositor.mount(), media.loaded()])
    } catch (error) {
      // A compositor failure reaches #end first, and its words say more to the creator than the
      // error that arrives here.
      throw this.#words ? new Error(this.#words) : error
    }
    return compositor.size
  }

  /**
   * The answer true means only that the page listens. The port itself comes later in a message
   * with the same nonce.
   */
  bindOutputAudioPort(nonce: string): boolean {
    const { sound } = this.#running()
    if (this.#boundPort || !isRunId(nonce)) throw new Error('Output audio port could not bind.')
    // Set before the port arrives, so a second call throws even while the first still waits.
    this.#boundPort = true
    const hear = ({ source, origin, data, ports }: MessageEvent) => {
      if (source !== window || origin !== location.origin) return
      if (!isRecord(data) || data.type !== AUDIO_PORT || data.nonce !== nonce) return
      // The first message with the right nonce uses up the binding, even if its ports turn out to
      // be wrong.
      removeEventListener('message', hear)
      const [port, another] = ports
      try {
        if (!port || another) throw new Error('Output audio port could not bind.')
        sound.bindPort(port)
      } catch {
        for (const given of ports) given.close()
        this.#end('', 'unknown')
      }
    }
    addEventListener('message', hear, { signal: this.#life.signal })
    return true
  }

  /**
   * Resolves on failure too: the reason is in the value, not in a rejection.
   */
  waitForOutputEnd(): Promise<OutputEnd> {
    return this.#ended.promise
  }

  startOutputAudio(): Promise<void> {
    return this.#goOnAir((sound) => sound.start())
  }

  pullOutputAudio(): PulledSound {
    const { sound } = this.#prepared ?? {}
    // After the end the value is the audio failure instead of a packet. Before it, null means that
    // there is nothing to pull yet.
    if (this.#over) return { value: this.#over.audioFailure, observation: this.#over.sound }
    const packet = sound?.pull()
    const value = packet ? { sequence: packet.sequence, samples: base64Of(packet.samples) } : null
    return { value, observation: sound?.observation ?? null }
  }

  monitorOutput(): Promise<void> {
    this.#private = true
    return this.#goOnAir((sound) => sound.monitor())
  }

  async takeOutput(sceneId: string, canvas?: BroadcastCanvas): Promise<string> {
    const { compositor, media, sound } = this.#running()
    try {
      // What is heard belongs to the first canvas. Its scene may be taken once more, and then plays on.
      const isHeard = !canvas || canvas === compositor.primary
      // Has to run before the compositor takes the scene, or sceneOn would already give the new
      // one. A take on a second canvas, or of the scene already on the first, mutes nothing.
      if (isHeard && compositor.sceneOn() !== sceneId) sound.muteMedia()
      this.#requests.forget()
      // Started but not awaited yet, so that the pictures change without waiting for the media.
      const switched = media.take(sceneId, canvas)
      compositor.take(sceneId, canvas)
      await switched
      return compositor.sceneOn(canvas) ?? ''
    } catch (error) {
      // A take that stopped halfway is not rolled back, it ends the output.
      this.#end('The scene could not be changed.')
      throw error
    }
  }

  async replaceAutomaticCapture(deviceId: string, key: string | null): Promise<string> {
    const { compositor, configuration } = this.#running()
    if (key !== null && !isWindowKey(key)) throw new Error('Use a verified fullscreen window.')
    // An empty stream takes the window's place, so the device keeps its views and can follow
    // another window later.
    if (key === null) await compositor.replace(deviceId, async () => captureNothing())
    else await compositor.replace(deviceId, () => this.#followWindow(deviceId, key, configuration.fps))
    return deviceId
  }

  mixOutput(state: BroadcastMixerState): void {
    this.#running().sound.mixer(state)
  }

  readOutput(): OutputReadings {
    const { sound, media } = this.#running()
    return { levels: sound.levels(), media: media.status() }
  }

  controlOutputMedia(id: string, action: MediaAction): Promise<void> {
    return this.#running().media.control(id, action)
  }

  fetchGraphics(source: Window, address: string, options?: RequestInit): Promise<Response> {
    return this.#requests.answer(this.#frames.get(source), address, options)
  }

  routeGraphicsAudio(source: Window, media: HTMLMediaElement): void {
    const place = this.#frames.get(source)
    // The element must belong to the calling window's own document, so one page cannot hand in the
    // sound of another.
    if (!place || media.ownerDocument !== source.document) throw new Error('Unknown graphics source.')
    if (!this.#prepared) throw new Error('Audio is not prepared.')
    const { compositor, sound } = this.#running()
    // An element is also handed over when it may not be heard now, with false as its audible
    // state.
    sound.media(media, this.#isActive(place) && place.format === compositor.primary)
  }

  /** Sound runs, films play, and the overlay pages begin to move. */
  async #goOnAir(begin: (sound: BroadcastSound) => Promise<void>): Promise<void> {
    const { compositor, media, sound } = this.#running()
    sound.reach('audio-start')
    await begin(sound)
    sound.reach('media-activate')
    await media.activate(compositor.sceneOn()!)
    // Called for its throw: the output may have ended while the media started, and must not be
    // armed then.
    this.#running()
    // Pages that arm() tells may ask for sound as soon as they hear it, and #isActive has to agree
    // by then.
    this.#armed = true
    compositor.arm()
    sound.reach('armed')
  }

  #running(): Prepared {
    if (!this.#prepared || this.#life.signal.aborted) throw new Error(unavailable)
    return this.#prepared
  }

  #isActive({ sceneId, format }: FramePlace): boolean {
    return this.#armed && this.#prepared?.compositor.sceneOn(format) === sceneId
  }

  async #followWindow(deviceId: string, key: string, fps = 30): Promise<MediaStream> {
    const stream = await captureDesktop(key, fps)
    // Capture views do not watch automatic devices, so a closed window is noticed here and
    // blanked. Stopping a track from code fires no ended event, so a replaced window does not
    // blank the next one.
    const gone = () => {
      if (this.#life.signal.aborted) return
      this.replaceAutomaticCapture(deviceId, null).catch(() => this.#end('Automatic capture could not be blanked.'))
    }
    for (const track of stream.getVideoTracks()) track.addEventListener('ended', gone, { once: true })
    return stream
  }

  /** The first reason stays. */
  #end(words: string, cause?: BroadcastAudioCause, input?: string): void {
    // The first words that are not empty stay, while #over keeps the first end whole. A sound
    // failure without words followed by a compositor failure keeps the sound cause and gains the
    // words.
    this.#words ||= words
    this.#over ??= {
      words,
      audioFailure: broadcastAudioFailure({ version: 1, kind: 'audio-failure', cause }),
      sound: this.#prepared?.sound.observation ?? null,
      input,
    }
    // Resolving again changes nothing. The sound observation was read above, before the sound is
    // closed below.
    this.#ended.resolve(this.#over)
    this.#life.abort()
    const { media, sound, compositor } = this.#prepared ?? {}
    media?.close()
    sound?.close()
    compositor?.close()
  }
}

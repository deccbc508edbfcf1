import { BROADCAST_AUDIO_RATE, type BroadcastAudioCause, type BroadcastPcmPacket } from '../../shared/sound.ts'
import type { PageSoundObservation, SoundRendererObservation } from '../../shared/sound-observation.ts'
import type { BroadcastAudioLevel } from '../audio-level.ts'
import { CAPTURE_PROCESSOR } from '../audio-port.ts'
import { broadcastDesktopAudioKey, isBroadcastProcessAudio } from '../capture-kinds.ts'
import {
  type BroadcastMixerState,
  emptyBroadcastMixer,
  GRAPHICS_CHANNEL,
  MASTER_CHANNEL,
  mixerGain,
  validateBroadcastMixer,
} from '../mixer.ts'
import type { BroadcastCaptureBinding } from '../sound-rules.ts'
import { LostTime } from './lost-time.ts'
import { MediaRoutes } from './media-routes.ts'
import { openSound } from './open-sound.ts'
import { ProgramSound } from './program-sound.ts'
import { PulledPackets } from './pulled-packets.ts'
import { SoundMeter } from './sound-meter.ts'

export interface BroadcastSoundOptions {
  /** The sounds that were prepared for the output. */
  bindings: readonly BroadcastCaptureBinding[]
  signal: AbortSignal
  /** Told once, with the sound that was the reason, if one was. Nothing is heard any more then. */
  onFailure(cause: BroadcastAudioCause, input?: string): void
}

const WORKLET = '/page/broadcast-sound-worklet.js'
/** A fader that jumps would be heard to click. */
const FADE = 0.01
const LOOK_MS = 100

/** Mixed by the system's clock and for nobody's ears: a headset that is unplugged doesn't end the stream's sound. */
function createContext(): AudioContext {
  const options: AudioContextOptions & { sinkId: object } = {
    sampleRate: BROADCAST_AUDIO_RATE,
    // Smaller portions come late on a busy computer, and are left out.
    latencyHint: 0.05,
    sinkId: { type: 'none' },
  }
  return new AudioContext(options)
}

/** Everything that viewers hear of one output. */
export class BroadcastSound {
  readonly #options: BroadcastSoundOptions
  readonly #context: AudioContext
  readonly #life = new AbortController()
  readonly #meters = new Map<string, SoundMeter>()
  readonly #inputs = new Map<string, GainNode>()
  readonly #programs: ProgramSound[] = []
  readonly #streams: MediaStream[] = []
  readonly #mix: GainNode
  /** All but the desktop's own sound. Played on the speaker that this is recorded from, it would howl. */
  readonly #playable: GainNode
  /** The master's fader once more, for the creator's own ears. */
  readonly #speaker: GainNode
  readonly #graphics: GainNode
  readonly #media: MediaRoutes
  readonly #capture: AudioWorkletNode
  readonly #packets = new PulledPackets((credit) => this.#capture.port.postMessage(credit))
  #mixer = emptyBroadcastMixer()
  #started = false
  #hasPort = false

  /** Opens every sound that was prepared, and fails when one isn't there. */
  static async prepare(options: BroadcastSoundOptions): Promise<BroadcastSound> {
    const context = createContext()
    let sound: BroadcastSound | undefined
    try {
      await context.audioWorklet.addModule(WORKLET)
      options.signal.throwIfAborted()
      sound = new BroadcastSound(context, options)
      await sound.#open()
      return sound
    } catch (error) {
      if (sound) sound.close()
      else void context.close()
      throw error
    }
  }

  private constructor(context: AudioContext, options: BroadcastSoundOptions) {
    this.#context = context
    this.#options = options
    const { signal } = options
    signal.addEventListener('abort', () => this.close(), { signal: this.#life.signal })
    this.#mix = this.#stage(MASTER_CHANNEL)
    this.#playable = new GainNode(context)
    this.#speaker = new GainNode(context)
    this.#playable.connect(this.#mix)
    this.#playable.connect(this.#speaker)
    this.#graphics = this.#stage(GRAPHICS_CHANNEL)
    this.#graphics.connect(this.#playable)
    this.#media = new MediaRoutes({
      context,
      busOf: (channel) => (channel === GRAPHICS_CHANNEL ? this.#graphics : this.#playable),
      gainOf: (channel) => (channel === GRAPHICS_CHANNEL ? 1 : this.#gainOf(channel)),
      measure: (channel, sound) => {
        if (channel !== GRAPHICS_CHANNEL) this.#measure(channel, sound)
      },
    })
    this.#capture = new AudioWorkletNode(context, CAPTURE_PROCESSOR)
    this.#capture.onprocessorerror = () => this.#fail('processor-error')
    this.#capture.port.onmessage = ({ data }) => {
      const cause = this.#closed ? undefined : this.#packets.add(data)
      if (cause) this.#fail(cause)
    }
    // Its output is silent, but what leads nowhere isn't run.
    this.#mix.connect(this.#capture).connect(context.destination)
  }

  async start(): Promise<void> {
    if (this.#closed || this.#started) throw new Error('Audio is unavailable or already started.')
    await this.#run()
    this.#capture.port.postMessage({ type: 'start' })
    this.#keepTime()
  }

  /** Lets the creator hear what they don't hear already, and nobody else. */
  async monitor(): Promise<void> {
    if (this.#closed || this.#started) throw new Error('Audio is unavailable or already started.')
    const context: AudioContext & { setSinkId?(device: string): Promise<void> } = this.#context
    // A computer without a speaker shows the picture all the same.
    await context.setSinkId?.('').catch(() => {})
    this.#speaker.connect(context.destination)
    await this.#run()
  }

  /** The mix leaves the page through this port. Without one, it is taken with `pull`. */
  bindPort(port: MessagePort): void {
    if (this.#closed || this.#started) throw new Error('Audio is unavailable.')
    this.#capture.port.postMessage({ type: 'audio-port-bind', port }, [port])
    this.#hasPort = true
  }

  pull(): BroadcastPcmPacket | null {
    if (this.#hasPort) throw new Error('Audio is delivered through its owned port.')
    if (this.#closed || !this.#started) throw new Error('Audio is not running.')
    return this.#packets.take()
  }

  /** How far the sound got that is pulled. */
  get observation(): PageSoundObservation {
    return this.#packets.observation
  }

  /** Notes how far the output has come on its way on air. */
  reach(stage: SoundRendererObservation['startState']): void {
    this.#packets.reach(stage)
  }

  /** Lets a film or a song be heard, or not. Without a channel it belongs to the overlays. */
  media(media: HTMLMediaElement, audible: boolean, channel = GRAPHICS_CHANNEL): void {
    if (this.#closed) throw new Error('Audio mix is unavailable.')
    this.#media.set(media, audible, channel)
  }

  muteMedia(): void {
    this.#media.mute()
  }

  mixer(state: BroadcastMixerState): void {
    if (this.#closed) throw new Error('Audio Mixer is unavailable.')
    this.#mixer = validateBroadcastMixer(state)
    const fade = ({ gain }: GainNode, value: number) => {
      // Nobody hears it yet, and what is muted isn't heard fading away at the start.
      if (!this.#started) gain.value = value
      else gain.setTargetAtTime(value, this.#context.currentTime, FADE)
    }
    for (const whole of [this.#mix, this.#speaker]) fade(whole, this.#gainOf(MASTER_CHANNEL))
    fade(this.#graphics, this.#gainOf(GRAPHICS_CHANNEL))
    for (const [id, input] of this.#inputs) fade(input, this.#gainOf(id))
    this.#media.update(fade)
  }

  levels(): BroadcastAudioLevel[] {
    if (this.#closed || this.#context.state !== 'running') return []
    return Array.from(this.#meters.values(), (meter) => meter.read())
  }

  close(): void {
    if (this.#closed) return
    this.#life.abort()
    for (const track of this.#streams.flatMap((stream) => stream.getTracks())) track.stop()
    this.#media.close()
    this.#packets.close()
    this.#meters.clear()
    this.#capture.port.close()
    this.#context.close().catch(() => {})
  }

  get #closed(): boolean {
    return this.#life.signal.aborted
  }

  #gainOf(id: string): number {
    return mixerGain(this.#mixer.channels.find((channel) => channel.id === id))
  }

  /** A fader with a meter. Sound with a single channel is heard on both sides from here on. */
  #stage(id: string): GainNode {
    const gain = new GainNode(this.#context, { channelCount: 2, channelCountMode: 'explicit' })
    this.#measure(id, gain)
    return gain
  }

  /** A file that two scenes play has one meter for both. */
  #measure(id: string, sound: AudioNode): void {
    const meter = this.#meters.get(id) ?? new SoundMeter(this.#context, id)
    this.#meters.set(id, meter)
    meter.measure(sound)
  }

  async #open(): Promise<void> {
    const opening = this.#options.bindings.map(({ id, key }) => {
      const input = this.#stage(id)
      input.connect(key === broadcastDesktopAudioKey ? this.#mix : this.#playable)
      this.#inputs.set(id, input)
      return isBroadcastProcessAudio(key) ? this.#openProgram(id, input) : this.#openDevice(id, key, input)
    })
    await Promise.all(opening)
    this.#life.signal.throwIfAborted()
  }

  #openProgram(id: string, input: GainNode): void {
    const failed = () => this.#fail('process-audio', id)
    const program = new ProgramSound({ context: this.#context, id, signal: this.#life.signal, failed })
    program.node.connect(input)
    this.#programs.push(program)
  }

  async #openDevice(id: string, key: string, input: GainNode): Promise<void> {
    const stream = await openSound(key)
    const tracks = stream.getAudioTracks()
    const { signal } = this.#life
    // Another sound wasn't there, and this one came too late.
    if (signal.aborted) {
      for (const track of tracks) track.stop()
      return
    }
    this.#streams.push(stream)
    const ended = () => this.#fail('selected-track-ended', id)
    for (const track of tracks) track.addEventListener('ended', ended, { signal })
    new MediaStreamAudioSourceNode(this.#context, { mediaStream: stream }).connect(input)
  }

  async #run(): Promise<void> {
    this.#started = true
    await this.#context.resume()
    if (this.#closed || this.#context.state !== 'running') throw new Error('Audio could not start.')
    this.#context.onstatechange = () => {
      if (this.#context.state !== 'running') this.#fail('context-state')
    }
    for (const program of this.#programs) void program.play()
  }

  #keepTime(): void {
    const time = new LostTime()
    const timer = setInterval(() => {
      const frames = time.look(performance.now() / 1000, this.#context.currentTime)
      if (frames > 0) this.#capture.port.postMessage({ type: 'lost', frames })
    }, LOOK_MS)
    this.#life.signal.addEventListener('abort', () => clearInterval(timer), { once: true })
  }

  #fail(cause: BroadcastAudioCause, input?: string): void {
    if (this.#closed) return
    this.close()
    this.#options.onFailure(cause, input)
  }
}

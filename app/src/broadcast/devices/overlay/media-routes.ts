import { GRAPHICS_CHANNEL } from '../mixer.ts'

interface Route {
  readonly source: MediaElementAudioSourceNode
  readonly gain: GainNode
  readonly channel: string
  audible: boolean
  /** Ends whatever listens to the element. Nothing while the element isn't heard at all. */
  listening: AbortController | undefined
}

interface MediaRoutesOptions {
  context: AudioContext
  /** Where a channel's sound goes. */
  busOf(channel: string): AudioNode
  /** How loud a channel is, apart from its bus. */
  gainOf(channel: string): number
  /** Shows how loud the sound is that comes from there. */
  measure(channel: string, sound: AudioNode): void
}

/** Films, songs and the sounds of overlay pages on their way into the mix. */
export class MediaRoutes {
  readonly #options: MediaRoutesOptions
  /** The browser lets an element's sound be taken only once in its life. */
  readonly #known = new WeakMap<HTMLMediaElement, Route>()
  readonly #current = new Set<Route>()

  constructor(options: MediaRoutesOptions) {
    this.#options = options
  }

  set(media: HTMLMediaElement, audible: boolean, channel: string): void {
    const route = this.#known.get(media) ?? this.#create(media, channel)
    if (!route.listening) this.#connect(media, route)
    route.audible = audible
    route.gain.gain.value = this.#loudness(route)
  }

  mute(): void {
    for (const route of this.#current) {
      route.audible = false
      route.gain.gain.value = 0
    }
  }

  /** The creator has moved a fader. */
  update(fade: (gain: GainNode, value: number) => void): void {
    for (const route of this.#current) fade(route.gain, this.#loudness(route))
  }

  close(): void {
    for (const route of this.#current) this.#release(route)
  }

  #loudness({ audible, channel }: Route): number {
    return audible ? this.#options.gainOf(channel) : 0
  }

  #create(media: HTMLMediaElement, channel: string): Route {
    const { context } = this.#options
    const source = new MediaElementAudioSourceNode(context, { mediaElement: media })
    const gain = new GainNode(context, { channelCount: 2, channelCountMode: 'explicit' })
    const route: Route = { source, gain, channel, audible: false, listening: undefined }
    this.#known.set(media, route)
    return route
  }

  #connect(media: HTMLMediaElement, route: Route): void {
    const { source, gain, channel } = route
    source.connect(gain).connect(this.#options.busOf(channel))
    this.#options.measure(channel, gain)
    this.#current.add(route)
    const listening = new AbortController()
    route.listening = listening
    // A scene's film is played again; the sound of an alert is over when it ends.
    const ends = channel === GRAPHICS_CHANNEL ? ['ended', 'emptied', 'error'] : ['emptied', 'error']
    for (const end of ends) media.addEventListener(end, () => this.#release(route), { signal: listening.signal })
  }

  #release(route: Route): void {
    route.listening?.abort()
    route.listening = undefined
    route.source.disconnect()
    route.gain.disconnect()
    this.#current.delete(route)
  }
}

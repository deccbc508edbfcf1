import { record } from '../../../base/core/normalize.ts'
import { STUDIO_STATE } from '../../../stream/overlay-widgets/studio-state.ts'
import { GRAPHICS_ACTIVE, GRAPHICS_FAILED, GRAPHICS_READY, OUTSIDE_PICTURE } from '../graphics-messages.ts'
import type { GraphicsHost } from './output-global.ts'
import { RestingMotion } from './resting-motion.ts'

const changed = 'Prepared graphics authorization changed.'

function host(): Partial<GraphicsHost> {
  return window.parent.QIVBroadcastOutput ?? {}
}

/** The same picture by way of this computer, when it lies elsewhere. */
function withinReach(address: string): string {
  const url = URL.parse(address, location.href)
  return url?.protocol === 'https:' ? `${OUTSIDE_PICTURE}?${new URLSearchParams({ address: url.href })}` : address
}

/** Settles when everything that the page shows has a first picture. One that lies elsewhere may come late, or never. */
async function drawn(): Promise<void> {
  function seen(media: HTMLElement): boolean {
    const address = media.getAttribute('src')
    return media.offsetWidth > 0 && !!address && !address.startsWith(OUTSIDE_PICTURE)
  }
  const pictures = [...document.querySelectorAll('img')].filter(seen).map((picture) => picture.decode())
  const videos = [...document.querySelectorAll('video')].filter(seen).map((video) => {
    if (video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) return undefined
    const { promise, resolve, reject } = Promise.withResolvers<Event>()
    video.addEventListener('loadeddata', resolve, { once: true })
    video.addEventListener('error', () => reject(new Error('Prepared video failed.')), { once: true })
    return promise
  })
  await Promise.all([...pictures, ...videos])
}

/**
 * Fits an overlay page into the window that composes a broadcast. The page counts as hidden until its scene is on air,
 * its data and its sound go through that window, and it says when it is drawn from the frozen copy of this run.
 */
export function installGraphicsHandshake(runId: string): void {
  const { parent, location } = window
  let active = false
  let ready = false
  const tell = (type: string, why: { undecoded?: boolean } = {}) =>
    parent.postMessage({ type, runId, ...why }, location.origin)

  document.documentElement.dataset.qivPreparedGraphics = '1'
  Object.defineProperties(document, {
    hidden: { configurable: true, get: () => !active },
    visibilityState: { configurable: true, get: () => (active ? 'visible' : 'hidden') },
  })
  const motion = new RestingMotion()
  addEventListener('message', ({ source, origin, data }) => {
    const message = record(data)
    if (source !== parent || origin !== location.origin) return
    if (message.type !== GRAPHICS_ACTIVE || message.runId !== runId || message.active === active) return
    active = message.active === true
    if (active) motion.wake()
    document.dispatchEvent(new Event('visibilitychange'))
    window.dispatchEvent(new Event('visibilitychange'))
    if (!active) motion.rest()
  })

  /** The page's own code draws what it has read before this looks. */
  function sayWhenDrawn(): void {
    if (ready) return
    ready = true
    setTimeout(() =>
      drawn().then(
        () => {
          if (!active) motion.rest()
          tell(GRAPHICS_READY)
        },
        () => tell(GRAPHICS_FAILED, { undecoded: true }),
      ),
    )
  }

  function verified(answer: Response): Response {
    if (!answer.ok) {
      tell(GRAPHICS_FAILED)
      throw new Error(changed)
    }
    async function text(): Promise<string> {
      try {
        const body = await Response.prototype.text.call(answer)
        if (record(record(JSON.parse(body)).broadcastRun).id !== runId) throw new Error(changed)
        sayWhenDrawn()
        return body
      } catch (error) {
        tell(GRAPHICS_FAILED)
        throw error
      }
    }
    return Object.assign(answer, { text, json: async () => JSON.parse(await text()) })
  }

  const ownFetch = window.fetch.bind(window)
  window.fetch = async (input, options) => {
    const address = new URL(input instanceof Request ? input.url : input, location.href)
    let answer: Response
    try {
      answer = await (host().fetchGraphics?.(window, address.href, options) ?? ownFetch(input, options))
    } catch (error) {
      // What the page itself has given up says nothing about the run.
      if (!options?.signal?.aborted) tell(GRAPHICS_FAILED)
      throw error
    }
    return address.pathname === STUDIO_STATE ? verified(answer) : answer
  }

  const { prototype: pictures } = HTMLImageElement
  const ownSource = Object.getOwnPropertyDescriptor(pictures, 'src')!
  Object.defineProperty(pictures, 'src', {
    ...ownSource,
    set(address: string) {
      ownSource.set!.call(this, withinReach(address))
    },
  })

  const ownPlay = HTMLMediaElement.prototype.play
  HTMLMediaElement.prototype.play = async function play() {
    try {
      host().routeGraphicsAudio?.(window, this)
    } catch {
      throw new Error('Prepared graphics audio is unavailable.')
    }
    return ownPlay.call(this)
  }
}

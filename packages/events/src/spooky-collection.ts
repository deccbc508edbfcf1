import './spooky/spooky-collection.css'
import { element } from './element.ts'
import { lessMotion } from './less-motion.ts'
import { decorations } from './spooky/figures.ts'
import { type MomentProfile, momentProfile, onStreamMoment } from './stream-moment.ts'

export interface SpookyOptions {
  enabled: boolean
  /** One that has no decorations of its own gets those of "midnight-halloween". */
  collection?: string
  motion?: boolean
  /** Answers what happens on the stream. */
  reactions?: boolean
  intensity?: string
  /** In seconds: how often the figures move by themselves. */
  frequency?: number
}

export interface SpookyController {
  /** What the decorations were made from. */
  readonly signature: string
  /** Answers a moment such as "gift", and whether it did. */
  pulse(kind: string): boolean
  destroy(): void
}

/** An element holds the decorations that it wears. */
export interface SpookyHost {
  qivSpooky?: SpookyController
}

/** Something greater interrupts something smaller, never the other way round. Lengths are in milliseconds. */
const moments: Readonly<Record<MomentProfile, { rank: number; length: number }>> = {
  follow: { rank: 1, length: 2600 },
  sub: { rank: 2, length: 3200 },
  gift: { rank: 3, length: 3200 },
  goal: { rank: 3, length: 3400 },
  raid: { rank: 4, length: 3600 },
}
const REST = 4000

function frequencyOf(frequency: unknown): number {
  return Math.min(90, Math.max(10, Number(frequency) || 30))
}

/** Puts the figures of an animated collection on an element's frame, or takes them off. The same ones stay as they are. */
export function installSpookyCollection(
  host: HTMLElement & SpookyHost,
  { enabled, collection = '', motion = false, reactions = false, intensity = '', frequency }: SpookyOptions,
): SpookyController | undefined {
  if (enabled !== true) {
    host.qivSpooky?.destroy()
    return undefined
  }
  const drawn = Object.hasOwn(decorations, collection) ? collection : 'midnight-halloween'
  const signature = JSON.stringify([drawn, motion, reactions, intensity, frequency])
  if (host.qivSpooky?.signature === signature) return host.qivSpooky
  host.qivSpooky?.destroy()

  const calm = lessMotion()
  const layer = element('div', {
    class: 'qivSpookyArt',
    'aria-hidden': 'true',
    'data-collection': drawn,
    'data-intensity': ['subtle', 'bold'].includes(intensity) ? intensity : 'balanced',
  })
  layer.append(...decorations[drawn]!())
  layer.style.setProperty('--spooky-frequency', `${frequencyOf(frequency)}s`)
  host.append(layer)
  host.classList.add('qivSpookyHost')

  /** What plays: its rank, and when it began. */
  let rank = 0
  let began = Number.NEGATIVE_INFINITY
  let end: ReturnType<typeof setTimeout> | undefined

  function finish(): void {
    clearTimeout(end)
    rank = 0
    delete layer.dataset.reaction
    delete layer.dataset.moment
  }

  function sync(): void {
    layer.dataset.motion = motion && !calm.matches ? 'on' : 'off'
    layer.dataset.paused = String(document.hidden)
    if (document.hidden) finish()
  }

  function pulse(kind: string): boolean {
    const profile = momentProfile(kind)
    if (!profile || !reactions || document.hidden || host.qivSpooky !== controller) return false
    const next = moments[profile]
    const now = performance.now()
    if (now - began < REST && next.rank <= rank) return false
    finish()
    // The same movement only starts anew when the page has seen it gone.
    void layer.offsetWidth
    rank = next.rank
    began = now
    layer.dataset.reaction = kind
    layer.dataset.moment = profile
    end = setTimeout(finish, next.length)
    return true
  }

  const stopHearing = onStreamMoment(pulse)
  document.addEventListener('visibilitychange', sync)
  calm.addEventListener('change', sync)
  const controller: SpookyController = {
    signature,
    pulse,
    destroy() {
      if (host.qivSpooky !== controller) return
      finish()
      stopHearing()
      document.removeEventListener('visibilitychange', sync)
      calm.removeEventListener('change', sync)
      layer.remove()
      host.classList.remove('qivSpookyHost')
      delete host.qivSpooky
    },
  }
  host.qivSpooky = controller
  sync()
  return controller
}

/*
 * Plays short decorations on a stream surface when a signal arrives, and keeps standing artwork on
 * frames. A signal comes through a document event or a direct pulse, has to pass every check, then
 * replaces the running reaction and starts the timer that ends it. The feature switches live on
 * the root element, where all controllers read them, and each controller is kept on its own
 * surface. Callers install again whenever the design changes, and an install with another
 * collection tears the controller down.
 */
import './extra-life-reactions.css'
import { wantsLessMotion } from '@qiv/events/less-motion'
import { forgetOldest } from '../../../base/core/forget-oldest.ts'
import { record } from '../../../base/core/normalize.ts'
import type { WidgetModulePreference } from '../../../base/core/service-contract.ts'
import { isSwitchedOff } from '../../../base/feature-switches/widget-modules.ts'
import type { StreamDesignSettings } from '../../../stream/stream-design/stream-design.ts'
import { featureOf, isFresh, REACTION_EVENT, type ReactionSignal } from '../reaction-signal.ts'
import { isPrivatePage } from './private-page.ts'
import { createArtwork, createReaction, createScreenCelebration } from './reaction-drawings.ts'

type Design = Partial<StreamDesignSettings>
type Surface = HTMLElement & { qivExtraLife?: ReactionController }

const LASTS = 3000
const MILESTONE_LASTS = 4000
/**
 * An id that has dropped out of the remembered ones is still refused once its time is more than
 * ten seconds away.
 */
const MOST_SEEN = 500

/**
 * The keys are the answers of featureOf, so every kind finds its switch.
 */
const switches = { alerts: 'extraLifeAlerts', charity: 'extraLifeCharity', giveaways: 'extraLifeGiveaways' } as const

/** Tells every surface of the page which features are switched off. */
export function setExtraLifeReactionAvailability(
  modules: readonly Pick<WidgetModulePreference, 'id' | 'enabled'>[] = [],
): void {
  const { dataset } = document.documentElement
  for (const [feature, name] of Object.entries(switches)) {
    const isOff = isSwitchedOff(modules, feature)
    dataset[name] = isOff ? 'off' : 'on'
  }
}

/**
 * Until the switches have been written the value is undefined, which counts as on.
 */
function rests(kind: string): boolean {
  return document.documentElement.dataset[switches[featureOf(kind)]] === 'off'
}

function isFrame({ dataset }: HTMLElement): boolean {
  return dataset.streamFrame === 'gameplay' || dataset.streamFrame === 'camera'
}

function isSurface(element: HTMLElement): boolean {
  return element.id === 'charityWidget' || element.classList.contains('charity') || isFrame(element)
}

function isSeen(surface: HTMLElement): boolean {
  // The search starts at the surface itself, so its own hidden attribute counts as much as an
  // ancestor's.
  const isHidden = surface.dataset.projectHidden === 'true' || surface.closest('[hidden]') !== null
  return !isHidden && getComputedStyle(surface).display !== 'none'
}

/** Lets one surface of the stream answer what happens, for as long as it wears an Extra Life design. */
export class ReactionController {
  readonly #surface: Surface
  readonly #seen = new Set<string>()
  #design: Design = {}
  #artwork: HTMLElement | undefined
  #reaction: HTMLElement | undefined
  /**
   * Set only on the controller that drew the layer, so the layer goes when that controller's
   * reaction ends, whatever the others are doing.
   */
  #celebration: HTMLElement | undefined
  #ending: ReturnType<typeof setTimeout> | undefined
  #destroyed = false

  constructor(surface: Surface) {
    this.#surface = surface
    document.addEventListener(REACTION_EVENT, this.#hear)
    document.addEventListener('visibilitychange', this.#turn)
    window.addEventListener('pagehide', this.destroy, { once: true })
  }

  /** Follows a changed design. */
  update(design: Design): void {
    if (this.#destroyed) return
    // The old settings have to be read before the new design replaces them, or no change would
    // ever show.
    const { motion, extraLifeCelebrationMotion } = this.#design
    const changed = motion !== design.motion || extraLifeCelebrationMotion !== design.extraLifeCelebrationMotion
    this.#design = design
    // A sample keeps playing though the design or a switch turns reactions off; changed motion or
    // an unseen surface ends it too.
    const isOff = design.extraLifeReactions !== true && !this.#isPrivate
    const isOver = this.#reaction && !this.#isPrivate && rests(this.#reaction.dataset.kind!)
    if (changed || isOff || isOver || !isSeen(this.#surface)) this.#end()
    this.#decorate(design.extraLifeArtwork === true && isFrame(this.#surface))
  }

  /** Answers whether the surface answers this signal. It never does so twice. */
  pulse({ kind, id, at, preview }: ReactionSignal): boolean {
    if (this.#destroyed || this.#seen.has(id)) return false
    // The id is noted before the other checks, so a signal refused for any reason stays refused
    // when it comes again.
    this.#seen.add(id)
    forgetOldest(this.#seen, MOST_SEEN)
    const isPrivate = preview === true
    const { extraLifeReactions, extraLifeCelebrationMotion } = this.#design
    const isWanted = isPrivate || (extraLifeReactions === true && !rests(kind))
    // Samples play only on private pages and real signals only on the others; a mismatch in either
    // direction is refused.
    if (document.hidden || !isFresh(at, Date.now()) || isPrivate !== isPrivatePage()) return false
    if (!isWanted || !isSeen(this.#surface)) return false

    // Ending first also clears the old timer, which would otherwise cut the new reaction short.
    this.#end()
    this.#reaction = createReaction(kind, isPrivate)
    this.#surface.append(this.#reaction)
    this.#surface.dataset.extraLifeReaction = kind
    if (extraLifeCelebrationMotion && (kind === 'donation' || kind === 'gift')) this.#celebrate()
    this.#ending = setTimeout(() => this.#end(), kind === 'milestone' ? MILESTONE_LASTS : LASTS)
    return true
  }

  /**
   * An arrow function in a field keeps its "this" as a listener and stays one and the same
   * function, which removing the listener requires.
   */
  readonly destroy = (): void => {
    if (this.#destroyed) return
    this.#destroyed = true
    this.#end()
    this.#decorate(false)
    document.removeEventListener(REACTION_EVENT, this.#hear)
    document.removeEventListener('visibilitychange', this.#turn)
    window.removeEventListener('pagehide', this.destroy)
    // With the property gone, a later install makes a new controller; this one ignores updates and
    // pulses from now on.
    delete this.#surface.qivExtraLife
  }

  readonly #hear = (event: Event): void => {
    const { detail } = event as CustomEvent<unknown>
    const { type, kind, id } = record(detail)
    // The time isn't checked here, because isFresh refuses whatever isn't a number.
    if (type === REACTION_EVENT && typeof kind === 'string' && typeof id === 'string') {
      this.pulse(detail as ReactionSignal)
    }
  }

  readonly #turn = (): void => {
    // What is cut off by hiding the page doesn't resume when it is shown again.
    if (document.hidden) this.#end()
  }

  get #isPrivate(): boolean {
    return this.#reaction?.dataset.private === 'true'
  }

  /** However many surfaces answer, the page celebrates once. */
  #celebrate(): void {
    if (wantsLessMotion()) return
    // The document itself is the shared state: a layer from any controller keeps the others from
    // adding a second.
    if (document.querySelector('.qivExtraLifeScreenCelebration')) return
    this.#celebration = createScreenCelebration()
    document.body.append(this.#celebration)
  }

  /**
   * Repeated calls change nothing while the artwork stands, so each update may ask for it again.
   */
  #decorate(wanted: boolean): void {
    if (!wanted) {
      this.#artwork?.remove()
      this.#artwork = undefined
    } else if (!this.#artwork) {
      this.#artwork = createArtwork(this.#surface.dataset.streamFrame === 'gameplay')
      this.#surface.append(this.#artwork)
    }
  }

  #end(): void {
    clearTimeout(this.#ending)
    this.#reaction?.remove()
    this.#celebration?.remove()
    this.#reaction = undefined
    this.#celebration = undefined
    delete this.#surface.dataset.extraLifeReaction
  }
}

/** Lets a surface react while it wears an Extra Life design, and no longer. */
export function installExtraLifeReactions(
  surface: Surface,
  design: Design | undefined,
): ReactionController | undefined {
  if (design?.collection !== 'extra-life' || !isSurface(surface)) {
    surface.qivExtraLife?.destroy()
    return undefined
  }
  // An existing controller is kept, and with it the ids it has seen; a new one would answer old
  // signals again.
  surface.qivExtraLife ??= new ReactionController(surface)
  surface.qivExtraLife.update(design)
  return surface.qivExtraLife
}
